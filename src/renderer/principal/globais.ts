// The few globals through which the window's two scripts, and its self-check, meet. Any member may still be missing.

export type EstadoDaIa = 'idle' | 'thinking' | 'working' | 'waiting' | 'streaming'
export type TipoDePulso = 'read' | 'search' | 'editing' | 'edited' | 'new'

export interface Ponto {
  x: number
  y: number
}

/** A file that an assistant touched. */
export interface ArquivoDoEvento {
  rel?: string
  abs?: string
  name?: string
}

export interface NotaTocada {
  id: string
  title: string
  source: string
}

export interface InterfaceDoPainel {
  toggle(abrir?: boolean): void
  open(): void
  ask(texto: string, opcoes?: { agente?: string }): boolean
  prefill(texto: string, opcoes?: { agente?: string }): boolean
  agente(id?: string): void
  mind(estado: EstadoDaIa): void
}

declare global {
  interface Window {
    __claude?: Partial<InterfaceDoPainel>
    /** Set just before the page reloads for a large change of the notes. */
    __brainReloading?: boolean
  }
}
