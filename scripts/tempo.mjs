// What the measurements share.
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { setTimeout as esperar } from 'node:timers/promises'

export const mediana = valores => valores.toSorted((a, b) => a - b)[valores.length >> 1]

/** In ms. */
export async function duracaoDe(fazer) {
  const inicio = performance.now()
  await fazer()
  return performance.now() - inicio
}

/** How long the work takes, and the longest that other work of the thread waited for it meanwhile, in ms. */
export async function cronometrar(fazer) {
  const atraso = monitorEventLoopDelay({ resolution: 1 })
  atraso.enable()
  await esperar(5)
  const duracao = await duracaoDe(fazer)
  await esperar(5)
  atraso.disable()
  return { duracao, espera: atraso.max / 1e6 }
}
