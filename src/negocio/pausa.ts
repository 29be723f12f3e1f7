import { setImmediate as ceder } from 'node:timers/promises'

const FATIA_MS = 12

/** Long work awaits it after each small piece; once a slice of time is used up, windows and calls are answered first. */
export function criarPausa() {
  let inicio = performance.now()
  return async () => {
    if (performance.now() - inicio < FATIA_MS) return
    await ceder()
    inicio = performance.now()
  }
}
