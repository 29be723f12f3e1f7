import { criarRegistroDePausa } from '../pausa.ts'
import type { Passo } from './tipos.ts'

/** Time between looks at a scene that stands still, or only twinkles: frames cost, even those that draw nothing. */
const ENTRE_OLHADAS = 100

/** Draws the scene, in this very task when `jaAgora`, and tells when the next picture may begin. */
type Desenhar = (jaAgora: boolean, aoTerminar: () => void) => void

/** The scene's frames: they come as fast as the screen shows them while anything moves, and rarely while nothing does. */
export function criarQuadros(desenhar: Desenhar) {
  const passos = new Set<Passo>()
  const pausa = criarRegistroDePausa(pausado => {
    if (!pausado) acordar()
  })
  let pedido = 0
  let descanso: ReturnType<typeof setTimeout> | undefined
  let ultimo = performance.now()
  let mudou = true
  let desenhando = false
  let desfeitos = false

  function parar() {
    clearTimeout(descanso)
    cancelAnimationFrame(pedido)
  }
  function acordar() {
    parar()
    if (desfeitos) return
    pedido = requestAnimationFrame(() => quadro())
  }
  function quadro(jaAgora = false) {
    parar()
    descanso = setTimeout(quadro, ENTRE_OLHADAS)
    // what a picture was taken of stays as it is until it shows
    if (!pausa.pausado() && (jaAgora || !desenhando)) avancar(jaAgora)
  }
  function avancar(jaAgora: boolean) {
    const agora = performance.now()
    const dt = Math.min(0.05, (agora - ultimo) / 1000)
    ultimo = agora
    // all of them advance, whether or not another one changed already
    const mudancas = [...passos].map(passo => passo(agora, dt))
    const depressa = mudou || mudancas.includes(true)
    if (!depressa && !mudancas.includes('devagar')) return
    mudou = false
    desenhando = true
    desenhar(jaAgora, () => {
      desenhando = false
      if (depressa) acordar()
    })
  }

  return {
    /** Adds work to every frame, after what was added before; gives a function that takes it out again. */
    aoQuadro(passo: Passo) {
      passos.add(passo)
      return () => void passos.delete(passo)
    },
    acordar,
    /** Something changed: the next frame draws. */
    marcar() {
      mudou = true
    },
    /** Draws in this very task: a canvas that takes a new size is empty until then. */
    jaAgora() {
      mudou = true
      if (!desfeitos) quadro(true)
    },
    desenhando: () => desenhando,
    pausar: pausa.definir,
    desfazer() {
      desfeitos = true
      parar()
    },
  }
}
