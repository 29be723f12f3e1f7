import { elemento } from './html.ts'

interface Pergunta {
  titulo: string
  texto: string
  /** The button that does it names the act. */
  fazer: string
}

/** Asks before something that is not easily undone; the safe answer has the focus, and the Escape key gives it too. */
export function perguntar({ titulo, texto, fazer }: Pergunta) {
  const sim = elemento('button', 'botao principal', fazer)
  sim.value = 'sim'
  const nao = elemento('button', 'botao', 'Cancelar')
  nao.autofocus = true
  const formulario = elemento(
    'form',
    '',
    elemento('h2', 'titulo', titulo),
    elemento('p', '', texto),
    elemento('div', 'acoes', nao, sim),
  )
  formulario.method = 'dialog'
  const dialogo = elemento('dialog', 'dialogo', formulario)
  document.body.append(dialogo)
  dialogo.showModal()
  return new Promise<boolean>(responder => {
    dialogo.addEventListener('close', () => {
      dialogo.remove()
      responder(dialogo.returnValue === 'sim')
    })
  })
}
