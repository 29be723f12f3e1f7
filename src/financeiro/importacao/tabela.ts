import { criarPausa } from '../../negocio/pausa.ts'
import { acharSeparador, celulasCsv, LIMITE_LINHAS } from '../../negocio/planilha.ts'
import { cortar, emUmaLinha } from '../../negocio/texto.ts'
import { ErroFinanceiro } from '../dinheiro-datas.ts'

export interface Linha {
  /** Its place in the file, blank lines counted: the line's number unless a cell above holds a line break. */
  n: number
  /** Up to the last one that is not empty. */
  celulas: string[]
  /** A quote opens in it and does not close, so lines below stand inside one of its cells. */
  engoliuLinhas: boolean
}

interface Tabela {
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

const cheias = (celulas: string[]) => celulas.filter(Boolean).length
const temNumero = (celulas: string[]) => celulas.some(celula => /\d/.test(celula))
const nomear = (celulas: string[], quantas = celulas.length) =>
  Array.from({ length: quantas }, (_, i) => cortar(celulas[i] ?? '', 60) || `Coluna ${i + 1}`)

/**
 * Some banks write facts of the account above the table, such as "Conta;123": rows with figures, narrower than those of
 * the table. Where the header stands below such a first row; -1 when the first row is the header.
 */
function cabecalhoAbaixo(primeira: string[], linhas: Linha[]) {
  const larguras = linhas.map(({ celulas }) => cheias(celulas)).sort((a, b) => a - b)
  const comum = larguras[larguras.length >> 1] ?? 0
  if (cheias(primeira) >= comum || !temNumero(primeira)) return -1
  const onde = linhas.findIndex(({ celulas, engoliuLinhas }) => engoliuLinhas || cheias(celulas) >= comum)
  const { celulas, engoliuLinhas } = linhas[onde]!
  return engoliuLinhas || temNumero(celulas) ? -1 : onde
}

/** The sheet below its first row of at least two filled cells; titles above it and blank lines are left out. */
export async function tabelaComLinhas(texto: string): Promise<Tabela> {
  const pausa = criarPausa()
  let primeira: string[] | undefined
  let colunas: string[] = []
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
    if (primeira) {
      if (celulas.length) linhas.push({ n, celulas, engoliuLinhas })
    } else if (engoliuLinhas) throw new ErroFinanceiro(FRASES.engoliu(n))
    else if (cheias(celulas) > 1) {
      primeira = celulas
      colunas = nomear(celulas, coluna + 1)
    }
    n++
    celulas = []
  }
  if (!primeira) throw new ErroFinanceiro(FRASES.semCabecalho)
  const onde = cabecalhoAbaixo(primeira, linhas)
  if (onde >= 0) colunas = nomear(linhas.splice(0, onde + 1)[onde]!.celulas)
  if (!linhas.length) throw new ErroFinanceiro(FRASES.semDados)
  if (linhas.length > LIMITE_LINHAS) throw new ErroFinanceiro(FRASES.demais(linhas.length))
  return { colunas, linhas }
}
