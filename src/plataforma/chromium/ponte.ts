export const LIGACAO = '__plataforma'

type Ouvir = (evento: object, ...dados: unknown[]) => void
type Preload = (
  exigir: (modulo: string) => unknown,
  processo: { platform: string },
  modulo: { exports: object },
  exportados: object,
) => void

/**
 * Gives the bridge script what Electron gives it. The text of this function travels to the page and runs before the
 * page's own scripts, so it uses nothing from outside itself. Pages can't reach the channel: only this closure holds it.
 */
function instalar(ligacao: string, plataforma: string, preload: Preload) {
  const global = globalThis as unknown as Record<string, (texto: string) => void>
  const chamar = global[ligacao]!
  delete global[ligacao]
  if (window.top !== window) return
  // no request tells of a page that empties its own window
  navigation.addEventListener('navigate', evento => {
    if (evento.destination.url.startsWith('about:')) evento.preventDefault()
  })

  const esperas = new Map<number, [(valor: unknown) => void, (erro: Error) => void]>()
  const ouvintes = new Map<string, Ouvir[]>()
  let ultimo = 0

  const ipcRenderer = {
    send: (canal: string, ...dados: unknown[]) => chamar(JSON.stringify({ canal, dados: structuredClone(dados) })),
    invoke: (canal: string, ...dados: unknown[]) =>
      new Promise((cumprir, falhar) => {
        const id = ++ultimo
        chamar(JSON.stringify({ id, canal, dados: structuredClone(dados) }))
        esperas.set(id, [cumprir, falhar])
      }),
    on(canal: string, ouvir: Ouvir) {
      ouvintes.set(canal, [...(ouvintes.get(canal) ?? []), ouvir])
    },
  }

  const congelar = (valor: unknown): unknown => {
    if (valor === null || typeof valor !== 'object') return valor
    for (const membro of Object.values(valor)) congelar(membro)
    return Object.freeze(valor)
  }
  const contextBridge = {
    exposeInMainWorld(nome: string, api: unknown) {
      Object.defineProperty(globalThis, nome, { value: congelar(api), enumerable: true })
    },
  }

  function entregar(texto: string) {
    const { id, canal, dados, valor, erro } = JSON.parse(texto)
    if (!id) {
      for (const ouvir of ouvintes.get(canal) ?? []) ouvir({}, ...dados)
      return
    }
    const [cumprir, falhar] = esperas.get(id)!
    esperas.delete(id)
    if (erro === undefined) cumprir(valor)
    else falhar(new Error(erro))
  }
  Object.defineProperty(globalThis, ligacao, { value: entregar })

  const modulo = { exports: {} }
  preload(() => ({ ipcRenderer, contextBridge }), { platform: plataforma }, modulo, modulo.exports)
}

/** The script that every new page of a window runs first. */
export const scriptDaPonte = (preload: string) =>
  `(${instalar})('${LIGACAO}', '${process.platform}', function (require, process, module, exports) {\n${preload}\n})`

/** The expression that hands an answer or an event, as JSON, to the page. */
export const entrega = (mensagem: string) => `globalThis.${LIGACAO}?.(${JSON.stringify(mensagem)})`
