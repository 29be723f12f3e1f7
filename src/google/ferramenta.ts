import { ehObjeto, type Objeto } from '../negocio/texto.ts'
import type { Conta } from './conta.ts'
import { acharExecutavel, type Executavel, iniciar, lerSaida, type Resultado } from './gws.ts'
import { criarVagas } from './vagas.ts'

const SIMULTANEOS = 3
const PRAZO_CONSULTA = 20_000

export interface OpcoesDaFerramenta {
  /** The app's own folder. */
  raizApp: string
  /** Only in an installed app. */
  pastaRecursos?: string | null
  /** Runs this and searches for nothing. */
  executavel?: Executavel
}

interface OpcoesDaCorrida {
  /** Where the command's files are; without it the tool runs in an empty folder. */
  pasta?: string | null
  prazoMs?: number
  /** The end of the app ends the run, too. */
  acabaComOApp?: boolean
  /** Has the last word before the tool starts; what it throws keeps the tool from starting. */
  antes?(): Promise<void>
}

const NAO_COMECOU: Resultado = { codigo: null, stdout: '', stderr: '', cortado: false, expirou: false, falha: 'ENOENT' }

export type Ferramenta = ReturnType<typeof criarFerramenta>

/** The tool under the connected account. After `fim` it starts no more. */
export function criarFerramenta(
  { raizApp, pastaRecursos, executavel }: OpcoesDaFerramenta,
  conta: Conta,
  fim: AbortSignal,
) {
  const comVaga = criarVagas(SIMULTANEOS, fim)
  const finais = new Set<() => void>()
  fim.addEventListener('abort', () => {
    for (const acabar of finais) acabar()
  })

  /** Searched at every use: an antivirus program may take it away, and an update bring it back. */
  function programa(): Executavel | null {
    if (executavel) return executavel
    const exe = acharExecutavel({ raizApp, pastaRecursos })
    return exe === null ? null : { exe }
  }

  async function correr(args: string[], { pasta, prazoMs, acabaComOApp = true, antes }: OpcoesDaCorrida = {}) {
    const achado = programa()
    if (!achado) return NAO_COMECOU
    const correrEm = async (cwd: string) => {
      await antes?.()
      fim.throwIfAborted()
      const { fim: resultado, matar } = iniciar({ ...achado, args, cwd, env: conta.ambiente(), prazoMs })
      if (acabaComOApp) finais.add(matar)
      try {
        return await resultado
      } finally {
        finais.delete(matar)
      }
    }
    return pasta ? correrEm(pasta) : conta.naPastaDeExecucao(correrEm)
  }

  return {
    programa,
    /** Waits for one of the three places in which commands run. */
    comVaga,
    correr,
    /** A read of the app's own; null when there is no answer. */
    async consultar(args: string[]): Promise<Objeto | null> {
      const consulta = comVaga(() => correr(args, { prazoMs: PRAZO_CONSULTA }))
      const { codigo, stdout } = await consulta.catch(() => NAO_COMECOU)
      const valor = codigo === 0 ? lerSaida(stdout) : null
      return ehObjeto(valor) ? valor : null
    },
  }
}
