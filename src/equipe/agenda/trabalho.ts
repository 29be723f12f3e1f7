import { ehInstante } from '../../negocio/datas.ts'
import { limpoDaAgenda } from '../../negocio/limpeza.ts'
import { TRABALHO } from '../../negocio/palavras.ts'
import { objeto } from '../../negocio/texto.ts'

export const { dias: DIAS, tipo: TIPOS, rodada: DE_RODADA } = TRABALHO
export type Dia = (typeof DIAS)[number]

export const NOME_DO_DIA: Record<Dia, string> = {
  seg: 'segunda',
  ter: 'terça',
  qua: 'quarta',
  qui: 'quinta',
  sex: 'sexta',
  sab: 'sábado',
  dom: 'domingo',
}

export const MAX_RESUMO = 300

/** The daily routine heads the agenda under this identifier, from a record of its own. */
export const ID_DA_ROTINA = 'rotina-do-dia'

/** Whether the value has the form of a solution's identifier. */
export const ehSolucao = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^[a-z0-9-]{1,40}$/.test(valor)

export interface Rodada {
  quando: string
  situacao: (typeof DE_RODADA)[number]
  resumo: string
}

/** A stored run; null when the value is none. */
export function lerRodada(valor: unknown): Rodada | null {
  const { quando, situacao, resumo } = objeto(valor)
  const conhecida = DE_RODADA.find(nome => nome === situacao)
  return ehInstante(quando) && conhecida
    ? { quando, situacao: conhecida, resumo: limpoDaAgenda(resumo, MAX_RESUMO) }
    : null
}

/** A job that the person's Claude has scheduled, as the agenda keeps it. */
export interface Trabalho {
  id: string
  nome: string
  tipo: (typeof TIPOS)[number]
  /** "08:00" */
  horario: string
  dias: Dia[]
  /** The solution of the plan that it serves. */
  solucao: string | null
  /** Since when the present time and days hold: no earlier run is missed. */
  agendadaEm: string | null
  /** Oldest first. */
  rodadas: Rodada[]
  removido?: true
  removidoEm?: string | null
}
