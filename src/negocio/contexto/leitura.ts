import { arquivos, pastaDentro, relativoA } from '../arquivos.ts'
import { notasDeContexto } from '../pasta-cliente.ts'
import { comPaciencia } from '../registro/paciencia.ts'
import { ehPasta, naoExiste, sistemaReal } from '../sistema.ts'
import { cortar } from '../texto.ts'
import { textoDaNota } from '../texto-de-nota.ts'

/** What goes with a conversation, and what of the company's context doesn't. */
interface ContextoLido {
  texto: string
  /** Notes of which nothing but the name goes along. */
  fora: string[]
  /** The note of which only the beginning does. */
  cortada: string | null
}

interface NotaLida {
  /** As "contexto/nota.md". */
  rel: string
  texto: string
}

/** In letters. */
export const MAIOR_CONTEXTO = 60_000
const AVISO_DE_CORTE = '\n[arquivo cortado: grande demais]\n\n'
const RESERVA_PARA_O_AVISO = 60
const MENOR_ESPACO = 200
const NOMES_CITADOS = 40
const NOTA_NAO_LIDA = '[esta nota existe e não pôde ser lida agora: não aja no que ela pode limitar e tente de novo]'
const PASTA_NAO_LIDA =
  '[a pasta contexto existe e não pôde ser lida agora: não aja no que as notas dela podem limitar e tente de novo]'

function linhaDosQueFaltam(nomes: string[]) {
  if (!nomes.length) return ''
  const citados = nomes.slice(0, NOMES_CITADOS).join(', ')
  const outros = nomes.length > NOMES_CITADOS ? ` e mais ${nomes.length - NOMES_CITADOS}` : ''
  return `Não couberam aqui (leia com nota_ler quando o assunto pedir): ${citados}${outros}\n\n`
}

function encher(notas: NotaLida[], limite: number): ContextoLido {
  const lido: ContextoLido = { texto: '', fora: [], cortada: null }
  for (const { rel, texto } of notas) {
    const espaco = limite - lido.texto.length
    const bloco = `## ${rel}\n\n${texto}\n\n`
    if (espaco < MENOR_ESPACO || lido.cortada) lido.fora.push(rel)
    else if (bloco.length <= espaco) lido.texto += bloco
    else {
      lido.cortada = rel
      lido.texto += cortar(bloco, espaco - RESERVA_PARA_O_AVISO) + AVISO_DE_CORTE
    }
  }
  return lido
}

/** The notes as one text, in their order; `outras` never go with a conversation. What is missing is named at its end. */
function juntar(notas: NotaLida[], outras: string[], limite: number): ContextoLido {
  // the line takes room itself, and with it another note may have to stay out
  for (let reserva = 0; ; ) {
    const lido = encher(notas, limite - reserva)
    const linha = cortar(linhaDosQueFaltam([...lido.fora, ...outras]), limite)
    if (linha.length <= reserva) return { ...lido, texto: lido.texto + linha }
    reserva = linha.length
  }
}

/**
 * A note that is held for an instant, as one just saved, would be missing from a whole conversation; one that can't be
 * read at all may hold what nobody is to touch.
 */
async function lerNota(caminho: string) {
  try {
    const dados = await comPaciencia(() => sistemaReal.fs.readFile(caminho), sistemaReal)
    return textoDaNota(dados, Number.POSITIVE_INFINITY)!.trim()
  } catch (erro) {
    return naoExiste(erro) ? '' : NOTA_NAO_LIDA
  }
}

/** Texts in the context folder that never go with a conversation: plain ones, and those in folders. */
async function outrosTextos(pasta: string, notas: { caminho: string }[]) {
  const contexto = await pastaDentro(await sistemaReal.fs.realpath(pasta), 'contexto')
  const outros: string[] = []
  if (contexto)
    for await (const caminho of arquivos(contexto))
      if (!notas.some(nota => nota.caminho === caminho)) outros.push(`contexto/${relativoA(contexto, caminho)}`)
  return outros
}

/** A company's context notes for the AI. There are none when the folder is missing or leads elsewhere. */
export async function lerContexto(pasta: string, limite = MAIOR_CONTEXTO): Promise<ContextoLido> {
  try {
    const notas = await notasDeContexto(pasta)
    const lidas = await Promise.all(
      notas.map(async ({ nome, caminho }) => ({ rel: `contexto/${nome}`, texto: await lerNota(caminho) })),
    )
    const cheias = lidas.filter(({ texto }) => texto)
    return juntar(cheias, await outrosTextos(pasta, notas), limite)
  } catch (erro) {
    const vazio = naoExiste(erro) && (await ehPasta(pasta))
    return { texto: vazio ? '' : PASTA_NAO_LIDA, fora: [], cortada: null }
  }
}

export const lerContextoNegocio = async (pasta: string, limite = MAIOR_CONTEXTO) =>
  (await lerContexto(pasta, limite)).texto
