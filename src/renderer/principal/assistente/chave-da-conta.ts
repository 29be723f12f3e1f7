import { porId } from '../../comum/html.ts'

/**
 * Asks for the account key: in place of an empty composer, or below the text that waits for it. The key leaves the page
 * with `enviar` and stays nowhere in it.
 */
export function criarPedidoDeChave(enviar: (chave: string) => void) {
  const formulario = porId<HTMLFormElement>('chat-chave')
  const campo = porId<HTMLInputElement>('chat-chave-campo')
  const recusa = porId('chat-chave-recusa')
  formulario.addEventListener('submit', envio => {
    envio.preventDefault()
    recusa.textContent = ''
    enviar(campo.value)
    campo.value = ''
  })
  return {
    /** `escrevendo`: the person is in the middle of a text, and goes on with it. */
    mostrar(pede: boolean, escrevendo: boolean) {
      if (pede === !formulario.hidden) return
      const caixa = porId<HTMLTextAreaElement>('chat-input')
      const escrevia = formulario.parentElement!.contains(document.activeElement)
      formulario.hidden = !pede
      porId('chat-form').hidden = pede && !caixa.value
      if (escrevia && !(pede && escrevendo)) (pede ? campo : caixa).focus()
    },
    recusar(mensagem: string) {
      recusa.textContent = mensagem
    },
  }
}
