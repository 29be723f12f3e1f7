import { elemento } from './html.ts'
import { svgDoIcone } from './icones.ts'

// What the windows beside the main one share.

const ICONES = { ok: 'check', erro: 'alert', nota: 'circle-alert' } as const

/** Says in a live region how the last action went; without a text it falls silent. */
export function dizer(lugar: HTMLElement, texto = '', tom: keyof typeof ICONES = 'erro') {
  lugar.dataset.tom = tom
  lugar.replaceChildren(...(texto ? [svgDoIcone(ICONES[tom], 17), elemento('span', '', texto)] : []))
}

/**
 * Keeps a button from a second click until its action ends, and as wide as it is whatever it says meanwhile. A disabled
 * button loses the focus: it gets it back.
 */
export async function ocupar<T>(botao: HTMLButtonElement, fazer: () => Promise<T>) {
  const tinhaFoco = document.activeElement === botao
  botao.style.minWidth = `${botao.offsetWidth}px`
  botao.disabled = true
  botao.ariaBusy = 'true'
  try {
    return await fazer()
  } finally {
    botao.style.minWidth = ''
    botao.disabled = false
    botao.ariaBusy = null
    if (tinhaFoco && document.activeElement === document.body) botao.focus()
  }
}
