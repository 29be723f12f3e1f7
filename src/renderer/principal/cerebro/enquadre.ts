import type { Ponto3D } from './tipos.ts'

/** What the window leaves to the brain. */
interface Palco {
  largura: number
  altura: number
  /** Classes of the page body. */
  classes: Pick<DOMTokenList, 'contains'>
  /** Width of the assistant panel as the page says it, such as "420px". */
  chat: string
}

const palcoAtual = (): Palco => ({
  largura: innerWidth,
  altura: innerHeight,
  classes: document.body.classList,
  chat: document.documentElement.style.getPropertyValue('--chat-w'),
})

const LARGURA_MINIMA = 320
const ESTREITA = 700

function lados({ classes, chat }: Palco) {
  const larguraDoChat = Number.parseFloat(chat)
  return {
    esquerda: classes.contains('sb-pinned') ? 280 : 64,
    direita: classes.contains('claude-open') ? (Number.isNaN(larguraDoChat) ? 420 : larguraDoChat) + 12 : 0,
  }
}

export function larguraLivre(palco = palcoAtual()) {
  const { largura, classes } = palco
  if (classes.contains('cinematic')) return largura
  const { esquerda, direita } = lados(palco)
  const colunas = classes.contains('painel-on') && classes.contains('painel-cols') ? 540 : 0
  return Math.max(LARGURA_MINIMA, largura - esquerda - direita - colunas)
}

/** What lies over the stage on either side. */
export function bordasDoPalco(palco = palcoAtual()) {
  // below this width the side pieces come and go over the whole stage
  if (palco.largura <= 900 || palco.classes.contains('cinematic')) return { esquerda: 0, direita: 0 }
  const { esquerda, direita } = lados(palco)
  // the sheet with an open note takes what its style takes; one that covers the whole stage takes nothing
  const livre = palco.largura - esquerda - direita
  const folha = livre < 700 ? 0 : Math.min(560, livre - 340)
  return { esquerda, direita: direita + (palco.classes.contains('folha-aberta') ? folha : 0) }
}

/** How far the middle of the free stage lies to the right of the window's. */
export function desvioDoPalco(palco = palcoAtual()) {
  const { esquerda, direita } = bordasDoPalco(palco)
  return (esquerda - direita) / 2
}

/** Distance from which the whole brain fits the free stage. */
export function distanciaDeEnquadre(palco = palcoAtual()) {
  const { largura, altura } = palco
  if (largura < ESTREITA) return Math.max(1150, (altura / largura) * 700)
  const livre = larguraLivre(palco)
  return livre >= 1060 ? 980 : 980 * Math.min(1.5, (1060 / livre) ** 0.85)
}

/** The default view: from the left, above and in front. */
export const posicaoDaCamera = (distancia: number): Ponto3D => ({
  x: -0.7 * distancia,
  y: 0.3 * distancia,
  z: 0.65 * distancia,
})
