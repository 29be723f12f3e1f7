import { agrupar, leque, type NaTela } from '../../../negocio/grupo/geo.ts'
import { entre } from '../../../negocio/numeros.ts'

const RAIO_DO_GRUPO = 74
const MAIOR_PILHA = 5
/** From the middle of a mark to the next one's, beside and below it. */
const PASSO = 56
const RAIO_DO_LEQUE = 78
/** From the middle of an open fan to the edge of the free ground, as far as the middle of a mark may go. */
const MEIO_LEQUE = RAIO_DO_LEQUE + 10

interface PontoNaTela extends NaTela {
  id: string
  /** Below every other when nobody knows it. */
  receita: number
}

interface Opcoes {
  /** The companies in view: the selected one first, then by revenue, the highest first. */
  pontos: PontoNaTela[]
  selecionada: string | null
  /** The companies of the cluster that is open as a fan, joined by commas. */
  leque: string
  /** What the panels leave free: there a pile or a fan is seen whole. */
  topo?: number
  baixo?: number
  esquerda?: number
  direita?: number
}

export interface Disposicao {
  /** Where each company's own pin stands. */
  pinos: Map<string, NaTela & { como: 'so' | 'pilha' | 'leque' }>
  /** Too many companies for one point: a pin that says how many. */
  montes: (NaTela & { ids: string[] })[]
  /** Middle of the open fan. */
  roda: NaTela | null
}

type Grupo = NaTela & { ids: string[] }

const mesmos = (ids: string[], juntos: string) => [...ids].sort().join() === juntos.split(',').sort().join()
/** Half the height of a group's marks, from the first one's middle to the last one's. */
const meiaAltura = ({ ids }: Grupo) => (ids.length > MAIOR_PILHA ? 0 : ((ids.length - 1) / 2) * PASSO)

/** A pile around a place near the edge moves as far as it must to be seen whole. */
function paraDentro(grupo: Grupo, topo: number, baixo: number): Grupo {
  const meia = meiaAltura(grupo)
  if (!meia || grupo.y < topo || grupo.y > baixo) return grupo
  return { ...grupo, y: Math.max(topo + meia, Math.min(baixo - meia, grupo.y)) }
}

/** Piles are taller than the distance at which places join: one that would cover another's marks steps aside. */
function afastar(grupos: Grupo[]) {
  const postos: Grupo[] = []
  for (const grupo of grupos) {
    let { x } = grupo
    const encostado = () =>
      postos.find(
        // less a rounding error: what has stepped aside stands free
        outro =>
          Math.abs(outro.x - x) < PASSO - 1 &&
          Math.abs(outro.y - grupo.y) < meiaAltura(outro) + meiaAltura(grupo) + PASSO,
      )
    const primeiro = encostado()
    // always to the same side, or two neighbours would send it back and forth
    const lado = primeiro && x < primeiro.x ? -PASSO : PASSO
    for (let outro = primeiro; outro; outro = encostado()) x = outro.x + lado
    postos.push({ ...grupo, x })
  }
  return postos
}

/** Where the pins stand, so that none hides another. */
export function dispor({ pontos, selecionada, leque: aberto, ...livre }: Opcoes): Disposicao {
  const { topo = -1e6, baixo = 1e6, esquerda = -1e6, direita = 1e6 } = livre
  const receitas = new Map(pontos.map(({ id, receita }) => [id, receita]))
  let grupos = agrupar(pontos, RAIO_DO_GRUPO)
  const dela = grupos.find(({ ids }) => ids.includes(selecionada ?? ''))
  if (dela && dela.ids.length > MAIOR_PILHA) {
    const [sozinha, resto] = [pontos.filter(p => p.id === selecionada), pontos.filter(p => p.id !== selecionada)]
    grupos = [...agrupar(sozinha), ...agrupar(resto, RAIO_DO_GRUPO)]
  }

  const feito: Disposicao = { pinos: new Map(), montes: [], roda: null }
  const aberta = grupos.find(({ ids }) => ids.length > MAIOR_PILHA && mesmos(ids, aberto))
  if (aberta) {
    const { ids } = aberta
    const x = entre(aberta.x, esquerda + MEIO_LEQUE, direita - MEIO_LEQUE)
    const y = entre(aberta.y, topo + MEIO_LEQUE, baixo - MEIO_LEQUE)
    feito.roda = { x, y }
    leque(ids.length, RAIO_DO_LEQUE).forEach((desvio, i) => {
      feito.pinos.set(ids[i]!, { x: x + desvio.x, y: y + desvio.y, como: 'leque' })
    })
  }
  const fechados = grupos.filter(grupo => grupo !== aberta).map(grupo => paraDentro(grupo, topo, baixo))
  for (const { x, y, ids } of afastar(fechados)) {
    if (ids.length > MAIOR_PILHA) {
      feito.montes.push({ x, y, ids })
      continue
    }
    const pilha = [...ids].sort((a, b) => receitas.get(b)! - receitas.get(a)! || (a < b ? -1 : 1))
    pilha.forEach((id, i) => {
      const desvio = (i - (pilha.length - 1) / 2) * PASSO
      feito.pinos.set(id, { x, y: y + desvio, como: pilha.length > 1 ? 'pilha' : 'so' })
    })
  }
  return feito
}
