import { setTimeout as esperar } from 'node:timers/promises'
import { type Objeto, objeto } from '../negocio/texto.ts'

const ESPERA_MS = 2000
const ATE_TENTAR_DE_NOVO_MS = 60_000

export interface Especialistas {
  listar(): Promise<unknown[]>
}

interface Opcoes {
  especialistas?: Especialistas
  aoMudar(): void
}

/**
 * What the specialists do. The list lies on a server, and the window asks at every event: only the first one waits, and
 * not for long. What comes later is told by `aoMudar`.
 */
export function criarCatalogo({ especialistas, aoMudar }: Opcoes) {
  let sabido: { lista: Objeto[]; aviso: string } = { lista: [], aviso: '' }
  let pedindo: Promise<void> | null = null
  let demorou = false
  /** On a clock that nobody sets. */
  let falhouEm = Number.NEGATIVE_INFINITY

  async function pedir({ listar }: Especialistas) {
    try {
      sabido = { lista: (await listar()).map(objeto), aviso: '' }
    } catch (erro) {
      const { message, cause } = erro as Error
      sabido = { lista: [], aviso: message }
      // who has just given the account key wants the list now
      if (objeto(cause).status !== 401) falhouEm = performance.now()
    }
    pedindo = null
    if (demorou) aoMudar()
    demorou = false
  }

  return async () => {
    if (!especialistas || performance.now() - falhouEm < ATE_TENTAR_DE_NOVO_MS) return sabido
    pedindo ??= pedir(especialistas)
    if (!demorou) demorou = await Promise.race([pedindo.then(() => false), esperar(ESPERA_MS, true, { ref: false })])
    return sabido
  }
}
