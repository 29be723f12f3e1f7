import { agenteDe } from '../../negocio/equipe.ts'
import type { Aviso } from './conferir.ts'

/** The company that a notice is about. */
export interface Empresa {
  id?: string | null
  nome?: string | null
}

interface DaEmpresa {
  empresa?: string
  empresa_nome?: string
}

interface Contado extends Aviso {
  /** The item that it closed while it created `pendencia`. */
  fechou?: string
}

/** A notice on its way to the windows. The address of its request must be taken out before it reaches them. */
export interface EventoDeAviso extends Contado, DaEmpresa {
  kind: 'missao'
  titulo: string
  cor: string
  demo?: true
}

export type EventoDaEquipe =
  | EventoDeAviso
  /** The demo is over. */
  | ({ kind: 'missao'; fase: 'demo-fim'; demo: true } & DaEmpresa)
  | { kind: 'operacao'; oQue: 'comvoce' }

export const daEmpresa = ({ id, nome }: Empresa): DaEmpresa => ({
  ...(id && { empresa: id }),
  ...(nome && { empresa_nome: nome }),
})

export function eventoDoAviso({ fase, agente, texto, onde, ...resto }: Contado, empresa: Empresa): EventoDeAviso {
  const { titulo, cor } = agenteDe(agente)!
  const campos = { ...(onde && { onde }), ...resto, ...daEmpresa(empresa) }
  return { kind: 'missao', fase, agente, titulo, cor, texto, ...campos }
}
