import { watch } from 'node:fs'

const SOSSEGO_MS = 2500

/** Tells, once a burst of writes is over, that notes of the folder changed: other programs write them too. */
export function observarNotas(pasta: string, aoMudar: () => void, sossego = SOSSEGO_MS) {
  let espera: NodeJS.Timeout
  try {
    const observador = watch(pasta, { recursive: true, persistent: false }, (_, arquivo) => {
      if (!/\.(md|txt)$/i.test(arquivo ?? '')) return
      clearTimeout(espera)
      espera = setTimeout(aoMudar, sossego).unref()
    })
    // a folder that goes away would otherwise take the process with it
    observador.on('error', () => {})
  } catch {
    // the graph then shows other programs' notes at the next start, or when it is asked to read again
  }
}
