import type { Shell } from '../contrato.ts'
import type { Dados, Sessao } from './canal.ts'
import { ehDeJanelaNova, ehDoApp, PADRAO_DO_APP, paraFora } from './enderecos.ts'

type Atender = Parameters<Shell['protocol']['handle']>[1]

interface Opcoes {
  /** Whether the page whose main frame this is may go to the address; null for any other frame. */
  podeNavegar(quadro: string, endereco: string): boolean | null
}

/** Answers the requests of the app scheme in this process, so that no port is ever opened. */
export function criarEsquema({ podeNavegar }: Opcoes) {
  let atender: Atender = () => new Response(null, { status: 404 })

  async function responder(raiz: Sessao, { requestId, request, frameId, resourceType }: Dados) {
    if (ehDeJanelaNova(request.url)) return
    const falhar = (errorReason: string) => raiz.enviar('Fetch.failRequest', { requestId, errorReason })
    const doApp = ehDoApp(request.url)
    // frames show the app's own pages only
    if (resourceType === 'Document' && !(podeNavegar(frameId, request.url) ?? doApp)) return falhar('Aborted')
    if (!doApp) return raiz.enviar('Fetch.continueRequest', { requestId })
    // a browser asks every site for it; the app's windows have none
    if (request.url.endsWith('/favicon.ico'))
      return raiz.enviar('Fetch.fulfillRequest', { requestId, responseCode: 204 })
    let resposta: Awaited<ReturnType<typeof perguntar>>
    try {
      resposta = await perguntar(request)
    } catch (erro) {
      console.error(erro)
      return falhar('Failed')
    }
    return raiz.enviar('Fetch.fulfillRequest', {
      requestId,
      responseCode: resposta.status,
      responseHeaders: [...resposta.headers].map(([name, value]) => ({ name, value })),
      body: resposta.corpo.toString('base64'),
    })
  }

  async function perguntar({ url, method, headers, postDataEntries }: Dados) {
    const body = postDataEntries
      ? Buffer.concat(postDataEntries.map((parte: Dados) => Buffer.from(parte.bytes ?? '', 'base64')))
      : undefined
    const resposta = await atender(new Request(paraFora(url), { method, headers, body }))
    return { status: resposta.status, headers: resposta.headers, corpo: Buffer.from(await resposta.arrayBuffer()) }
  }

  const protocol: Shell['protocol'] = {
    // the scheme's address inside the browser has every privilege already
    registerSchemesAsPrivileged() {},
    handle(_esquema, novo) {
      atender = novo
    },
  }
  return {
    protocol,
    async ligar(raiz: Sessao) {
      raiz.em('Fetch.requestPaused', pedido => {
        // the page may be gone before its answer
        responder(raiz, pedido).catch(() => {})
      })
      await raiz.enviar('Fetch.enable', {
        patterns: [{ urlPattern: PADRAO_DO_APP }, { urlPattern: '*', resourceType: 'Document' }],
      })
    },
  }
}
