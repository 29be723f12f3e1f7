import type { avisoNaTela } from '../aviso.ts'

/** What the person has chosen to look at. New figures leave it as it is; another view begins anew. */
interface Olhar {
  /** Label of the money-out category. */
  categoria: string | null
  /** How many days the chart shows. */
  periodo: number
  /** The day under the chart, by its place in the window that begins at `inicio`. */
  dia: number | null
  inicio?: string | null
}

export const olharDeNovo = (): Olhar => ({ categoria: null, periodo: 30, dia: null })

/** What the cards of one drawing of the workspace share. */
export interface ContextoDaVista {
  toast: typeof avisoNaTela
  olhar: Olhar
  /** Carries "foco": the label of the money-out category that the person looks at, or null. */
  bus: EventTarget
  /** Shows another view and, in it, an area's panel. */
  go(view: string, area?: string): void
}

export const avisarFoco = (bus: EventTarget, categoria: string | null) =>
  bus.dispatchEvent(new CustomEvent('foco', { detail: categoria }))

export const ouvirFoco = (bus: EventTarget, ouvir: (categoria: string | null) => void) =>
  bus.addEventListener('foco', evento => ouvir((evento as CustomEvent<string | null>).detail))
