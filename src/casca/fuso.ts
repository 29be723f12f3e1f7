const ENTRE_OLHADAS_MS = 60_000

/**
 * The computer may wake in another time zone. Windows notice by themselves; this process looks anew only when the variable
 * that stands for the zone changes.
 */
export function acompanharFuso() {
  // whoever started the app chose one
  if (process.env.TZ) return
  setInterval(() => {
    delete process.env.TZ
  }, ENTRE_OLHADAS_MS).unref()
}
