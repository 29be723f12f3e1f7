/** Time in which the sidebar takes its new width. */
const MUDANCA_DO_PALCO_MS = 400

/** Without a picture for so long, the brain rests. */
const CEREBRO_PARADO_MS = 40

/** One picture; it answers whether the next one will differ by itself. */
type Passo = (agora: number) => boolean

export type Ritmo = ReturnType<typeof criarRitmo>

/**
 * The frames of what lies over the brain. They come with the brain's own pictures, and between them only as long as
 * something moves by itself: while nothing does, the page asks for none.
 */
export function criarRitmo() {
  const passos: Passo[] = []
  let pedido = 0
  let mexeAte = 0
  let desenhadoEm = Number.NEGATIVE_INFINITY

  function quadro(agora: number) {
    let segue = agora < mexeAte
    for (const passo of passos) if (passo(agora)) segue = true
    if (segue) acordar()
  }
  function acordar() {
    cancelAnimationFrame(pedido)
    pedido = requestAnimationFrame(agora => {
      // while the brain draws, its own pictures are enough
      const desenha = agora - desenhadoEm < CEREBRO_PARADO_MS || window.__brain?.desenhando?.()
      if (desenha) acordar()
      else quadro(agora)
    })
  }
  function acordarNaMudanca() {
    mexeAte = performance.now() + MUDANCA_DO_PALCO_MS
    acordar()
  }

  const ouvirCerebro = () =>
    window.__brain?.aoDesenhar?.(() => {
      desenhadoEm = performance.now()
      quadro(desenhadoEm)
    })
  ouvirCerebro()
  window.addEventListener('cerebro:pronto', ouvirCerebro)
  window.addEventListener('resize', acordar)
  window.addEventListener('stage-change', acordarNaMudanca)
  new MutationObserver(acordarNaMudanca).observe(document.body, { attributeFilter: ['class'] })

  return { seguir: (passo: Passo) => void passos.push(passo), acordar, acordarNaMudanca }
}
