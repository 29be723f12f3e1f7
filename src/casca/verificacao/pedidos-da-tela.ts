import { LIMITES } from './tabela.ts'

interface PedidoDaTela {
  caminho: string
  /** Milliseconds since the process began. */
  aos: number
  /** Null while it has no answer. */
  ms: number | null
  status: number | null
}

/** Times the pages' requests, for the run that finds a screen that never gets ready. */
export function medirPedidos(atender: (pedido: Request) => Promise<Response>) {
  const pedidos: PedidoDaTela[] = []
  return {
    async atender(pedido: Request) {
      const inicio = performance.now()
      const medido: PedidoDaTela = {
        caminho: new URL(pedido.url).pathname,
        aos: Math.round(inicio),
        ms: null,
        status: null,
      }
      pedidos.push(medido)
      const resposta = await atender(pedido)
      medido.ms = Math.round(performance.now() - inicio)
      medido.status = resposta.status
      return resposta
    },
    /** Those that may be to blame. */
    suspeitos: () =>
      pedidos.filter(
        ({ caminho, ms }) =>
          ms === null || ms > LIMITES.pedidoLento || caminho === '/api/graph' || caminho.startsWith('/dist/'),
      ),
  }
}
