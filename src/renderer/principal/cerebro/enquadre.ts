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
/** The dashboard's two columns, one on either side. */
const COLUNAS = 540
/** Heights that the search, and the dock with the status bar, take. */
const FAIXAS = { topo: 72, base: 100 }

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

export function larguraLivre(palco = palcoAtual()) {
  const { largura } = palco
  if (emCinema(palco)) return largura
  const { esquerda, direita } = lados(palco)
  return Math.max(LARGURA_MINIMA, largura - esquerda - direita - (comColunas(palco) ? COLUNAS : 0))
}

/** An open note or the inventory takes the dashboard's place. */
const comPainel = (palco: Palco) => !palco.classes.contains('folha-aberta') && !emCinema(palco)

function faixas(palco: Palco) {
  if (emCinema(palco)) return { topo: 0, base: 0 }
  const fimDoPainel = comPainel(palco) ? Number.parseFloat(palco.painel ?? '') || 0 : 0
  return { ...FAIXAS, topo: Math.max(FAIXAS.topo, fimDoPainel) }
}

/** What lies over the stage on each side. */
export function bordasDoPalco(palco = palcoAtual()) {
  // below this width the side pieces come and go over the whole stage
  if (palco.largura <= 900) return { esquerda: 0, direita: 0, ...faixas(palco) }
  const { esquerda, direita } = lados(palco)
  // the sheet with an open note takes what its style takes; one that covers the whole stage takes nothing
  const livre = palco.largura - esquerda - direita
  const folha = livre < 700 ? 0 : Math.min(560, livre - 340)
  return { esquerda, direita: direita + (palco.classes.contains('folha-aberta') ? folha : 0), ...faixas(palco) }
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
  return {
    x: (esquerda + palco.largura - direita) / 2,
    y: (topo + palco.altura - base) / 2,
    largura: Math.max(
      LARGURA_MINIMA,
      palco.largura - esquerda - direita - (comColunas(palco) && comPainel(palco) ? COLUNAS : 0),
    ),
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
