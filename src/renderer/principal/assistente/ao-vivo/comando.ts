import { porId } from '../../../comum/html.ts'
import { ehTeclaDoChat } from '../../../comum/teclas.ts'

interface OpcoesDoComando {
  /** Sends a text to the chat; false when it did not go out. */
  ask(texto: string): boolean
  openClaude(): void
}

/** The command bar asks the chat; without a question it opens it. */
export function wireCommandBar({ ask, openClaude }: OpcoesDoComando) {
  const campo = porId<HTMLInputElement>('command-input')
  porId('command').addEventListener('submit', envio => {
    envio.preventDefault()
    const texto = campo.value.trim()
    if (!texto) openClaude()
    else if (ask(texto)) campo.value = ''
  })
  campo.addEventListener('keydown', tecla => {
    if (!ehTeclaDoChat(tecla)) return
    tecla.preventDefault()
    tecla.stopPropagation()
    openClaude()
  })
}
