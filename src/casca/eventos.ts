import type { Bandeja } from './bandeja.ts'
import type { Casca } from './casca.ts'
import type { Componentes } from './componentes.ts'

/** What the desktop tells the app during its whole life. */
export function ouvirDesktop({ shell: { app }, partida, janelas, pecas }: Casca, bandeja: Bandeja) {
  app.on('second-instance', janelas.mostrar)
  app.on('activate', () => {
    if (!janelas.abertas().length) pecas.abrirDeNovo?.()
  })
  app.on('window-all-closed', () => {
    // macOS keeps the app in the Dock; the self-check ends the process itself
    if (partida.plataforma === 'darwin' || partida.verificar) return
    if (bandeja.ligada()) bandeja.avisarQueFicou().catch(() => {})
    else app.quit()
  })
  app.on('will-quit', bandeja.desligar)
}

/** An orderly end gives every room its last word. */
export function ouvirFim({ shell: { app } }: Casca, { assistente, google, operacao, conector }: Componentes) {
  app.on('before-quit', () => {
    assistente.parar()
    operacao.parar()
    google.parar()
    conector.parar().catch(() => {})
  })
}
