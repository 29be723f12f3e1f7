import { emPalavras } from '../../negocio/texto.ts'

// Filling a template note: its headings and fields stay, each empty field gets an answer or says that it has none.

export const A_DEFINIR = '[a definir]'

/** The lines under one heading, or before the first. */
export interface Bloco {
  cabecalho: string
  /** What the section is known by; empty for the note's title and for what stands before it. */
  secao: string
  linhas: string[]
}

interface Linha {
  secao?: string
  linha: string
}

/** An answer: it goes into the template's field of one of these keys, else under its own label. */
interface Resposta {
  secao?: string
  chaves?: string[]
  rotulo?: string
  valor: string
}

export type Item = Linha | Resposta

const TITULO = /^(#{1,6})\s+(\S.*)$/
const ITEM_DE_LISTA = /^\s*[-*]\s/
const MARCADOR_SO = /^\s*[-*]$/
const CAMPO = /^\s*[-*]\s+(\S.*):$/

/** "Preço / ticket médio (em reais)" → "preco ticket medio". */
const chaveDe = (texto: string) => emPalavras(texto.replace(/\([^()]*\)/g, ' '))

export function blocosDe(texto: string): Bloco[] {
  const blocos: Bloco[] = [{ cabecalho: '', secao: '', linhas: [] }]
  for (const bruta of texto.replace(/^\uFEFF/, '').split(/\r\n|\r|\n/)) {
    const linha = bruta.trimEnd()
    const titulo = TITULO.exec(linha)
    if (titulo) blocos.push({ cabecalho: linha, secao: titulo[1] === '#' ? '' : chaveDe(titulo[2]!), linhas: [] })
    else blocos.at(-1)!.linhas.push(linha)
  }
  return blocos
}

export const blocoDoTitulo = (blocos: Bloco[]) =>
  blocos.find(({ cabecalho, secao }) => cabecalho && !secao) ?? blocos[0]!

/** Without the empty lines at its end. */
const semFim = (linhas: string[]) => linhas.slice(0, linhas.findLastIndex(Boolean) + 1)

/** A list stands right under its heading, anything else after an empty line. */
export function textoDe(blocos: Bloco[]) {
  const partes = blocos.flatMap(({ cabecalho, linhas }) => {
    const corpo = semFim(linhas).slice(linhas.findIndex(Boolean))
    if (!corpo.length) return cabecalho || []
    const separador = ITEM_DE_LISTA.test(corpo[0]!) ? '\n' : '\n\n'
    return (cabecalho && cabecalho + separador) + corpo.join('\n')
  })
  return `${partes.join('\n\n')}\n`
}

export function acrescentar(bloco: Bloco, ...novas: string[]) {
  const linhas = semFim(bloco.linhas)
  const naMesmaLista = [linhas.at(-1), novas[0]].every(linha => linha && ITEM_DE_LISTA.test(linha))
  bloco.linhas = [...linhas, ...(linhas.length && !naMesmaLista ? [''] : []), ...novas]
}

/** The template with every field answered, without the lines that `sai` matches. */
export function preencherModelo(texto: string, itens: Item[], sai: RegExp) {
  const blocos = blocosDe(texto)
  const respostas = itens.filter(item => 'valor' in item)
  const usados = new Set<Item>()

  const responder = (linha: string, doBloco: string) => {
    const rotulo = CAMPO.exec(linha)?.[1]
    if (!rotulo) return linha
    const chave = `${chaveDe(rotulo)} `
    const serve = ({ secao = doBloco, chaves = [] }: Resposta) =>
      secao === doBloco && chaves.some(outra => chave.startsWith(`${outra} `))
    const resposta = respostas.find(item => !usados.has(item) && serve(item))
    if (resposta) usados.add(resposta)
    return `${linha} ${resposta?.valor || A_DEFINIR}`
  }
  for (const bloco of blocos)
    bloco.linhas = bloco.linhas
      .filter(linha => !MARCADOR_SO.test(linha) && !sai.test(linha))
      .map(linha => responder(linha, bloco.secao))

  for (const item of itens) {
    if (usados.has(item)) continue
    const bloco = blocos.find(({ secao }) => secao && secao === item.secao) ?? blocoDoTitulo(blocos)
    if ('linha' in item) acrescentar(bloco, item.linha)
    else if (item.rotulo) acrescentar(bloco, `- ${item.rotulo}: ${item.valor || A_DEFINIR}`)
  }
  return textoDe(blocos)
}
