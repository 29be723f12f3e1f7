import type { EventoDoChat } from '../../casca/canais.ts'
import { porId } from '../comum/html.ts'
import type { EstadoDaIa } from '../principal/globais.ts'
import type { EventoDeAgente, MembroEmAcao, MetaDoAgente } from './equipe.ts'

/** State of the in-app assistant as the window shows it; "offline" without the connection to the main process. */
export type EstadoDaPonte = 'offline' | 'off' | 'idle' | 'thinking' | 'working' | 'error'

/** An event of the in-app assistant. */
export type EventoDaConversa = Extract<EventoDoChat, { t: 'event' }>

/** What shows around the brain while the AI and the person's agents work. */
export interface CamadaAoVivo {
  setCrew(equipe: MembroEmAcao[]): void
  setBridge(estado: EstadoDaPonte): void
  mind(olhar: EstadoDaIa): void
  /** Without an agent the event is the in-app assistant's own. */
  event(evento: EventoDaConversa | EventoDeAgente, agente?: MetaDoAgente): void
}

const ROTULOS: Record<EstadoDaPonte, string> = {
  offline: 'ponte desligada',
  off: 'IA desligada',
  idle: 'IA pronta',
  thinking: 'IA pensando',
  working: 'IA trabalhando',
  error: 'IA com erro',
}

/** The state in the status bar. */
export function mostrarPonte(estado: EstadoDaPonte) {
  porId('sbar-bridge').dataset.state = estado
  porId('sbar-bridge-text').textContent = ROTULOS[estado] ?? estado
}
