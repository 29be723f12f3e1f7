import { criarPausa } from '../negocio/pausa.ts'
import { acharSeparador, celulasCsv, LIMITE_LINHAS } from '../negocio/planilha.ts'
import { cortar, emUmaLinha } from '../negocio/texto.ts'
import { ErroFinanceiro } from './dinheiro-datas.ts'

export interface Linha {
  /** Its place in the file, blank lines counted: the line's number unless a cell above holds a line break. */
  n: number
  /** Up to the last one that is not empty. */
  celulas: string[]
  /** A quote opens in it and does not close, so lines below stand inside one of its cells. */
  engoliuLinhas: boolean
}

export interface Tabela {
  colunas: string[]
  linhas: Linha[]
}

const FRASES = {
  semCabecalho:
    'Não achei uma tabela nesse arquivo: ele precisa de uma linha de cabeçalho com os nomes das colunas e das linhas de dados abaixo dela.',
  semDados: 'A planilha tem cabeçalho, mas nenhuma linha de dados.',
  demais: (quantas: number) =>
    `A planilha tem ${quantas} linhas; a importação aceita até ${LIMITE_LINHAS} por arquivo. Exporte um período menor.`,
  engoliu: (n: number) =>
    `A linha ${n} abre aspas que não fecham: ela e as linhas de baixo, até as próximas aspas, ficaram de fora. Feche ou tire essas aspas no arquivo e importe de novo.`,
}

export const avisosDaTabela = (linhas: readonly Linha[]) =>
  linhas.filter(linha => linha.engoliuLinhas).map(linha => FRASES.engoliu(linha.n))

/** The sheet below its first row of at least two filled cells; titles above it and blank lines are left out. */
export async function tabelaComLinhas(texto: string): Promise<Tabela> {
  const pausa = criarPausa()
  let colunas: string[] | undefined
  const linhas: Linha[] = []
  let n = 1
  let celulas: string[] = []
  for (const { coluna, valor, fim, engoliuLinhas } of celulasCsv(texto, acharSeparador(texto))) {
    // at each row, and within one that has thousands of empty cells
    if (coluna % 1000 === 0) await pausa()
    const celula = emUmaLinha(valor)
    if (celula) {
      while (celulas.length < coluna) celulas.push('')
      celulas.push(celula)
    }
    if (!fim) continue
    if (colunas) {
      if (celulas.length) linhas.push({ n, celulas, engoliuLinhas })
    } else if (engoliuLinhas) throw new ErroFinanceiro(FRASES.engoliu(n))
    else if (celulas.filter(Boolean).length > 1)
      colunas = Array.from({ length: coluna + 1 }, (_, i) => cortar(celulas[i] ?? '', 60) || `Coluna ${i + 1}`)
    n++
    celulas = []
  }
  if (!colunas) throw new ErroFinanceiro(FRASES.semCabecalho)
  if (!linhas.length) throw new ErroFinanceiro(FRASES.semDados)
  if (linhas.length > LIMITE_LINHAS) throw new ErroFinanceiro(FRASES.demais(linhas.length))
  return { colunas, linhas }
}
