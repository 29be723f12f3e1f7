import { porId } from '../comum/html.ts'

/** Asks for the account key in place of the composer. The key leaves the page with `enviar` and stays nowhere in it. */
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
    mostrar(pede: boolean) {
      const tinhaFoco = formulario.contains(document.activeElement)
      formulario.hidden = !pede
      porId('chat-form').hidden = pede
      recusa.textContent = ''
      if (tinhaFoco && !pede) porId('chat-input').focus()
    },
    recusar(mensagem: string) {
      recusa.textContent = mensagem
    },
  }
}
