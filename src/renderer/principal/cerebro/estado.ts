import { efeitosReduzidos } from '../../comum/efeitos.ts'
import type { ArvoreDoCrescimento } from './crescimento.ts'
import type { Cena, EstiloDoLink, FonteDoCerebro, GrafoDoCerebro, LinkDoCerebro, NotaDoCerebro } from './tipos.ts'

export interface Demo extends ArvoreDoCrescimento {
  /** Motion clock when it began. */
  inicio: number
  /** Demo time in seconds. */
  t: number
  nascidas: number
  /** Demo time of the last caption. */
  ultimaLegenda: number | null
  usuarioMoveuCamera: boolean
  completa: boolean
  /** A link while the demo grows; null when it does not show. */
  estiloDoLink(link: LinkDoCerebro): EstiloDoLink | null
  parar(): void
}

export interface EstadoDoCerebro {
  /** Null until the scene stands; everything the person can click comes later. */
  cena: Cena | null

  grafo: GrafoDoCerebro
  notas: Map<string, NotaDoCerebro>
  /** As the window first loaded them. */
  fontes: Map<string, FonteDoCerebro>
  vizinhos: Map<string, Set<string>>
  linksDaNota: Map<string, LinkDoCerebro[]>
  /** By `chaveDeCaminho` of the note's path. */
  notasPorCaminho: Map<string, NotaDoCerebro>
  /** The most linked note of each source. */
  notasDeDestaque: Set<NotaDoCerebro>
  /** Drawn while nothing is in focus. */
  linksEmRepouso: Set<LinkDoCerebro>
  /** Those of them along which particles move. */
  linksComParticulas: Set<LinkDoCerebro>

  fontesVisiveis: Set<string>
  soAtencao: boolean
  todosOsNomes: boolean

  notaAberta: NotaDoCerebro | null
  /** The note under the pointer that the scene is focused on; never while a note is open. */
  notaSobPonteiro: NotaDoCerebro | null
  /** The note to which the camera flew, for as long as the view turns around it. */
  notaVisitada: NotaDoCerebro | null
  /** The note last seen under the pointer while the radial menu was closed. */
  notaApontada: NotaDoCerebro | null

  emMovimento: boolean
  /** Seconds; stands still while nothing may move. */
  relogioDoMovimento: number
  modoCinema: boolean
  demo: Demo | null
}

/** The brain's one state: every piece of it reads here, and each field is written by the piece that owns it. */
export const estado: EstadoDoCerebro = {
  cena: null,
  grafo: { brain: { name: '' }, sources: [], nodes: [], links: [] },
  notas: new Map(),
  fontes: new Map(),
  vizinhos: new Map(),
  linksDaNota: new Map(),
  notasPorCaminho: new Map(),
  notasDeDestaque: new Set(),
  linksEmRepouso: new Set(),
  linksComParticulas: new Set(),
  fontesVisiveis: new Set(),
  soAtencao: false,
  todosOsNomes: false,
  notaAberta: null,
  notaSobPonteiro: null,
  notaVisitada: null,
  notaApontada: null,
  emMovimento: true,
  relogioDoMovimento: 0,
  modoCinema: false,
  demo: null,
}

/** With reduced effects the brain stands still, whatever the person chose for it. */
export const podeMover = () => estado.emMovimento && !efeitosReduzidos()

export const demoCrescendo = () => Boolean(estado.demo && !estado.demo.completa)

/** A path as notes are found by it: whatever the system's separators and letter case. */
export const chaveDeCaminho = (caminho: string) => caminho.replaceAll('\\', '/').toLowerCase()
