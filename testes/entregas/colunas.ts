// What a report has to know of a sheet's columns: which hold figures, which divide them, and how many fit side by side.
import { emReais, type FormatoDeNumero, interpretarValor } from '../../src/financeiro/dinheiro-datas.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { comQuebras, maiorPedaco } from './em-linha.ts'
import { ENTRE_COLUNAS } from './tabela.ts'

export interface Coluna {
  nome: string
  /** What stands in it, row by row. */
  celulas: string[]
  /** In cents, a figure for each row; null when the column holds something else. */
  valores: (number | null)[] | null
  /** Two of its figures that no one way of writing them allows, "1.234,56" and "1,234.56": then nobody can sum it. */
  misturadas: string[]
  /** How its cells write a figure. */
  escrever(valor: number): string
  /** Its figures are money, or have cents. */
  comCentavos: boolean
  /** Its cells stand in one line: a figure, a date or a telephone number is read at one glance. */
  inteira: boolean
  /** In letters, what it needs of a sheet's width. */
  largura: number
  /** The same where a row is to be read at one glance. */
  folgada: number
}

/** What tells things apart or counts them off: a sum of it says nothing. */
const NAO_SE_SOMA =
  /c[óo]digo|cpf|cnpj|telefone|celular|parcela|\b(?:id|cep|ddd)\b|^(?:ano|m[êe]s|idade|nota|n[úu]mero|pedido|transa[çc][ãa]o)$/i
/** Money that doesn't add up either. */
const POR_UNIDADE = /unit[áa]ri|m[ée]di[ao]/i
/** A cell of many words may take this many lines; a name or a product, in a row that is easy to read, this many. */
const LINHAS_POR_CELULA = 6
const LINHAS_POR_NOME = 2
const MAIOR_NOME = 60
const SEM_LETRAS = /^[^\p{L}]{1,16}$/u
const centavos = new Intl.NumberFormat('pt-BR', { minimumFractionDigits: 2 })
const inteiros = new Intl.NumberFormat('pt-BR')

/** Exact to the last figure: sums are made in whole cents. */
export const somar = (valores: (number | null)[]) => valores.reduce<number>((soma, valor) => soma + (valor ?? 0), 0)

function lerFiguras(nome: string, celulas: string[]) {
  const texto = { celulas, valores: null, misturadas: [], escrever: String, comCentavos: false }
  const cheias = celulas.filter(Boolean)
  const moeda = cheias.some(celula => celula.includes('R$')) ? 'R$ ' : ''
  const comCentavos = moeda !== '' || cheias.some(celula => /[.,]\d{1,2}$/.test(celula))
  const somavel = !POR_UNIDADE.test(nome) && (comCentavos || !NAO_SE_SOMA.test(nome))
  if (!cheias.length || !somavel || !cheias.every(interpretarValor)) return texto
  const ilegivelEm = (formato: FormatoDeNumero) => cheias.find(celula => interpretarValor(celula)![formato] === null)
  const misturadas = [ilegivelEm('us'), ilegivelEm('br')].filter(celula => celula !== undefined)
  if (misturadas.length > 1) return { ...texto, misturadas }
  const formato = ilegivelEm('br') ? 'us' : 'br'
  const valores = celulas.map(celula => {
    const lida = interpretarValor(celula)
    return lida && (lida.negativo ? -1 : 1) * lida[formato]!
  })
  const escrita = comCentavos ? centavos : inteiros
  const escrever = (valor: number) => (valor < 0 ? '-' : '') + moeda + escrita.format(Math.abs(emReais(valor)))
  return {
    // money is written as its sum is; what has no cents may be a code or a year
    celulas: comCentavos ? valores.map(valor => (valor === null ? '' : escrever(valor))) : celulas,
    valores,
    misturadas: [],
    escrever,
    comCentavos,
  }
}

export function lerColuna(nome: string, cruas: string[]): Coluna {
  const figuras = lerFiguras(nome, cruas)
  const { celulas } = figuras
  const inteira = figuras.valores !== null || celulas.every(celula => !celula || SEM_LETRAS.test(celula))
  // the widest figure is mostly the sum
  const escritas = figuras.valores ? [...celulas, figuras.escrever(somar(figuras.valores))] : celulas
  const pedacoDe = (texto: string) => maiorPedaco(comQuebras(html`${texto}`))
  const maior = Math.max(...escritas.map(({ length }) => length))
  const pedaco = Math.max(pedacoDe(nome), ...(inteira ? [maior] : escritas.map(pedacoDe)))
  return {
    nome,
    ...figuras,
    inteira,
    largura: Math.max(pedaco, maior / LINHAS_POR_CELULA) + ENTRE_COLUNAS,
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
