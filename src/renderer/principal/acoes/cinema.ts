import { estado } from '../cerebro/estado.ts'
import { ganchos } from '../cerebro/ganchos.ts'
import { fecharInventario } from '../leitura/inventario.ts'
import { rotularBotao } from '../rotular-botao.ts'

/** Takes away what lies over the brain: the open note and the inventory. */
export function limparPalco() {
  if (estado.notaAberta) ganchos.fecharNota()
  fecharInventario()
}

/** The brain alone on the whole window, and back. */
export function alternarCinema() {
  estado.modoCinema = !estado.modoCinema
  document.body.classList.toggle('cinematic', estado.modoCinema)
  if (!estado.modoCinema) return rotularBotao('btn-cinema', 'Cinema · C', 'clapperboard', false)
  rotularBotao('btn-cinema', 'Sair do cinema · Esc', 'x', true)
  limparPalco()
}
