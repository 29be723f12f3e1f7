import { codigoDe, type Sistema } from '../sistema.ts'

const TENTATIVAS = 6
const VEZES = 10
const ENTRE_VEZES_MS = 700
const SEGURADO = ['EPERM', 'EBUSY', 'EACCES']

/** Whether another program holds the file: antivirus and indexers do so for an instant, others while it is open in them. */
export const ehSegurado = (erro: unknown) => SEGURADO.includes(codigoDe(erro) ?? '')

const relogio = new Int32Array(new SharedArrayBuffer(4))

/** How long to wait for the next attempt; a failure that waiting cannot mend is thrown. */
function esperaDaVez(erro: unknown, tentativa: number) {
  if (tentativa === TENTATIVAS || !ehSegurado(erro)) throw erro
  return 60 * tentativa
}

/** Tries again while another program holds the file. */
export async function comPaciencia<T>(fazer: () => Promise<T>, { esperar }: Pick<Sistema, 'esperar'>): Promise<T> {
  for (let tentativa = 1; ; tentativa++) {
    try {
      return await fazer()
    } catch (erro) {
      await esperar(esperaDaVez(erro, tentativa))
    }
  }
}

/** The same for the few callers that must be done before they return. */
export function comPacienciaJa<T>(fazer: () => T): T {
  for (let tentativa = 1; ; tentativa++) {
    try {
      return fazer()
    } catch (erro) {
      Atomics.wait(relogio, 0, 0, esperaDaVez(erro, tentativa))
    }
  }
}

/**
 * Some ten seconds of patience, for a record without which the app would go on as another one. `ler` answers null while
 * the record is held, and so does this in the end.
 */
export async function comMuitaPaciencia<T>(ler: () => Promise<T | null>, { esperar }: Pick<Sistema, 'esperar'>) {
  for (let vez = 1; ; vez++) {
    const lido = await ler()
    if (lido !== null || vez === VEZES) return lido
    await esperar(ENTRE_VEZES_MS)
  }
}
