import { porId } from '../comum/html.ts'
import { ehTeclaDoChat, escrevendo } from '../comum/teclas.ts'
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
  // a click on a dialog's text leaves the focus outside: its keys come here all the same
  if (tecla.repeat || document.querySelector('dialog:modal')) return
  if (ehTeclaDoChat(tecla)) {
    tecla.preventDefault()
    window.__claude?.toggle?.()
    return
  }
  if (tecla.defaultPrevented || escrevendo()) return
  const coberto = TELAS_POR_CIMA.some(classe => document.body.classList.contains(classe))
  if (tecla.key === 'Escape') {
    tecla.preventDefault()
    return coberto ? voltarUmPasso() : voltar()
  }
  if (coberto) return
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
  else if (letra === ' ' && document.activeElement === document.body && estado.cena) {
    tecla.preventDefault()
    definirMovimento(!estado.emMovimento)
  }
}

/** The window's keys; other screens read their own. They work with or without the brain. */
export const ligarTeclado = () => window.addEventListener('keydown', atenderTecla)
