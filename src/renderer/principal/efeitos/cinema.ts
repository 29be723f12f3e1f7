import { estado } from '../cerebro/estado.ts'
import { rotularBotao } from '../rotular-botao.ts'
import { limparPalco } from './palco.ts'

/** The brain alone on the whole window, and back. */
export function alternarCinema() {
  estado.modoCinema = !estado.modoCinema
  document.body.classList.toggle('cinematic', estado.modoCinema)
  if (!estado.modoCinema) return rotularBotao('btn-cinema', 'Cinema · C', 'clapperboard', false)
  rotularBotao('btn-cinema', 'Sair do cinema · Esc', 'x', true)
  limparPalco()
}

/** For what the person asks for and the cinema hides: unseen it would leave their letters to the window's keys. */
export function sairDoCinema() {
  if (estado.modoCinema) alternarCinema()
}
