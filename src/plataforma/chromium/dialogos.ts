import type { EscolhaDeArquivo, Pergunta, Shell } from '../contrato.ts'
import type { JanelaChromium } from './janela.ts'

interface Opcoes {
  /** A small window of the layer's own, or null when nobody can see one. */
  abrirJanela(): JanelaChromium | null
}

const ESTILO = `body { margin: 0; padding: 24px; font: 15px/1.5 system-ui, sans-serif; background: #14171f; color: #eceef1 }
h1 { margin: 0 0 8px; font-size: 17px } p { margin: 0 0 16px; white-space: pre-wrap; overflow-wrap: anywhere }
label { display: block; margin-bottom: 16px } footer { display: flex; gap: 8px; justify-content: flex-end }
button { padding: 8px 16px; border: 1px solid #4a5060; border-radius: 8px; background: #232733; color: inherit; font: inherit }`

/** Becomes the answer: the number of the pressed button, -1 for Escape, and what was ticked. */
const RESPOSTA = `const resposta = new Promise(responder => {
  const dizer = botao => responder({ botao, marcada: document.querySelector('input')?.checked ?? false })
  document.querySelectorAll('button').forEach((botao, i) => { botao.onclick = () => dizer(i) })
  addEventListener('keydown', tecla => { if (tecla.key === 'Escape') dizer(-1) })
})`

const escapar = (texto: string) => texto.replace(/[&<>"]/g, letra => `&#${letra.charCodeAt(0)};`)

function pagina(titulo: string, corpo: string, botoes: string[], escolhido: number) {
  const rodape = botoes.map((rotulo, i) => `<button${i === escolhido ? ' autofocus' : ''}>${escapar(rotulo)}</button>`)
  const html = `<!doctype html><meta charset="utf-8"><title>${escapar(titulo)}</title><style>${ESTILO}</style>
${corpo}<footer>${rodape.join('')}</footer><script>${RESPOSTA}</script>`
  return `data:text/html;base64,${Buffer.from(html).toString('base64')}`
}

/** Questions to the person, each a small window with the same texts and buttons. */
export function criarDialogos({ abrirJanela }: Opcoes): Shell['dialog'] {
  /** What the person answers, as `ler` finds it before the window goes; null when it is closed unanswered. */
  async function perguntar<T>(
    endereco: string,
    ler: (resposta: { botao: number; marcada: boolean }, janela: JanelaChromium) => T,
    signal?: AbortSignal,
  ) {
    const janela = signal?.aborted ? null : abrirJanela()
    if (!janela) return null
    const fechar = () => janela.destroy()
    signal?.addEventListener('abort', fechar)
    try {
      await janela.loadURL(endereco)
      return await ler(await janela.webContents.executeJavaScript('resposta'), janela)
    } catch {
      return null
    } finally {
      signal?.removeEventListener('abort', fechar)
      fechar()
    }
  }

  async function showMessageBox(...dados: [Pergunta] | [unknown, Pergunta]) {
    const { title = '', message, detail = '', signal, ...opcoes } = dados.at(-1) as Pergunta
    const { buttons = ['OK'], defaultId = 0, cancelId = 0, checkboxLabel, checkboxChecked = false } = opcoes
    const caixa = `<label><input type="checkbox"${checkboxChecked ? ' checked' : ''}> ${escapar(checkboxLabel ?? '')}</label>`
    const corpo = `<h1>${escapar(message)}</h1><p>${escapar(detail)}</p>${checkboxLabel ? caixa : ''}`
    const resposta = await perguntar(pagina(title, corpo, buttons, defaultId), dada => dada, signal)
    const { botao, marcada } = resposta ?? { botao: -1, marcada: checkboxChecked }
    return { response: botao === -1 ? cancelId : botao, checkboxChecked: marcada }
  }

  async function showOpenDialog(...dados: [EscolhaDeArquivo] | [unknown, EscolhaDeArquivo]) {
    const { title = '', filters = [] } = dados.at(-1) as EscolhaDeArquivo
    const tipos = filters.flatMap(filtro => filtro.extensions.map(extensao => `.${extensao}`)).join()
    const corpo = `<h1>${escapar(title)}</h1><label><input type="file" accept="${escapar(tipos)}"></label>`
    const arquivo = await perguntar(pagina(title, corpo, ['Cancelar', 'Abrir'], 1), ({ botao }, janela) =>
      botao === 1 ? janela.webContents.arquivoEscolhido() : null,
    )
    return arquivo === null ? { canceled: true, filePaths: [] } : { canceled: false, filePaths: [arquivo] }
  }

  return {
    showMessageBox,
    showOpenDialog,
    showErrorBox(titulo, texto) {
      console.error(`${titulo}: ${texto}`)
      showMessageBox({ title: titulo, message: titulo, detail: texto })
    },
  }
}
