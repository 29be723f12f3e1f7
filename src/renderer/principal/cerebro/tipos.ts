import type { Object3D, WebGLRenderer } from 'three'
import type { Fonte, Grafo, Ligacao, Nota } from '../../../casca/grafo/tipos.ts'

export interface Ponto3D {
  x: number
  y: number
  z: number
}

/** A note as the window holds it: drawn at x, y, z and pinned at fx, fy, fz. Only the growth demo parts the two. */
export interface NotaDoCerebro extends Nota, Ponto3D {
  fx: number
  fy: number
  fz: number
}

export interface FonteDoCerebro extends Fonte {
  /** Name of the brain region that holds its notes. */
  lobe: string
}

/** A link of the graph; its ends are note ids. */
export interface LinkDoCerebro extends Omit<Ligacao, 'kind'> {
  kind: string
}

export interface GrafoDoCerebro extends Partial<Pick<Grafo, 'generatedAt' | 'builtAt' | 'warnings' | 'inventory'>> {
  brain: { name: string }
  sources: FonteDoCerebro[]
  nodes: NotaDoCerebro[]
  links: LinkDoCerebro[]
}

/** How a link is drawn. */
export interface EstiloDoLink {
  /** "#rrggbb" */
  cor: string
  alfa: number
  particulas: number
}

/** How a note is drawn; the sizes are radii in the scene's units. */
export interface EstiloDaNota {
  raio: number
  opacidade: number
  raioDoHalo: number
  opacidadeDoHalo: number
}

/** The brain's translucent surface, with its soft spots of light. */
interface CascaDoCerebro {
  activate(ponto: Ponto3D | null | undefined, cor: string, opcoes?: OpcoesDaMancha): void
  release(chave: string): void
}

export interface OpcoesDaMancha {
  /** 70 when not given. */
  radius?: number
  /** Milliseconds; 2600 when not given. A spot with a key ignores it and stays until it is released. */
  dur?: number
  key?: string
}

/** Where each lobe's label hangs. */
export interface PlacaDosLobos {
  anchors: { source: string; lobe: string; label: string; p: Ponto3D }[]
  box: Ponto3D[]
  center: Ponto3D
  shown: boolean
}

/** A page element that follows a point of the scene. */
export interface Rotulo {
  elemento: HTMLElement
  /** Read at every frame: change its coordinates, or hand in a note itself, and the element follows. */
  ponto: Ponto3D
}

/** What the scene does for the rest of the window. */
export interface Cena {
  /** For measurements: its `info` tells what it draws and holds. */
  renderer: WebGLRenderer
  casca: CascaDoCerebro
  placa: PlacaDosLobos

  /** Makes the sets of notes and links in focus; none clears them. Follow it with `restilizar`. */
  focarEm(nota: NotaDoCerebro | null): void
  /** Looks at every rule again: which notes, links, particles and labels show, and how. */
  restilizar(): void
  notaVisivel(nota: NotaDoCerebro): boolean
  /** The note's tip under the pointer, and the focus that goes with it. */
  mostrarDicaDaNota(nota: NotaDoCerebro | null): void
  esconderDica(): void

  /** Draws a note elsewhere for now (the pinned position stays). */
  moverNota(nota: NotaDoCerebro, ponto: Ponto3D): void
  /** Draws a visible note in a look of its own, until null gives it its usual one back. */
  vestirNota(nota: NotaDoCerebro, estilo: EstiloDaNota | null): void

  voarAteNota(nota: NotaDoCerebro): void
  recentralizar(): void
  reenquadrar(): void
  /** Moves the camera to a point, looking at another (the centre when not given); at once without a duration. */
  moverCamera(posicao: Ponto3D, duracao?: number, alvo?: Ponto3D): void
  /** Brings the camera to a distance from the centre and keeps its direction; at once without a duration. */
  definirDistancia(distancia: number, duracao?: number): void

  /** Turns the automatic rotation on or off now and forgets a pending return of it. */
  girar(ligado: boolean): void
  /** Speed of the automatic rotation, whether or not it is on. */
  definirVelocidadeDoGiro(velocidade: number): void
  /** Lets the automatic rotation come back in a while. */
  retomarGiro(): void
  /** Whether the pointer moves the camera. */
  ligarControles(ligado: boolean): void
  /** Progress of the particles along their link per frame of 1/60 s. */
  definirVelocidadeDasParticulas(velocidade: number): void

  /** Position on the page, or null when it has none. */
  pontoNaTela(ponto: Partial<Ponto3D> | null | undefined): { x: number; y: number } | null
  /** Drawn by its `renderOrder`; that of the notes is 4. */
  adicionar(objeto: Object3D): void
  adicionarRotulo(rotulo: Rotulo): void
  removerRotulo(rotulo: Rotulo): void
  /**
   * Runs at every frame (ms of the page's clock), never while the scene rests. It answers whether anything that it
   * draws changed: a still scene is not drawn again.
   */
  aoQuadro(passo: (agora: number) => boolean): void
  /** Runs once when the scene ends, to give back what a piece holds of the graphics card. */
  aoDesfazer(liberar: () => void): void

  /** The scene rests while any reason holds. */
  pausar(ligado: boolean, motivo: string): void
  pausada(): boolean

  redimensionar(largura: number, altura: number): void
  /** Takes the notes of `estado` anew, and those that stayed as they are. Follow it with `restilizar`. */
  atualizarGrafo(): void
  /** Gives everything back; a second call does nothing. */
  desfazer(): void
}
