import { emPalavras } from '../../negocio/texto.ts'

/** The filled cells of a row: the empty ones of a wide sheet cost nothing. */
export type Celulas = { coluna: number; texto: string }[]

/** How many rows are looked at to find the header, which stands among the first of them. */
export const LINHAS_DA_BUSCA = 60
const LINHAS_ACIMA = 20

/** An amount, a date, a code or a measure, unlike a heading with a number in it: "Nota de 0 a 10". */
const ehFigura = (texto: string) => /^(?:R\$|US\$|[^\p{L}])*\d[^\p{L}]*\p{L}{0,3}$/u.test(texto)

const naColuna = (linhas: Celulas[], coluna: number) =>
  linhas.flatMap(celulas => celulas.find(celula => celula.coluna === coluna)?.texto ?? [])

/** Whether a word stands over figures. */
const nomeia = ({ coluna, texto }: Celulas[number], abaixo: Celulas[]) => {
  const celulas = naColuna(abaixo, coluna)
  return !ehFigura(texto) && celulas.filter(ehFigura).length * 2 > celulas.length
}

/** What columns are called, and hardly ever what stands in one. */
const COMUM =
  /^(?:categoria|celular|cidade|cliente|cnpj|codigo|cpf|data|descricao|dia|e ?mail|endereco|estado|fornecedor|historico|hora|horario|id|idade|mes|nome|obs|observac(?:ao|oes)|preco|produto|qtde?|quantidade|responsavel|servico|situacao|status|telefone|tipo|total|turma|uf|valor|vencimento|vendedora?|date|description|name|amount)(?: r)?$/
const comuns = (celulas: Celulas) => celulas.filter(({ texto }) => COMUM.test(emPalavras(texto))).length

/** Some exports print the headings again on each page. */
export const mesmas = (uma: Celulas, outra: Celulas) =>
  uma.length === outra.length &&
  uma.every(({ coluna, texto }, i) => coluna === outra[i]!.coluna && texto === outra[i]!.texto)

/**
 * Whether a row names columns that are in use below it and that no row from `titulos` on has named, or has more of the
 * usual names than those.
 */
function nomeiaMais(candidata: Celulas, [titulos, ...outras]: Celulas[], depois: Celulas[]) {
  if (candidata.length < 2 || candidata.some(({ texto }) => ehFigura(texto))) return false
  const abaixo = depois.filter(linha => linha.length > 1 && !mesmas(linha, candidata))
  // a heading stands once in its column; a product or a state comes back
  if (candidata.some(({ coluna, texto }) => naColuna(abaixo, coluna).includes(texto))) return false
  const novas = candidata.filter(
    ({ coluna }) =>
      coluna > titulos![0]!.coluna &&
      !naColuna([titulos!, ...outras], coluna).length &&
      naColuna(abaixo, coluna).length * 2 > abaixo.length,
  )
  // among words alone, a first client with a remark looks like headings below a title
  return novas.some(nova => nomeia(nova, abaixo)) || comuns(candidata) > Math.max(1, comuns(titulos!))
}

/**
 * The headings among the first rows of a sheet, of which the very first has two cells, and their place. Above them banks
 * write facts of the account, people a title and the month, and exports the names of groups: all leave columns without a
 * name. So does many a header, over somebody's remarks, and stays the header.
 */
export function acharCabecalho(linhas: Celulas[]) {
  let onde = 0
  for (let i = 1; i < Math.min(linhas.length, LINHAS_ACIMA); i++)
    if (nomeiaMais(linhas[i]!, linhas.slice(onde, i), linhas.slice(i + 1))) onde = i
  const titulos = linhas[onde]!
  // in a header of two rows the first columns have their names in the upper one
  const acima = (linhas[onde - 1] ?? []).filter(({ coluna }) => coluna < titulos[0]!.coluna)
  return { titulos: [...acima, ...titulos], onde }
}
