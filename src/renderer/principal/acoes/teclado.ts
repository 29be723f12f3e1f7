import { ehTeclaDoChat } from '../../comum/teclas.ts'
import { estado } from '../cerebro/estado.ts'
import { focarBusca } from '../leitura/busca.ts'
import { mostrarInventario } from '../leitura/inventario.ts'
import { fecharNota } from '../leitura/nota-aberta.ts'
import { alternarCinema } from './cinema.ts'
import { iniciarDemo } from './demo.ts'
import { definirMovimento } from './movimento.ts'

/** Screens that lie over the brain and have keys of their own. */
const TELAS_POR_CIMA = ['landing-on', 'ws-on', 'pd-open', 'grupo-on', 'central-on']

/** One press takes one step back. */
function voltar() {
  if (estado.modoCinema) alternarCinema()
  else if (estado.demo) estado.demo.parar()
  else if (!document.getElementById('inventory')!.hidden) mostrarInventario(false)
  else if (estado.notaAberta) fecharNota()
}

/** The brain's keys; the other screens read their own. */
export function atenderTecla(tecla: KeyboardEvent) {
  if (tecla.repeat) return
  if (ehTeclaDoChat(tecla)) {
    tecla.preventDefault()
    window.__claude?.toggle?.()
    return
  }
  const comFoco = document.activeElement ?? document.body
  if (tecla.defaultPrevented || comFoco.matches('input:not([type="checkbox"]), textarea')) return
  if (TELAS_POR_CIMA.some(classe => document.body.classList.contains(classe))) return
  if (tecla.key === 'Escape') return voltar()
  // some Brazilian keyboards write it with AltGr, which counts as Ctrl and Alt
  if (tecla.key === '/') {
    tecla.preventDefault()
    return focarBusca()
  }
  if (tecla.ctrlKey || tecla.metaKey || tecla.altKey) return
  const letra = tecla.key.toLowerCase()
  if (letra === 'd') iniciarDemo()
  else if (letra === 'c') alternarCinema()
  else if (letra === ' ' && comFoco === document.body) {
    tecla.preventDefault()
    definirMovimento(!estado.emMovimento)
  }
}
