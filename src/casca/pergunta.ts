import { codigoDe } from '../negocio/sistema.ts'
import type { Pergunta } from '../plataforma/contrato.ts'
import type { Bandeja } from './bandeja.ts'
import type { Casca } from './casca.ts'

export type Perguntar = ReturnType<typeof criarPergunta>

/**
 * Asks what can't wait until the person looks at the app: it comes to the front, flashing, and takes the focus. Answers
 * null when nobody is there. `quem` asks, for the log.
 */
export const criarPergunta =
  ({ shell: { app, dialog }, partida, janelas, pecas, log }: Casca, bandeja: Pick<Bandeja, 'ligada'>) =>
  async (quem: string, pergunta: Pergunta) => {
    if (partida.verificar) return null
    // without a parent window a dialog of macOS blocks the whole app, and its signal can't close it
    if (!janelas.principal() && (partida.plataforma === 'darwin' || bandeja.ligada()))
      try {
        pecas.abrirDeNovo?.()
      } catch (erro) {
        log(`${quem}: não reabriu a janela para a confirmação (${codigoDe(erro) ?? 'erro'})`)
      }
    const janela = janelas.principal()
    if (janela?.isMinimized()) janela.restore()
    janela?.show()
    janela?.moveTop()
    janela?.flashFrame(true)
    app.focus({ steal: true })
    try {
      return await (janela ? dialog.showMessageBox(janela, pergunta) : dialog.showMessageBox(pergunta))
    } finally {
      if (!janela?.isDestroyed()) janela?.flashFrame(false)
    }
  }
