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
}

const NAO_COMECOU: Resultado = { codigo: null, stdout: '', stderr: '', cortado: false, expirou: false, falha: 'ENOENT' }

export type Ferramenta = ReturnType<typeof criarFerramenta>

/** The tool under the connected account. */
export function criarFerramenta({ raizApp, pastaRecursos, executavel }: OpcoesDaFerramenta, conta: Conta) {
  const comVaga = criarVagas(SIMULTANEOS)
  const finais = new Set<() => void>()

  /** Searched at every use: an antivirus program may take it away, and an update bring it back. */
  function programa(): Executavel | null {
    if (executavel) return executavel
    const exe = acharExecutavel({ raizApp, pastaRecursos })
    return exe === null ? null : { exe }
  }

  async function correr(args: string[], { pasta, prazoMs, acabaComOApp = true }: OpcoesDaCorrida = {}) {
    const achado = programa()
    if (!achado) return NAO_COMECOU
    const correrEm = async (cwd: string) => {
      const { fim, matar } = iniciar({ ...achado, args, cwd, env: conta.ambiente(), prazoMs })
      if (acabaComOApp) finais.add(matar)
      try {
        return await fim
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
    parar() {
      for (const acabar of finais) acabar()
    },
  }
}
