import { agrupar, leque, type NaTela } from '../../../negocio/grupo/geo.ts'

const RAIO_DO_GRUPO = 74
const MAIOR_PILHA = 5
const PASSO_DA_PILHA = 56
const RAIO_DO_LEQUE = 78

export interface PontoNaTela extends NaTela {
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
}

export interface Disposicao {
  /** Where each company's own pin stands. */
  pinos: Map<string, NaTela & { como: 'so' | 'pilha' | 'leque' }>
  /** Too many companies for one point: a pin that says how many. */
  montes: (NaTela & { ids: string[] })[]
  /** Middle of the open fan. */
  roda: NaTela | null
}

const mesmos = (ids: string[], juntos: string) => [...ids].sort().join() === juntos.split(',').sort().join()

/** Where the pins stand, so that none hides another. */
export function dispor({ pontos, selecionada, leque: aberto }: Opcoes): Disposicao {
  const receitas = new Map(pontos.map(({ id, receita }) => [id, receita]))
  let grupos = agrupar(pontos, RAIO_DO_GRUPO)
  const dela = grupos.find(({ ids }) => ids.includes(selecionada ?? ''))
  if (dela && dela.ids.length > MAIOR_PILHA) {
    const [sozinha, resto] = [pontos.filter(p => p.id === selecionada), pontos.filter(p => p.id !== selecionada)]
    grupos = [...agrupar(resto, RAIO_DO_GRUPO), ...agrupar(sozinha)]
  }

  const feito: Disposicao = { pinos: new Map(), montes: [], roda: null }
  for (const { x, y, ids } of grupos) {
    if (ids.length > MAIOR_PILHA) {
      if (!mesmos(ids, aberto)) {
        feito.montes.push({ x, y, ids })
        continue
      }
      feito.roda = { x, y }
      leque(ids.length, RAIO_DO_LEQUE).forEach((desvio, i) => {
        feito.pinos.set(ids[i]!, { x: x + desvio.x, y: y + desvio.y, como: 'leque' })
      })
      continue
    }
    const pilha = [...ids].sort((a, b) => receitas.get(b)! - receitas.get(a)! || (a < b ? -1 : 1))
    pilha.forEach((id, i) => {
      const desvio = (i - (pilha.length - 1) / 2) * PASSO_DA_PILHA
      feito.pinos.set(id, { x, y: y + desvio, como: pilha.length > 1 ? 'pilha' : 'so' })
    })
  }
  return feito
}
