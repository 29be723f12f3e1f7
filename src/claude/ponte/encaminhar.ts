import { type IncomingMessage, request } from 'node:http'
import { text } from 'node:stream/consumers'
import { setTimeout as esperar } from 'node:timers/promises'
import { codigoDe } from '../../negocio/sistema.ts'
import { ehObjeto, type Objeto, objeto } from '../../negocio/texto.ts'
import { CABECALHO_DA_CONEXAO, enderecoDoServidor } from '../protocolo.ts'
import type { ConexaoAchada } from './achar-conexao.ts'

/** Claude Desktop gives up on a request after 240 seconds. */
const PRAZO_MS = 230_000
/** An app that answered so lately may only be starting again, as it does when the person enters another company. */
const HA_POUCO_MS = 5 * 60_000
const REABRE_MS = 10_000
const DE_NOVO_MS = 250

/** The port is another app's now, which has refused the token. */
const PORTA_DE_OUTRO = 'EADDRINUSE'
/** The app is closing, perhaps to enter another company, and took no more requests. */
const FECHANDO = 'ESHUTDOWN'
/** Nobody was there to take the request: it has carried nothing. */
const naoChegou = (erro: unknown) =>
  ['ECONNREFUSED', 'EHOSTUNREACH', PORTA_DE_OUTRO, FECHANDO].includes(codigoDe(erro) ?? '')
/** Claude Desktop no longer waits: the app hears it from the connection that closes. */
const CANCELADA = 'cancelada'
/** The connection broke off: what it carried may have been done. */
const CAIU = ['ECONNRESET', 'EPIPE', 'ERR_STREAM_PREMATURE_CLOSE']

/**
 * What became of a message: the answers that the app gave, or why there are none. `perdido`: the app may have done what
 * was asked. `mudou`: it no longer takes the token.
 */
export type Desfecho = Objeto[] | 'fora' | 'perdido' | 'mudou' | 'falhou'

interface Opcoes {
  /** Asked at every attempt: the app may have been opened, or moved to another port, since the last one. */
  acharConexao(): ConexaoAchada | null
  cabecalhos(): Record<string, string>
  log(linha: string): void
}

function lerJson(texto: string) {
  try {
    const valor: unknown = JSON.parse(texto)
    return ehObjeto(valor) ? [valor] : []
  } catch {
    return []
  }
}

/** The messages of an event stream: those of one event are its "data:" lines. */
const lerEventos = (texto: string) =>
  texto.split(/\r?\n\r?\n/).flatMap(evento => {
    const linhas = evento.split(/\r?\n/).filter(linha => linha.startsWith('data:'))
    return lerJson(linhas.map(linha => linha.slice('data:'.length).trim()).join('\n'))
  })

/** Claude Desktop waits for the id that it sent; the server refuses a request without having read it. */
function comId(mensagens: Objeto[], { id }: Objeto, status: number) {
  if (id === undefined || mensagens.some(mensagem => mensagem.id === id)) return mensagens
  const [motivo] = mensagens.flatMap(({ error }) => objeto(error).message || [])
  const message = String(motivo ?? `Resposta inválida do app (${status}).`)
  return [{ jsonrpc: '2.0', id, error: { code: -32603, message } }]
}

/** Takes messages to the app's own server, each over a connection of its own: one that was kept may be long dead. */
export function criarEncaminhamento({ acharConexao, cabecalhos, log }: Opcoes) {
  async function postar(mensagem: Objeto, { porta, token, marca, encerrada }: ConexaoAchada, signal: AbortSignal) {
    if (encerrada) throw Object.assign(new Error('the app has ended'), { code: 'ECONNREFUSED' })
    const headers = {
      'content-type': 'application/json',
      accept: 'application/json, text/event-stream',
      authorization: `Bearer ${token}`,
      ...cabecalhos(),
    }
    const resposta = await new Promise<IncomingMessage>((chegou, falhou) => {
      request(enderecoDoServidor(porta), { method: 'POST', headers, agent: false, signal }, chegou)
        .on('error', falhou)
        .end(JSON.stringify(mensagem))
    })
    const corpo = await text(resposta)
    const dona = resposta.headers[CABECALHO_DA_CONEXAO]
    if (resposta.statusCode === 401 && dona && dona !== marca)
      throw Object.assign(new Error('another app listens there'), { code: PORTA_DE_OUTRO })
    if (resposta.statusCode === 503) throw Object.assign(new Error('the app is closing'), { code: FECHANDO })
    return { status: resposta.statusCode!, tipo: resposta.headers['content-type'] ?? '', corpo }
  }

  /** When the app last answered. */
  let respondeu = -HA_POUCO_MS

  /** An app that has just answered gets the time to start again. Null when nobody can tell where it listens. */
  async function postarAoAbrir(mensagem: Objeto, signal: AbortSignal) {
    const agora = performance.now()
    let ate = agora - respondeu < HA_POUCO_MS ? agora + REABRE_MS : agora
    for (;;) {
      const conexao = acharConexao()
      if (!conexao) return null
      try {
        const resposta = await postar(mensagem, conexao, signal)
        respondeu = performance.now()
        return resposta
      } catch (erro) {
        // that was an answer, too
        if (codigoDe(erro) === FECHANDO) ate = agora + REABRE_MS
        if (!naoChegou(erro) || performance.now() >= ate) throw erro
        await esperar(DE_NOVO_MS)
      }
    }
  }

  async function levar(mensagem: Objeto, sinal: AbortSignal): Promise<Desfecho> {
    for (let primeira = true; ; primeira = false) {
      try {
        const resposta = await postarAoAbrir(mensagem, sinal)
        if (!resposta) return 'fora'
        const { status, tipo, corpo } = resposta
        if (status === 202) return []
        if (status !== 401)
          return comId(tipo.includes('text/event-stream') ? lerEventos(corpo) : lerJson(corpo), mensagem, status)
        // a new token stands in the file already; nothing has run
        if (!primeira) return 'mudou'
      } catch (erro) {
        if (sinal.reason === CANCELADA) return []
        const { code = '', name, message } = erro as NodeJS.ErrnoException
        const semConexao = sinal.aborted || naoChegou(erro) || CAIU.includes(code)
        log(`${semConexao ? 'app fora do ar' : 'falha ao falar com o app'}: ${code || name} ${message}`)
        if (!semConexao) return 'falhou'
        // closed, then: the next message needn't wait for it
        if (naoChegou(erro)) respondeu = -HA_POUCO_MS
        // a tool that was called may have acted before the connection broke off
        if (mensagem.method === 'tools/call') return naoChegou(erro) ? 'fora' : 'perdido'
        if (sinal.aborted || !primeira) return 'fora'
      }
    }
  }

  /** By the number that Claude Desktop has given each. */
  const emCurso = new Map<unknown, AbortController>()

  return async (mensagem: Objeto): Promise<Desfecho> => {
    const { id, method, params } = mensagem
    if (method === 'notifications/cancelled') emCurso.get(objeto(params).requestId)?.abort(CANCELADA)
    const controle = new AbortController()
    const alarme = setTimeout(() => controle.abort(), PRAZO_MS)
    if (id !== undefined) emCurso.set(id, controle)
    try {
      return await levar(mensagem, controle.signal)
    } finally {
      clearTimeout(alarme)
      emCurso.delete(id)
    }
  }
}
