import { ErroFerramenta } from '../../negocio/erro.ts'
import { decodificar, temMarcaUtf16 } from '../../negocio/planilha.ts'
import { lerDoNegocio } from './arquivo.ts'
import { type Paragrafo, separarParagrafos } from './paragrafos.ts'

export interface FonteDeTexto {
  paragrafos: Paragrafo[]
  /** What the person should know of it. */
  avisos: string[]
  /** The file in the business folder. */
  origem?: string
}

/** The server's own limits. */
const LIMITE_FONTE = 300_000
const LIMITE_PARAGRAFOS = 3000
const MIB = 1024 * 1024
/** Online editors put the pictures themselves into the text's file: they count as nothing of it. */
const LIMITE_BYTES = 32 * MIB
const LIMITE_SEM_IMAGENS = 2 * MIB
const IMAGEM_EMBUTIDA = /(data:image)[^\s<>()"']+/g

const FRASES = {
  outroFormato:
    'O texto do documento precisa estar num arquivo .md ou .txt da pasta do negócio. Se estiver em outro formato, cole o texto no campo "material".',
  naoArquivo: 'Isso não é um arquivo de texto.',
  arquivoGrande: 'O arquivo é grande demais para um documento só (máximo 300 mil caracteres). Divida em partes.',
  vazio: 'O texto do documento está vazio.',
  paragrafosDemais: 'O texto tem parágrafos demais para um documento só (máximo 3000). Divida em partes.',
  grandeDemais: 'O texto é grande demais para um documento só (máximo 300 mil caracteres). Divida em partes.',
  imagens: (n: number) =>
    `${n === 1 ? 'Uma imagem do texto não entrou' : `${n} imagens do texto não entraram`} no documento: esta versão monta texto, tabelas e gráficos.`,
  divididos: (n: number) =>
    `${n === 1 ? 'Um trecho veio' : `${n} trechos vieram`} sem divisão em parágrafos; o app dividiu no fim das frases, sem mudar nenhuma palavra.`,
}

/** The source of a document in a text that the person gave. */
export async function fonteDeTexto(texto: string, { markdown = true } = {}): Promise<FonteDeTexto> {
  const { paragrafos, imagens, divididos } = await separarParagrafos(texto, markdown)
  if (!paragrafos.length) throw new ErroFerramenta(FRASES.vazio)
  if (paragrafos.length > LIMITE_PARAGRAFOS) throw new ErroFerramenta(FRASES.paragrafosDemais)
  const letras = paragrafos.reduce((soma, { texto }) => soma + texto.length, 0)
  if (letras > LIMITE_FONTE) throw new ErroFerramenta(FRASES.grandeDemais)
  return {
    paragrafos,
    avisos: [...(imagens ? [FRASES.imagens(imagens)] : []), ...(divididos ? [FRASES.divididos(divididos)] : [])],
  }
}

/**
 * Older programs save accents as windows-1252. Read as UTF-8 most of them are broken, though not all: the two bytes of
 * "É”" happen to be a letter. UTF-8 in which a few bytes were lost stays what it is.
 */
function textoDoArquivo(dados: Buffer) {
  if (temMarcaUtf16(dados)) return decodificar(dados)
  const texto = dados.toString()
  const vezes = (letra: RegExp) => texto.match(letra)?.length ?? 0
  return vezes(/[^\p{ASCII}\uFFFD]/gu) > vezes(/\uFFFD/g) ? texto : decodificar(dados)
}

/** The same in a note of the business folder. */
export async function lerFonte(raiz: string, caminho: unknown): Promise<FonteDeTexto> {
  const { extensao, dados, origem } = await lerDoNegocio(raiz, caminho, {
    recusar: extensao => (['.md', '.txt'].includes(extensao) ? null : FRASES.outroFormato),
    limite: LIMITE_BYTES,
    naoArquivo: FRASES.naoArquivo,
    grande: FRASES.arquivoGrande,
    doEscritorio: FRASES.outroFormato,
  })
  // looked for among the bytes: how the text is written shows only in what is left
  const escritos = Buffer.from(dados.toString('latin1').replace(IMAGEM_EMBUTIDA, '$1'), 'latin1')
  if (escritos.length > LIMITE_SEM_IMAGENS) throw new ErroFerramenta(FRASES.arquivoGrande)
  return { ...(await fonteDeTexto(textoDoArquivo(escritos), { markdown: extensao === '.md' })), origem }
}
