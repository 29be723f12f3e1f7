import type { Ponto3D } from './tipos.ts'

/** What the window leaves to the brain. */
interface Palco {
  largura: number
  altura: number
  /** Classes of the page body. */
  classes: Pick<DOMTokenList, 'contains'>
  /** Width of the assistant panel as the page says it, such as "420px". */
  chat: string
  /** How far down the dashboard reaches over the middle of the stage, in the same form; empty without one. */
  painel?: string
}

const palcoAtual = (): Palco => ({
  largura: innerWidth,
  altura: innerHeight,
  classes: document.body.classList,
  chat: document.documentElement.style.getPropertyValue('--chat-w'),
  painel: document.documentElement.style.getPropertyValue('--painel-fim'),
})

const LARGURA_MINIMA = 320
const ALTURA_MINIMA = 160
const ESTREITA = 700
/** One of the dashboard's two columns, on either side. */
const COLUNA = 270
/** What stands in the left one's place: its width from the sidebar on, and what the brain keeps beside it on a small stage. */
const QUADRO = { largura: 336, aoLado: 480 }
/** Up to this height the figures give way to both, as the styles have it. */
const JANELA_BAIXA = 800
/** Heights that the search, and the dock with the status bar, take. */
const FAIXAS = { topo: 72, base: 100 }
/** On a stage narrower than this the dock folds into two rows, which reach farther up. */
const DOBRA = { livre: 546, altura: 46 }

/** The brain alone, but for a note that is opened there. */
const emCinema = ({ classes }: Palco) => classes.contains('cinematic')

function lados(palco: Palco) {
  if (emCinema(palco)) return { esquerda: 0, direita: 0 }
  const { classes, chat } = palco
  const larguraDoChat = Number.parseFloat(chat)
  return {
    esquerda: classes.contains('sb-pinned') ? 280 : 64,
    direita: classes.contains('claude-open') ? (Number.isNaN(larguraDoChat) ? 420 : larguraDoChat) + 12 : 0,
  }
}

const comColunas = ({ classes }: Palco) => classes.contains('painel-on') && classes.contains('painel-cols')
/** The guide, or what the demo tells. */
const comQuadro = (palco: Palco) =>
  !emCinema(palco) && ['guia-on', 'demo-playing'].some(classe => palco.classes.contains(classe))

export function larguraLivre(palco = palcoAtual()) {
  const { largura } = palco
  if (emCinema(palco)) return largura
  const { esquerda, direita } = lados(palco)
  return Math.max(LARGURA_MINIMA, largura - esquerda - direita - (comColunas(palco) ? 2 * COLUNA : 0))
}

/** An open note or the inventory takes the dashboard's place; so do the guide and the demo where there is little to take. */
function comPainel(palco: Palco) {
  const { classes, altura } = palco
  if (classes.contains('folha-aberta') || emCinema(palco)) return false
  return !comQuadro(palco) || (altura > JANELA_BAIXA && !classes.contains('painel-vazio'))
}

/** `livre`: the width that the dock has, where it may fold. */
function faixas(palco: Palco, livre = Number.POSITIVE_INFINITY) {
  if (emCinema(palco)) return { topo: 0, base: 0 }
  const fimDoPainel = comPainel(palco) ? Number.parseFloat(palco.painel ?? '') || 0 : 0
  return {
    topo: Math.max(FAIXAS.topo, fimDoPainel),
    base: FAIXAS.base + (livre < DOBRA.livre ? DOBRA.altura : 0),
  }
}

/** What lies over the stage on each side. */
export function bordasDoPalco(palco = palcoAtual()) {
  // below this width the side pieces come and go over the whole stage
  if (palco.largura <= 900) return { esquerda: 0, direita: 0, ...faixas(palco) }
  const { esquerda, direita } = lados(palco)
  // the sheet with an open note takes what its style takes; one that covers the whole stage takes nothing
  const livre = palco.largura - esquerda - direita
  const folha = livre < 700 || !palco.classes.contains('folha-aberta') ? 0 : Math.min(560, livre - 340)
  const quadro = comQuadro(palco) ? Math.max(0, Math.min(QUADRO.largura, livre - folha - QUADRO.aoLado)) : 0
  return { esquerda: esquerda + quadro, direita: direita + folha, ...faixas(palco, livre - folha) }
}

/** Distance from which the whole brain fits the free stage. */
export function distanciaDeEnquadre(palco = palcoAtual()) {
  const { largura, altura } = palco
  if (largura < ESTREITA) return Math.max(1150, (altura / largura) * 700)
  const livre = larguraLivre(palco)
  return livre >= 1060 ? 980 : 980 * Math.min(1.5, (1060 / livre) ** 0.85)
}

/** The free part of the stage: its middle and its size, in pixels of the window. */
export function areaDoPalco(palco = palcoAtual()) {
  const { esquerda, direita, topo, base } = bordasDoPalco(palco)
  const coluna = comColunas(palco) && comPainel(palco) ? COLUNA : 0
  const inicio = esquerda + (comQuadro(palco) ? 0 : coluna)
  const fim = palco.largura - direita - coluna
  return {
    x: (inicio + fim) / 2,
    y: (topo + palco.altura - base) / 2,
    largura: Math.max(LARGURA_MINIMA, fim - inicio),
    altura: Math.max(ALTURA_MINIMA, palco.altura - topo - base),
  }
}

/** Size of the brain in the scene's units, with the air that it needs around it. */
const CEREBRO = { largura: 760, altura: 560 }

/** Pixels that a unit of the scene takes at the brain's middle, for it to fill the free stage. */
export function escalaDoCerebro(palco = palcoAtual()) {
  const { largura, altura } = areaDoPalco(palco)
  return Math.min(largura / CEREBRO.largura, altura / CEREBRO.altura)
}

/** The default view: from the left, above and in front. */
export const posicaoDaCamera = (distancia: number): Ponto3D => ({
  x: -0.7 * distancia,
  y: 0.3 * distancia,
  z: 0.65 * distancia,
})
