import { type Marcacao, montar } from '../../comum/html.ts'

/** A dialog with more than fits on the screen: its head stays, its body scrolls. The window's keys rest meanwhile. */
export function criarDialogoAlto(marcacao: Marcacao) {
  const dialogo = montar<HTMLDialogElement>(marcacao)
  dialogo.addEventListener('keydown', tecla => tecla.stopPropagation())
  dialogo.addEventListener('click', ({ target }) => {
    if ((target as Element).closest('[data-fechar]')) dialogo.close()
  })
  document.body.append(dialogo)
  return {
    dialogo,
    /** A part that the markup has for certain. */
    parte: <E extends HTMLElement = HTMLElement>(seletor: string) => dialogo.querySelector<E>(seletor)!,
  }
}
