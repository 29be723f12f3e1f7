import { ALTURA, FORMA_DO_CEREBRO, lerp } from './forma.ts'
import type { Ponto3D } from './tipos.ts'

// The folded surface under the clouds of points: what makes them read as a brain at a glance.

const { ax, ay, az, gap, medial } = FORMA_DO_CEREBRO
const { sin, cos } = Math

/** A point of the surface, and how deep in a groove it lies (0 on a ridge, 1 at the bottom). */
interface Relevo extends Ponto3D {
  vale: number
}
/** Direction from the part's middle → its point there, on the brain's right half. */
type Forma = (direcao: Ponto3D) => Relevo

function suave(de: number, ate: number, v: number) {
  const t = Math.min(1, Math.max(0, (v - de) / (ate - de)))
  return t * t * (3 - 2 * t)
}

/** Winding grooves: they lie where three crossing waves cancel each other out. */
function sulco(x: number, y: number, z: number, largura: number) {
  const ondas =
    sin(1.7 * x + 1.3 * sin(2.3 * y)) + sin(1.9 * y + 1.4 * sin(1.6 * z)) + sin(2.1 * z + 1.2 * sin(1.8 * x))
  return Math.exp(-((ondas / largura) ** 2))
}

/** As `pontoNoCortex`, with soft passages where a cloud of points can do with steps. */
const hemisferio: Forma = ({ x, y, z }) => {
  const largos = sulco(6.3 * x, 6.3 * y, 6.3 * z, 0.42)
  const finos = sulco(11 * x + 3.1, 11 * y + 1.7, 11 * z + 7.3, 0.5)
  const vale = Math.min(1, largos + 0.45 * finos)
  const temporal = suave(0, 0.2, z) * suave(0.75, 0.5, z) * suave(0.1, 0.45, x)
  const polo = suave(0.45, 0.8, z)
  const largura = (x < 0 ? medial : 1) * (1 - 0.08 * polo + 0.04 * suave(0.3, 0.6, -z))
  const altura = (y < 0 ? lerp(0.8, 0.98, temporal) : 1) * (1 - 0.05 * polo)
  const escala = 1 - 0.05 * vale
  return {
    x: gap + medial * ax + x * largura * ax * escala,
    y: y * altura * ay * escala + ALTURA,
    z: z * az * escala,
    vale,
  }
}

const cerebelo: Forma = ({ x, y, z }) => {
  const vale = sin(15 * y + 2 * z) ** 6
  const escala = 1 - 0.05 * vale
  return {
    x: 60 + x * (x < 0 ? 52 : 80) * escala,
    y: -132 + y * 46 * escala,
    z: -182 + z * 66 * escala,
    vale: 0.7 * vale,
  }
}

/** Half a tube with a round top: its flat side lies where the mirrored half begins. */
const tronco: Forma = ({ x, y, z }) => {
  const t = (1 - y) / 2
  const raio = (lerp(36, 22, t) * Math.sqrt(Math.min(1, 6 * t))) / Math.max(0.25, Math.hypot(x, z))
  return { x: Math.max(0, x * raio), y: lerp(-90, -310, t), z: lerp(-62, -110, t) + z * raio * 0.8, vale: 0 }
}

const PARTES: { forma: Forma; linhas: number; colunas: number }[] = [
  { forma: hemisferio, linhas: 88, colunas: 120 },
  { forma: cerebelo, linhas: 40, colunas: 40 },
  { forma: tronco, linhas: 12, colunas: 24 },
]

/** Points of the right half; the left one is its mirror image. */
export function metadeDoCerebro() {
  const posicoes: number[] = []
  const vales: number[] = []
  for (const { forma, linhas, colunas } of PARTES)
    for (let linha = 0; linha <= linhas; linha++)
      for (let coluna = 0; coluna < colunas; coluna++) {
        const a = (linha / linhas) * Math.PI
        const b = (coluna / colunas) * 2 * Math.PI
        const { x, y, z, vale } = forma({ x: sin(a) * cos(b), y: cos(a), z: sin(a) * sin(b) })
        posicoes.push(x, y, z)
        vales.push(vale)
      }
  return { posicoes: new Float32Array(posicoes), vales: new Float32Array(vales) }
}

/** The triangles between those points, or between every so many of them. */
export function triangulos(passo = 1) {
  const indices: number[] = []
  let inicio = 0
  for (const { linhas, colunas } of PARTES) {
    const abaixo = passo * colunas
    for (let linha = 0; linha < linhas; linha += passo)
      for (let coluna = 0; coluna < colunas; coluna += passo) {
        const i = inicio + linha * colunas
        const [e, d] = [i + coluna, i + ((coluna + passo) % colunas)]
        indices.push(e, d, e + abaixo, d, d + abaixo, e + abaixo)
      }
    inicio += (linhas + 1) * colunas
  }
  return indices
}
