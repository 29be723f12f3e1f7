import { setTimeout as dormir } from 'node:timers/promises'

export const PRAZO = 20_000

/** The app is gone: no wait can still succeed. */
export class AppEncerrado extends Error {
  override name = 'AppEncerrado'
  constructor(saida: string) {
    super(`The app has ended. It said:\n${saida}`)
  }
}

/** Tries until something other than false or nothing comes out. */
export async function ateQue<T>(oQue: string, tentar: () => T | Promise<T>) {
  const fim = Date.now() + PRAZO
  let cause: unknown
  while (Date.now() < fim) {
    try {
      const valor = await tentar()
      if (valor) return valor as NonNullable<T>
      cause = undefined
    } catch (erro) {
      if (erro instanceof AppEncerrado) throw erro
      cause = erro // a page that is changing answers with errors
    }
    await dormir(25)
  }
  throw new Error(`Waited in vain for ${oQue}`, { cause })
}
