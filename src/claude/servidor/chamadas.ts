import type { ServerResponse } from 'node:http'
import { ErroFerramenta } from '../../negocio/erro.ts'

/** Claude Code gives up on a call after a minute without a byte, and the person may take longer over a question. */
const SINAL_DE_VIDA_MS = 10_000

const SEM_QUEM_ESPERE = 'Quem pediu isto cancelou o pedido ou saiu antes de ele começar. Nada foi feito.'

/** The calls of tools on their way. `vigente` fires when the person turns the connection off. */
export function criarChamadas(vigente: () => AbortSignal) {
  const emCurso = new Set<{ sessao: string; id: unknown; largar(): void }>()

  return {
    /** Keeps a caller waiting until its answer ends. Answers what fires when nobody wants the call done any more. */
    receber(sessao: string, id: unknown, resposta: ServerResponse) {
      const controle = new AbortController()
      const chamada = { sessao, id, largar: () => controle.abort(new ErroFerramenta(SEM_QUEM_ESPERE)) }
      emCurso.add(chamada)
      resposta.flushHeaders()
      // blanks may stand before JSON; one after the end would fail, and a caller may take its time to read
      const vida = setInterval(() => resposta.writableEnded || resposta.write(' '), SINAL_DE_VIDA_MS)
      resposta.on('close', () => {
        clearInterval(vida)
        emCurso.delete(chamada)
        chamada.largar()
      })
      return AbortSignal.any([vigente(), controle.signal])
    },

    /** Every client numbers its calls from zero: only those of the same session are meant. */
    cancelar(sessao: string, id: unknown) {
      if (sessao) for (const chamada of emCurso) if (chamada.sessao === sessao && chamada.id === id) chamada.largar()
    },
  }
}
