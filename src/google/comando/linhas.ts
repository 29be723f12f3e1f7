import { limpoDoGoogle } from '../../negocio/limpeza.ts'
import { cabecalhosDeEmail, legivel } from './email.ts'
import { encurtar, lerObjeto } from './json.ts'
import { nomeDaFlag, partesDaFlag, rotuloDo } from './vocabulario.ts'

const MAX_LINHAS = 16
const FLAGS_SEM_LINHA = ['--format', '--page-limit', '--page-delay', '--page-all']
/** What the Claude writes in the person's name. */
const FLAGS_DE_TEXTO = ['--body', '--text', '--message']

function emTexto(valor: unknown) {
  if (typeof valor === 'string') return valor
  try {
    return JSON.stringify(valor, legivel)
  } catch {
    // it can be read deeper than it can be written
    return null
  }
}

/**
 * What a command does, line by line; `textos`: those of them that hold what goes out in the person's name, whole;
 * `incompleto`: it holds more than the lines show.
 */
export function linhasDoComando(servico: string, caminho: string[], tokens: string[]) {
  const linhas = [`Serviço: ${rotuloDo(servico)}`, `Ação: ${limpoDoGoogle(caminho.join(' ')) || '(nenhuma)'}`]
  const textos: string[] = []
  let incompleto = false
  let i = 0

  /** The end of a value may hold what matters: an address, a file, what somebody else's text talked the Claude into. */
  function mostrar(valor: string | null) {
    const mostrado = valor === null ? '…' : encurtar(valor)
    incompleto ||= valor === null || mostrado !== limpoDoGoogle(valor)
    return mostrado
  }

  function mostrarTexto(rotulo: string, texto: string) {
    const inteira = `${rotulo}: ${limpoDoGoogle(texto)}`
    linhas.push(inteira)
    textos.push(inteira)
  }

  function mostrarMembros(nome: string, objeto: object) {
    linhas.push(...cabecalhosDeEmail(objeto))
    for (const [membro, escrito] of Object.entries(objeto)) {
      if (linhas.length >= MAX_LINHAS) {
        incompleto = true
        return
      }
      const rotulo = `${nome.slice(2)}.${encurtar(membro, 40)}`
      const valor = legivel(membro, escrito)
      // an invitation, a message, an automatic reply
      if (nome === '--json' && typeof valor === 'string') mostrarTexto(rotulo, valor)
      else linhas.push(`${rotulo}: ${mostrar(emTexto(valor))}`)
    }
  }

  while (i < tokens.length && linhas.length < MAX_LINHAS) {
    const token = tokens[i++]!
    if (!token.startsWith('-')) continue
    let [nome, valor] = token.startsWith('--') ? partesDaFlag(token) : [token]
    if (valor === undefined && tokens[i]?.startsWith('-') === false) valor = tokens[i++]
    if (FLAGS_SEM_LINHA.includes(nome)) continue
    const objeto = nome === '--params' || nome === '--json' ? lerObjeto(valor) : null
    if (objeto) mostrarMembros(nome, objeto)
    else if (valor === undefined) linhas.push(encurtar(nome))
    else if (FLAGS_DE_TEXTO.includes(nome)) mostrarTexto(nome, valor)
    else linhas.push(`${encurtar(nome)}: ${mostrar(valor)}`)
  }
  incompleto ||= tokens.slice(i).some(token => token.startsWith('-') && !FLAGS_SEM_LINHA.includes(nomeDaFlag(token)))
  return { linhas, textos, incompleto }
}
