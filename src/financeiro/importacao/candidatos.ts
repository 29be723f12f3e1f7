import { agrupar } from '../../negocio/registro/agrupar.ts'
import { emCentavos, emReais } from '../dinheiro-datas.ts'
import type { Candidato } from '../livro/lancamentos.ts'
import type { Situacao, Tipo } from '../livro/livro.ts'

export interface Pulada {
  linha: number
  motivo: string
  /** The entry that the row would have been, or that its code names. */
  id?: string
}

/** What reading a file gives, whatever its format. */
export interface Leitura {
  candidatos: Candidato[]
  puladas: Pulada[]
  /** Ids of the candidates whose name leaves open whether they are money. */
  incertos: string[]
  /** Ids of those that are named like money put into an investment or taken out of it. */
  aplicacoes: string[]
  /** Payments of the card whose bill this is: they are no purchases, but an account's statement has them as money out. */
  faturasPagas: { data: string | null; centavos: number }[]
  avisos: string[]
  /** One of them says that what this reading brings is to be cancelled. */
  malLida: boolean
  linhasLidas: number
  /** The one type that the file was read for: a sheet with a column for each is imported once for each. */
  soDe?: Tipo
}

/** Far more of a cell or field than the ledger keeps: what is longer is cut before any work on it. */
export const MAIOR_TEXTO = 2000

const LIMITE_MOTIVOS = 30
const EXEMPLOS = 5

/** The reasons for which rows stayed out, the most frequent first. */
export function porMotivo(puladas: readonly Pulada[]) {
  return [...agrupar(puladas, pulada => pulada.motivo)]
    .map(([motivo, iguais]) => ({
      motivo,
      linhas: iguais.length,
      exemplos: iguais.slice(0, EXEMPLOS).map(({ linha }) => linha),
    }))
    .sort((a, b) => b.linhas - a.linhas)
    .slice(0, LIMITE_MOTIVOS)
}

/** What the file itself adds up to, for comparing with what the person knows. */
export function totaisDoArquivo(candidatos: readonly Candidato[]) {
  const somar = (tipo: Tipo, situacao: Situacao) => {
    const valores = candidatos.flatMap(({ campos: c }) => (c.tipo === tipo && c.situacao === situacao ? [c.valor] : []))
    const centavos = valores.reduce((soma, valor) => soma + emCentavos(valor), 0)
    return { valor: valores.length ? emReais(centavos) : null, lancamentos: valores.length }
  }
  const datas = candidatos.map(({ campos }) => campos.data).sort()
  return {
    entradas: somar('entrada', 'realizado'),
    saidas: somar('saida', 'realizado'),
    aReceber: somar('entrada', 'aberto'),
    aPagar: somar('saida', 'aberto'),
    periodo: datas.length ? { de: datas[0]!, ate: datas.at(-1)! } : null,
  }
}
