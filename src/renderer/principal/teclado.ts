import { porId } from '../comum/html.ts'
import { ehTeclaDoChat } from '../comum/teclas.ts'
import { alternarCinema } from './acoes/cinema.ts'
import { definirMovimento } from './acoes/movimento.ts'
import { voltarUmPasso } from './camadas.ts'
import { estado } from './cerebro/estado.ts'
import { focarBusca } from './leitura/busca.ts'

/** Screens that lie over the brain and have keys of their own. */
const TELAS_POR_CIMA = ['landing-on', 'ws-on', 'pd-open', 'grupo-on', 'central-on']

/** One press takes one step back. */
function voltar() {
  if (estado.modoCinema) alternarCinema()
  else if (estado.demo) estado.demo.parar()
  else voltarUmPasso()
}

function atenderTecla(tecla: KeyboardEvent) {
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
  // as long as the brain does not stand, its buttons do nothing
  if (letra === 'd') porId('btn-demo').click()
  else if (letra === 'c') porId('btn-cinema').click()
  else if (letra === ' ' && comFoco === document.body && estado.cena) {
    tecla.preventDefault()
    definirMovimento(!estado.emMovimento)
  }
}

/** The window's keys; other screens read their own. They work with or without the brain. */
export const ligarTeclado = () => window.addEventListener('keydown', atenderTecla)
