import type { Particao } from '../contrato.ts'
import type { Sessao } from './canal.ts'
import type { Navegador } from './navegador.ts'

type Decidir = Parameters<Particao['webRequest']['onBeforeRequest']>[0]

export type Particoes = ReturnType<typeof criarParticoes>

/** The store of one window. */
export interface Armazem {
  /** The browser's name for it, by which a page opens in it. */
  id: string
  /** Ends the store and the page in it. */
  fechar(): void
}

/** Stores of single windows: each lives in memory from its window's opening to its end, whoever has had its name before. */
export function criarParticoes() {
  const filtros = new Map<string, Decidir>()
  return {
    fromPartition: (nome: string): Particao => ({
      // every permission is denied from the start
      setPermissionRequestHandler() {},
      setPermissionCheckHandler() {},
      webRequest: { onBeforeRequest: decidir => void filtros.set(nome, decidir) },
    }),

    async abrir({ raiz }: Navegador): Promise<Armazem> {
      const { browserContextId } = await raiz.enviar('Target.createBrowserContext', { disposeOnDetach: true })
      await raiz.enviar('Browser.grantPermissions', { permissions: [], browserContextId })
      return {
        id: browserContextId,
        fechar: () => void raiz.enviar('Target.disposeBrowserContext', { browserContextId }).catch(() => {}),
      }
    },

    /** Has every request of a page, its frames included, decided by whoever asked for that. */
    async filtrar(nome: string, sessao: Sessao) {
      const decidir = filtros.get(nome)
      if (!decidir) return
      sessao.em('Fetch.requestPaused', ({ requestId, request: { url } }) => {
        decidir({ url }, ({ cancel }) => {
          const resposta = cancel
            ? // any other reason would put an error in the place of the page
              sessao.enviar('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
            : sessao.enviar('Fetch.continueRequest', { requestId })
          resposta.catch(() => {})
        })
      })
      await sessao.enviar('Fetch.enable', { patterns: [{ urlPattern: '*' }] })
    },
  }
}
