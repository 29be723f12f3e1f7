/** What a hand needs to hold back a press that is on its way. */
const REACAO_MS = 500

const lugarDe = ({ clientX, clientY }: PointerEvent) => `${clientX} ${clientY}`

/**
 * For a list that moves by itself and whose buttons can't be taken back: a click that meets what has only just come beneath
 * the resting pointer was meant for what lay there before, and does nothing.
 */
export function exigirMira(lista: HTMLElement) {
  let lugar = ''
  let veioSo = Number.NEGATIVE_INFINITY
  const seguir = (ponteiro: PointerEvent) => {
    lugar = lugarDe(ponteiro)
  }
  window.addEventListener('pointermove', seguir, { capture: true, passive: true })
  // without a move it was the page that moved
  lista.addEventListener('pointerover', ponteiro => {
    veioSo = lugarDe(ponteiro) === lugar ? ponteiro.timeStamp : Number.NEGATIVE_INFINITY
  })
  const conferir = (clique: MouseEvent) => {
    // keys click too, and aim by the focus
    if (clique.detail && clique.timeStamp - veioSo < REACAO_MS) clique.stopPropagation()
  }
  lista.addEventListener('click', conferir, { capture: true })
}
