import type { TipoDePulso } from '../globais.ts'
import type { Cena, EstiloDoLink, LinkDoCerebro, NotaDoCerebro } from './tipos.ts'

export interface Ganchos {
  /** Whether the person's filter shows the note. */
  passaNoFiltro(nota: NotaDoCerebro): boolean
  montarLegenda(): void
  /** Writes each legend item's number of notes again. */
  contarFontes(): void
  montarInventario(): void
  indexarBusca(): void
  abrirNota(nota: NotaDoCerebro, opcoes?: { fly?: boolean; porSi?: boolean }): void
  fecharNota(): void

  /** Wires the view's buttons, switches and keys; runs once, when the scene stands. */
  ligarControles(cena: Cena): void
  /** Publishes the window's brain interface; runs once, after the controls. */
  publicarInterface(cena: Cena): void
  pararDemo(): void
  passoDaDemo(): void
  /** A link while the demo grows; null when it does not show. */
  estiloDoLinkNaDemo(link: LinkDoCerebro): EstiloDoLink | null

  /** Makes the layers of the AI's effects; runs once, when the scene stands. */
  montarEfeitos(cena: Cena): void
  pulsarNota(nota: NotaDoCerebro, tipo?: TipoDePulso): void
  arcosDoNucleo(nota: NotaDoCerebro, tipo?: TipoDePulso): void
  ondaDeChoque(cor?: string): void
  seguirNota(nota: NotaDoCerebro | string, forcar?: boolean): void
  /** Lets a note that just arrived grow in from now on. */
  nascerNota(nota: NotaDoCerebro): void

  menuAberto(): boolean
  /** True while clicks on the scene belong to the radial menu. */
  menuGuardaCliques(): boolean
}

const nada = () => {}

/** What loading and the scene ask of the brain's other pieces. Each piece puts its own operations in when it loads. */
export const ganchos: Ganchos = {
  passaNoFiltro: () => true,
  montarLegenda: nada,
  contarFontes: nada,
  montarInventario: nada,
  indexarBusca: nada,
  abrirNota: nada,
  fecharNota: nada,
  ligarControles: nada,
  publicarInterface: nada,
  pararDemo: nada,
  passoDaDemo: nada,
  estiloDoLinkNaDemo: () => null,
  montarEfeitos: nada,
  pulsarNota: nada,
  arcosDoNucleo: nada,
  ondaDeChoque: nada,
  seguirNota: nada,
  nascerNota: nada,
  menuAberto: () => false,
  menuGuardaCliques: () => false,
}
