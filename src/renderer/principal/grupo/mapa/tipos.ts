import type { Lugar, Quadro } from '../../../../negocio/grupo/geo.ts'

/** Lines of the map files: see `decodificar`. */
type Linhas = number[][]

export interface DadosDoMapa {
  mundo: { q: number; terra: Linhas; fronteiras: Linhas }
  brasil?: {
    q: number
    recorte: { oeste: number; leste: number; sul: number; norte: number }
    terra: Linhas
    costa: Linhas
    estados: Linhas
    /** Code, longitude and latitude, both times `q`. */
    ufs: [uf: string, lon: number, lat: number][]
  }
}

export interface Uf extends Lugar {
  uf: string
}

/** What the screen's panels cover of the map, in px. */
export interface Margens {
  esquerda: number
  direita: number
  topo: number
  baixo: number
}

interface NoMapa {
  x: number
  y: number
  /** How far before the horizon it lies. */
  frente: number
  visivel: boolean
}

interface CameraDoMapa extends Lugar {
  /** From the Earth's centre, in Earth radii. */
  distancia: number
  voando: boolean
  perdido: boolean
}

/** `raio`: degrees around the place that should be in view, which only the flat map needs. */
export type Destino = Partial<Lugar & { distancia: number; raio: number }>

interface Acontecimentos {
  /** A frame was drawn: what lies over the map moves with it. */
  quadro: null
  /** A click that was no drag; null beside the Earth. */
  clique: Lugar | null
  /** The graphics card took the drawing away. */
  perdido: null
}

export type Ouvinte = <A extends keyof Acontecimentos>(oQue: A, dado: Acontecimentos[A]) => void

/** A map of the Earth: the globe, or the flat map where there is no 3D. */
export interface Mapa {
  tipo: 'globo' | 'plano'
  canvas: HTMLCanvasElement
  carregar(dados: DadosDoMapa): void
  ufs(): Uf[]
  /** Arcs lead from the first place to all others. */
  definirLugares(lugares: object[]): void
  definirMargens(margens: Partial<Margens>, opcoes?: { ja?: boolean }): void
  projetar(lat: number, lon: number): NoMapa
  latLonEm(x: number, y: number): Lugar | null
  focar(lugar: object | null): void
  voarPara(destino: Destino, opcoes?: { ms?: number }): void
  /** Below 1 comes closer. */
  aproximar(fator: number): void
  verTerra(opcoes?: { ms?: number }): void
  enquadrar(lugares: object[], opcoes?: { ms?: number; minimo?: number }): Quadro | null
  camera(): CameraDoMapa
  posicionar(destino: Destino): void
  ouvir(ouvinte: Ouvinte): () => void
  ligar(): void
  desligar(): void
  destruir(): void
}
