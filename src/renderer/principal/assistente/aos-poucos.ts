const ENTRE_VEZES_MS = 16
const POR_VEZ_MS = 4

/** Handles what comes in its order: the first at once, a burst a little at a time, so that the page stays free for the person. */
export function aosPoucos<T>(tratar: (item: T) => void) {
  const fila: T[] = []
  let espera: ReturnType<typeof setTimeout> | undefined

  function seguir() {
    espera = undefined
    if (!fila.length) return
    espera = setTimeout(seguir, ENTRE_VEZES_MS)
    const fim = performance.now() + POR_VEZ_MS
    while (fila.length && performance.now() < fim) tratar(fila.shift()!)
  }
  return (item: T) => {
    fila.push(item)
    if (espera === undefined) seguir()
  }
}
