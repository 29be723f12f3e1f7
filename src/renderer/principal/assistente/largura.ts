import { guardar, lerGuardado } from '../../comum/guardado.ts'
import { porId } from '../../comum/html.ts'

const CHAVE = 'claude:w'
const MENOR = 340
/** What the panel leaves to the stage beside the sidebar: a note can still be read there. */
const PALCO = 372
const BARRA = { recolhida: 64, fixada: 280 }
const PASSO_DA_TECLA = 16

const daJanela = (janela: number) => Math.round(Math.min(460, Math.max(380, 0.28 * janela)))

/** The kept width, or one that suits the window. */
export function larguraInicial(guardada: string | null, janela: number) {
  const largura = Number(guardada)
  return largura >= MENOR ? largura : daJanela(janela)
}

/** At most half the window and what the sidebar leaves, unless that is too narrow to read in. */
export const limitarLargura = (pedida: number, janela: number, barra = BARRA.recolhida) =>
  Math.max(MENOR, Math.min(Math.round(0.5 * janela), janela - barra - PALCO, pedida))

/** Width of the panel, changed by its left edge: with the pointer or, once it has the focus, with the arrow keys. */
export function ligarLargura() {
  const borda = porId('claude-resize')
  const { style } = document.documentElement
  const atual = () => Number.parseInt(style.getPropertyValue('--chat-w'), 10)
  const guardarPedida = () => guardar(CHAVE, String(pedida))
  let pedida = larguraInicial(lerGuardado(CHAVE), innerWidth)

  /** What the person asked for comes back as soon as there is room. */
  function desenhar() {
    const barra = document.body.classList.contains('sb-pinned') ? BARRA.fixada : BARRA.recolhida
    style.setProperty('--chat-w', `${limitarLargura(pedida, innerWidth, barra)}px`)
    borda.ariaValueNow = String(atual())
  }
  function definir(largura: number) {
    pedida = largura
    desenhar()
    pedida = atual()
  }

  borda.addEventListener('pointerdown', ({ clientX, pointerId }) => {
    const largura = atual()
    const mover = (ponteiro: PointerEvent) => definir(largura + clientX - ponteiro.clientX)
    borda.setPointerCapture(pointerId)
    borda.addEventListener('pointermove', mover)
    document.body.classList.add('claude-resizing')
    borda.addEventListener(
      'lostpointercapture',
      () => {
        borda.removeEventListener('pointermove', mover)
        document.body.classList.remove('claude-resizing')
        guardarPedida()
      },
      { once: true },
    )
  })
  borda.addEventListener('keydown', ({ key }) => {
    if (key !== 'ArrowLeft' && key !== 'ArrowRight') return
    definir(atual() + (key === 'ArrowLeft' ? PASSO_DA_TECLA : -PASSO_DA_TECLA))
    guardarPedida()
  })
  // before the brain measures what is left to it
  window.addEventListener('resize', desenhar, { capture: true })
  window.addEventListener('stage-change', desenhar)
  desenhar()
}
