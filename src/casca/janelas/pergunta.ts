import { setTimeout as esperar } from 'node:timers/promises'
import { criarFila } from '../../negocio/registro/fila.ts'
import { codigoDe } from '../../negocio/sistema.ts'
import type { Janela, Pergunta } from '../../plataforma/contrato.ts'
import type { Casca } from '../casca.ts'
import type { Bandeja } from './bandeja.ts'

/** From one question to the next: the second click of a double click must not answer what nobody has read. */
const SOSSEGO_MS = 700

/** The window that the person is using. */
export function janelaEmUso({ janelas }: Pick<Casca, 'janelas'>) {
  const abertas = janelas.abertas()
  return abertas.find(janela => janela.isFocused()) ?? abertas[0] ?? null
}

/** `chama`: the window asks for attention until the person has answered. */
async function perguntarEm({ shell: { dialog } }: Casca, janela: Janela | null, pergunta: Pergunta, chama: boolean) {
  if (!janela) return dialog.showMessageBox(pergunta)
  if (janela.isMinimized()) janela.restore()
  if (chama) janela.flashFrame(true)
  try {
    return await dialog.showMessageBox(janela, pergunta)
  } finally {
    if (chama && !janela.isDestroyed()) janela.flashFrame(false)
  }
}

/**
 * Opens the main window for a question. On macOS a dialog without a window holds the whole app, its connector included,
 * and its signal could not close it. `quem` asks, for the log.
 */
function abrirParaPerguntar({ pecas, log }: Casca, quem: string) {
  try {
    pecas.abrirDeNovo?.()
  } catch (erro) {
    log(`${quem}: não reabriu a janela para a confirmação (${codigoDe(erro) ?? 'erro'})`)
  }
}

/** When the person last answered a question. */
let respondida = Number.NEGATIVE_INFINITY

/**
 * Asks where the person is, and leaves them there. Answers the place of the chosen button. Several questions may lie on one
 * another: one that takes the second click on the one above asks again.
 */
export async function perguntar(casca: Casca, pergunta: Pergunta & { cancelId: number }): Promise<number> {
  const { plataforma, verificar } = casca.partida
  if (verificar) return pergunta.cancelId
  if (plataforma === 'darwin' && !janelaEmUso(casca)) {
    abrirParaPerguntar(casca, 'pergunta')
    janelaEmUso(casca)?.show()
  }
  const janela = janelaEmUso(casca)
  const opcoes = { title: casca.produto.nome, noLink: true, ...pergunta }
  const aberta = performance.now()
  const { response } = await perguntarEm(casca, janela, opcoes, !janela?.isFocused())
  const agora = performance.now()
  // questions that close with their window are no clicks
  if (aberta < respondida && agora < respondida + SOSSEGO_MS && !janela?.isDestroyed())
    return perguntar(casca, pergunta)
  respondida = agora
  return response
}

export type Perguntar = ReturnType<typeof criarPergunta>['perguntar']

/**
 * Asks what can't wait until the person looks at the app: it comes to the front, flashing, and takes the focus. The rooms'
 * questions wait for each other: of two boxes, one would take the second click on the other. Answers null when nobody is
 * there. `quem` asks, for the log.
 */
export function criarPergunta(casca: Casca, bandeja: Pick<Bandeja, 'ligada'>) {
  const { shell, partida, janelas } = casca
  const naVez = criarFila()
  const sossegar = () => esperar(Math.max(0, respondida + SOSSEGO_MS - performance.now()))

  async function perguntar(quem: string, pergunta: Pergunta) {
    if (partida.verificar) return null
    await sossegar()
    if (pergunta.signal?.aborted) return null
    if (!janelas.principal() && (partida.plataforma === 'darwin' || bandeja.ligada())) abrirParaPerguntar(casca, quem)
    const janela = janelas.principal()
    janela?.show()
    janela?.moveTop()
    shell.app.focus({ steal: true })
    try {
      return await perguntarEm(casca, janela, pergunta, true)
    } finally {
      respondida = performance.now()
    }
  }

  return {
    perguntar: (quem: string, pergunta: Pergunta) => naVez('', () => perguntar(quem, pergunta)),
    /** Done when no such question stands: for a box that opens by itself and may stay open for long. */
    semPerguntas: () => naVez('', sossegar),
  }
}
