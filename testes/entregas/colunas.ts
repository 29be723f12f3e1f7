// What a report has to know of a sheet's columns: which hold figures, which divide them, and how many fit side by side.
import { emReais, type FormatoDeNumero, interpretarValor } from '../../src/financeiro/dinheiro-datas.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { comQuebras, maiorPedaco } from './em-linha.ts'
import { especieDe } from './somavel.ts'
import { ENTRE_COLUNAS } from './tabela.ts'

export interface Coluna {
  nome: string
  /** What stands in it, row by row. */
  celulas: string[]
  /** In cents, a figure for each row; null when the column holds something else. */
  valores: (number | null)[] | null
  /** Whether the sum of its figures says something. */
  somavel: boolean
  /** Why nobody can sum it, though its name or its cents ask for it; empty for any other column. */
  fora: string
  /** How its cells write a figure. */
  escrever(valor: number): string
  /** Its figures are money, or have cents. */
  comCentavos: boolean
  /** Its cells stand in one line: a figure, a date or a telephone number is read at one glance. */
  inteira: boolean
  /** In letters, what its heading needs of a sheet's width, and what it needs itself. */
  larguraDoTitulo: number
  largura: number
  /** The same where a row is to be read at one glance. */
  folgada: number
}

/** A cell of many words may take this many lines; a name or a product, in a row that is easy to read, this many. */
const LINHAS_POR_CELULA = 6
/** A survey's longest answers take more lines: beside them the other answers still have their place. */
const MAIOR_LARGURA = 40
/** A survey's question over answers of one word takes so many lines, and is never wider than this for it. */
const LINHAS_POR_TITULO = 4
const MAIOR_TITULO = 18
const LINHAS_POR_NOME = 2
const MAIOR_NOME = 60
const SEM_LETRAS = /^[^\p{L}]{1,16}$/u

const FORA = {
  deDoisJeitos: (um: string, outro: string) =>
    `escreve números de dois jeitos ("${um}" e "${outro}") e ficou fora das somas. Deixe um jeito só e peça de novo.`,
  comPalavra: (palavra: string) =>
    `tem "${palavra}" entre os números e ficou fora das somas. Ponha ali um número, ou nada, e peça de novo.`,
}

/** Exact to the last figure: sums are made in whole cents. */
export const somar = (valores: (number | null)[]) => valores.reduce<number>((soma, valor) => soma + (valor ?? 0), 0)

/** Spreadsheet programs write no money at all as "R$ -". */
const NADA = /^(?:R\$)? ?[-–—]$/

function lerFiguras(nome: string, celulas: string[]) {
  const texto = { celulas, valores: null, somavel: false, fora: '', escrever: String, comCentavos: false }
  const cheias = celulas.filter(celula => celula && !NADA.test(celula))
  const moeda = cheias.some(celula => celula.includes('R$')) ? 'R$ ' : ''
  const decimais = cheias.map(celula => /(?<=[.,])\d{1,2}$/.exec(celula)?.[0].length ?? 0)
  const casas = moeda ? 2 : decimais.reduce((maior, quantos) => Math.max(maior, quantos), 0)
  const comCentavos = casas > 0
  const especie = especieDe(nome)
  if (!cheias.length || !(comCentavos || especie)) return texto
  const somavel = especie !== 'figura'
  const palavras = cheias.filter(celula => !interpretarValor(celula))
  if (palavras.length) {
    const estranhas = somavel && palavras.length * 2 < cheias.length
    return { ...texto, fora: estranhas ? FORA.comPalavra(palavras[0]!) : '' }
  }
  const ilegivelEm = (formato: FormatoDeNumero) => cheias.find(celula => interpretarValor(celula)![formato] === null)
  const [soBr, soUs] = [ilegivelEm('us'), ilegivelEm('br')]
  if (soBr && soUs) return { ...texto, fora: somavel ? FORA.deDoisJeitos(soBr, soUs) : '' }
  const formato = soUs ? 'us' : 'br'
  const valores = celulas.map(celula => {
    const lida = interpretarValor(celula)
    return lida && (lida.negativo ? -1 : 1) * lida[formato]!
  })
  // a grade of 9.5 has no cents
  const escrita = new Intl.NumberFormat('pt-BR', { minimumFractionDigits: comCentavos && somavel ? 2 : casas })
  const escrever = (valor: number) => (valor < 0 ? '-' : '') + moeda + escrita.format(Math.abs(emReais(valor)))
  return {
    celulas: valores.map((valor, i) => (valor !== null ? escrever(valor) : celulas[i] ? '–' : '')),
    valores,
    somavel,
    fora: '',
    escrever,
    comCentavos,
  }
}

export function lerColuna(nome: string, cruas: string[]): Coluna {
  const figuras = lerFiguras(nome, cruas)
  const { celulas } = figuras
  const inteira = figuras.valores !== null || celulas.every(celula => !celula || SEM_LETRAS.test(celula))
  // the widest figure is mostly the sum
  const escritas = figuras.somavel ? [...celulas, figuras.escrever(somar(figuras.valores!))] : celulas
  const pedacoDe = (texto: string) => maiorPedaco(comQuebras(html`${texto}`))
  const maior = Math.max(...escritas.map(({ length }) => length))
  const larguraDoTitulo = Math.max(pedacoDe(nome), Math.min(nome.length / LINHAS_POR_TITULO, MAIOR_TITULO))
  const pedaco = Math.max(larguraDoTitulo, ...(inteira ? [maior] : escritas.map(pedacoDe)))
  return {
    nome,
    ...figuras,
    inteira,
    larguraDoTitulo,
    largura: Math.max(pedaco, Math.min(maior / LINHAS_POR_CELULA, MAIOR_LARGURA)) + ENTRE_COLUNAS,
    folgada: Math.max(pedaco, Math.min(maior, MAIOR_NOME) / LINHAS_POR_NOME) + ENTRE_COLUNAS,
  }
}

/** The column by whose words the main figure is divided: several that come back, unlike a code or the name of a buyer. */
export const acharRotulo = (colunas: Coluna[]) =>
  colunas.find(({ nome, valores, celulas }) => {
    if (valores || /^(data|dia)\b/i.test(nome)) return false
    const palavras = celulas.filter(Boolean)
    const quantas = new Set(palavras).size
    return quantas > 1 && quantas < palavras.length
  })
