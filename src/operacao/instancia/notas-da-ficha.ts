import { join } from 'node:path'
import { assinatura } from '../../negocio/contexto/assinaturas.ts'
import { lerDados } from '../../negocio/contexto/nota.ts'
import { PASTA_DE_DADOS_FORA } from '../../negocio/empresa-json.ts'
import { ErroOperacao } from '../../negocio/erro.ts'
import { internaParaGravar, registroDa } from '../../negocio/interna.ts'
import { notasDeContexto } from '../../negocio/pasta-cliente.ts'
import { gravarJson } from '../../negocio/registro/gravar.ts'
import { lerJsonEstrito } from '../../negocio/registro/json-estrito.ts'
import { objeto } from '../../negocio/texto.ts'
import { lerInstancia } from './instancia.ts'
import type { Preenchimento } from './notas.ts'
import { type Respostas, respostasDaFicha } from './textos-das-notas.ts'
import type { Ficha } from './tipos.ts'

// A context note that somebody has changed no longer follows the form: of the two, what was said last holds.

const REGISTRO = 'notas-da-ficha.json'

const FRASES = {
  paraClaude:
    'Onde a ficha e uma destas notas se contradizem, como num preço, vale o que é mais novo: o que está em "mais_novo_na_ficha" e, no resto, a nota. Num limite (gasto, horário, o que não mexer), vale o mais restrito. Diga à pessoa o que não bate e acerte a outra: a nota, com contexto_salvar; a ficha, só ela muda, na Central (tecla O).',
  recado:
    '## Ficha da empresa\n\nA pessoa mudou isto na ficha depois de escritas as notas abaixo. Onde uma nota disser outra coisa, vale o que está aqui:',
  novidade: 'A pessoa mudou a ficha da empresa. Daqui em diante vale:',
  notaMudou: (notas: string[]) =>
    `Mudou depois do começo desta conversa: ${notas.join(', ')}. Leia de novo, com nota_ler, antes de responder: vale o que está lá agora.`,
}

/** A note as it stood when the form was saved. */
interface NotaNoRegistro {
  assinatura: string
  /** What the form had said when the note last changed; none for a note that says what the form says. */
  antes?: Respostas
}

async function assinaturasDe(pasta: string, nomes: string[]) {
  const notas = (await notasDeContexto(pasta)).filter(({ nome }) => nomes.includes(nome.slice(0, -'.md'.length)))
  const lidas = notas.map(async ({ nome, caminho }) => {
    // what another program holds tells nothing of the other notes
    const dados = await lerDados(caminho).catch(() => null)
    return dados ? [[nome.slice(0, -'.md'.length), assinatura(dados.toString())] as const] : []
  })
  return new Map((await Promise.all(lidas)).flat())
}

const lerRegistro = async (pasta: string) =>
  objeto(objeto((await lerJsonEstrito(registroDa(pasta, REGISTRO))).dados).notas) as Record<string, NotaNoRegistro>

/** Notes how the form's notes stand after a save; `anterior` is the form before it. */
export async function anotarNotas(
  pasta: string,
  { preenchidas, mantidas }: Preenchimento,
  { ficha, anterior }: { ficha: Ficha; anterior: Ficha | null },
) {
  const nomes = [...preenchidas, ...mantidas].sort()
  if (!nomes.length) return
  const [assinaturas, registro] = await Promise.all([assinaturasDe(pasta, nomes), lerRegistro(pasta)])
  const anotada = (nome: string): NotaNoRegistro => {
    const guardada = registro[nome]
    const assinatura = assinaturas.get(nome) ?? guardada?.assinatura ?? ''
    if (preenchidas.includes(nome)) return { assinatura }
    const ultimas = anterior ? respostasDaFicha(anterior, nome) : {}
    const antes = (guardada?.assinatura === assinatura && guardada.antes) || ultimas
    // an answer that has changed and is now as it was before is the newer word all the same
    const deAntes = ([rotulo, valor]: [string, string]) => [
      rotulo,
      (antes[rotulo] === valor ? ultimas : antes)[rotulo] ?? '',
    ]
    return { assinatura, antes: Object.fromEntries(Object.entries(respostasDaFicha(ficha, nome)).map(deAntes)) }
  }
  const fora = () => new ErroOperacao(PASTA_DE_DADOS_FORA)
  const arquivo = join(await internaParaGravar(pasta, { fora }), REGISTRO)
  await gravarJson(arquivo, { versao: 1, notas: Object.fromEntries(nomes.map(nome => [nome, anotada(nome)])) })
}

/** What is new; an answer that was taken back says nothing against another one that a note may have. */
const mudancas = (antes: Respostas, agora: Respostas): Respostas =>
  Object.fromEntries(
    Object.entries(agora)
      .filter(([rotulo, valor]) => valor !== (antes[rotulo] ?? ''))
      .map(([rotulo, valor]) => [rotulo, valor || `não é mais "${antes[rotulo]}"`]),
  )

const linhasDe = (respostas: Respostas) => Object.entries(respostas).map(([rotulo, valor]) => `${rotulo}: ${valor}`)

/** The form's notes as they stand, each with what the form says since the note's last change. */
async function compararNotas(pasta: string) {
  const registro = await lerRegistro(pasta)
  const ficha = await lerInstancia(pasta)
  if (!ficha) return []
  const assinaturas = await assinaturasDe(pasta, Object.keys(registro))
  return Object.entries(registro).flatMap(([nome, { assinatura, antes }]) => {
    const atual = assinaturas.get(nome)
    if (!atual) return []
    const respostas = respostasDaFicha(ficha, nome)
    const mudou = atual !== assinatura
    return {
      nota: `contexto/${nome}.md`,
      assinatura: atual,
      /** The note says what the form says. */
      segue: !mudou && !antes,
      naFicha: mudou ? {} : mudancas(antes ?? respostas, respostas),
      respostas,
    }
  })
}

/** For the person's Claude, which reads form and notes side by side. */
export async function notasParaClaude(pasta: string) {
  const notas = (await compararNotas(pasta).catch(() => [])).filter(({ segue }) => !segue)
  if (!notas.length) return {}
  return {
    ficha_e_notas: notas.map(({ nota, naFicha }) => ({ nota, mais_novo_na_ficha: linhasDe(naFicha) })),
    se_nao_baterem: FRASES.paraClaude,
  }
}

/** For an AI that reads the notes only: what they don't say yet; empty when they say it all. */
export async function recadoDaFicha(pasta: string) {
  const linhas = (await compararNotas(pasta).catch(() => [])).flatMap(({ naFicha }) => linhasDe(naFicha))
  return linhas.length ? `${FRASES.recado}\n\n${linhas.map(linha => `- ${linha}`).join('\n')}\n\n` : ''
}

/** What a conversation knows of one of the form's notes. */
interface NotaSabida {
  /** Of a note that doesn't follow the form. */
  assinatura: string
  /** What the form says of it, or what it says that the note doesn't yet. */
  respostas: Respostas
}

/** For a conversation that goes on with what it read at its beginning: what holds since it last heard of form and notes. */
export async function novidadesDaFicha(pasta: string, sabe: unknown) {
  const comparadas = await compararNotas(pasta).catch(() => [])
  if (!comparadas.length) return { texto: '', sabe: sabe ?? {} }
  const agora: Record<string, NotaSabida> = {}
  const novas: string[] = []
  const mudaram: string[] = []
  for (const { nota, assinatura, segue, naFicha, respostas } of comparadas) {
    const atual = segue ? { assinatura: '', respostas } : { assinatura, respostas: naFicha }
    const sabida = (objeto(sabe) as typeof agora)[nota]
    const mesma = sabida?.assinatura === atual.assinatura
    if (sabida && !mesma && !segue) mudaram.push(nota)
    novas.push(...linhasDe(mudancas(mesma ? sabida.respostas : {}, atual.respostas)))
    agora[nota] = atual
  }
  const frases = [
    mudaram.length && FRASES.notaMudou(mudaram),
    novas.length && `${FRASES.novidade} ${novas.join('; ')}.`,
  ]
  const texto = sabe ? frases.filter(Boolean).join(' ') : ''
  return { texto: texto && `(${texto})`, sabe: agora }
}
