import { decodificar, type Mascara, mascara, type Ponto } from '../../../../negocio/grupo/geo.ts'
import type { DadosDoMapa, Margens, Uf } from './tipos.ts'

/** A longer step of longitude is a line that goes once around the map, not along a coast. */
export const MAIOR_PASSO = 30
export const DENSIDADE_MAXIMA = 1.5
export const CORES = { tinta: '#7C8696', linha: '#55606F', centro: '#F7F8FA', borda: '#D5DBE3', destaque: '#D4A017' }
export type Cores = typeof CORES
export const SEM_MARGENS: Margens = { esquerda: 0, direita: 0, topo: 0, baixo: 0 }

export const entre = (valor: number, minimo: number, maximo: number) => Math.min(maximo, Math.max(minimo, valor))

/** What is missing, spoiled or negative covers nothing. */
export const margensDe = (margens: Partial<Margens>) =>
  Object.fromEntries(
    Object.keys(SEM_MARGENS).map(lado => {
      const valor = margens[lado as keyof Margens]
      return [lado, Number.isFinite(valor) ? Math.max(0, valor!) : 0]
    }),
  ) as unknown as Margens

export interface CamadaDeLinhas {
  linhas: Ponto[][]
  opacidade: number
  /** Only drawn once the view comes close. */
  dePerto: boolean
}

/** The map files as both maps draw them. Brazil is drawn finer than the rest. */
export function prepararDados({ mundo, brasil }: DadosDoMapa) {
  const linhas = (linhas: number[][], q: number) => linhas.map(linha => decodificar(linha, q))
  const terra = linhas(mundo.terra, mundo.q)
  const camadas: CamadaDeLinhas[] = [
    { linhas: terra, opacidade: 0.34, dePerto: false },
    { linhas: linhas(mundo.fronteiras, mundo.q), opacidade: 0.2, dePerto: false },
  ]
  const doMundo = mascara(terra, { passo: 0.25 })
  let doBrasil: Mascara | null = null
  let ufs: Uf[] = []
  if (brasil) {
    const { q, recorte } = brasil
    camadas.push(
      { linhas: linhas(brasil.costa, q), opacidade: 0.42, dePerto: true },
      { linhas: linhas(brasil.estados, q), opacidade: 0.3, dePerto: true },
    )
    doBrasil = mascara(linhas(brasil.terra, q), { ...recorte, passo: 0.1 })
    ufs = brasil.ufs.map(([uf, lon, lat]) => ({ uf, lat: lat / q, lon: lon / q }))
  }
  return {
    camadas,
    ufs,
    doMundo,
    /** The finest land mask that knows a place. */
    mascaraEm: (lat: number, lon: number) => (doBrasil?.cobre(lat, lon) ? doBrasil : doMundo),
  }
}

export type MapaPronto = ReturnType<typeof prepararDados>
