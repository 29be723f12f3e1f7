const MOTIVO = 'central'
const ENTRE_TENTATIVAS_MS = 3000
const TENTATIVAS = 10

/** The brain rests while the Central covers it, once it has drawn itself at its last size. */
export function criarPausaDoCerebro() {
  let espera: ReturnType<typeof setTimeout> | undefined

  function pausar(restam: number) {
    const { __brain: cerebro } = window
    if (cerebro?.pausar) cerebro.pausar(true, MOTIVO)
    // it may still be loading
    else if (restam > 1) espera = setTimeout(pausar, ENTRE_TENTATIVAS_MS, restam - 1)
  }
  function soltar() {
    clearTimeout(espera)
    window.__brain?.pausar?.(false, MOTIVO)
  }
  return {
    soltar,
    pausarDepois(ms: number) {
      soltar()
      espera = setTimeout(pausar, ms, TENTATIVAS)
    },
  }
}
