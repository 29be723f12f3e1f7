import { elemento } from '../../comum/html.ts'

let ouvido: HTMLElement | undefined

/** Says to who listens to the window what others see: inside a button nothing is read out by itself. */
export function falar(texto: string) {
  if (!ouvido) {
    ouvido = elemento('p', 'para-ouvir')
    ouvido.role = 'status'
    document.body.append(ouvido)
  }
  ouvido.textContent = texto
}
