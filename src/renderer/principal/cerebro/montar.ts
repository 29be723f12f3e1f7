import { ligarAcoes } from '../acoes/ligar.ts'
import { observarClasses } from '../pausa.ts'
import { criarCena } from './cena.ts'
import { distanciaDeEnquadre, posicaoDaCamera } from './enquadre.ts'
import { estado } from './estado.ts'
import { ganchos } from './ganchos.ts'
import type { Cena } from './tipos.ts'

const ANTES_DA_CHEGADA = 250
const CHEGADA = 2200
const FIM_DO_SPLASH = 2300

/** The camera comes in from a little farther away. */
function chegar(cena: Cena) {
  const [recuo, duracao] = estado.emMovimento ? [1.3, CHEGADA] : [1, 0]
  cena.moverCamera(posicaoDaCamera(distanciaDeEnquadre() * recuo))
  setTimeout(() => {
    if (!estado.notaAberta) cena.moverCamera(posicaoDaCamera(distanciaDeEnquadre()), duracao)
  }, ANTES_DA_CHEGADA)
}

function encerrarSplash() {
  const splash = document.getElementById('splash')
  setTimeout(() => {
    splash?.classList.add('hide')
    setTimeout(() => splash?.remove(), 1000)
  }, FIM_DO_SPLASH)
}

/** Nobody sees the brain behind the landing, but it has a moment to settle first. */
function descansarNaEntrada(cena: Cena) {
  let espera: ReturnType<typeof setTimeout> | undefined
  observarClasses(['landing-on'], coberta => {
    clearTimeout(espera)
    if (coberta) espera = setTimeout(cena.pausar, 5000, true, 'entrada')
    else cena.pausar(false, 'entrada')
  })
}

/** Sets the brain up in the window; it stays until the page ends. */
export function montarGrafo(pai: HTMLElement): Cena {
  ligarAcoes()
  const cena = criarCena(pai)
  ganchos.montarEfeitos(cena)
  cena.redimensionar(innerWidth, innerHeight)
  cena.girar(estado.emMovimento)
  chegar(cena)
  encerrarSplash()
  descansarNaEntrada(cena)
  window.addEventListener('resize', () => {
    cena.redimensionar(innerWidth, innerHeight)
    if (!estado.notaAberta) cena.moverCamera(posicaoDaCamera(distanciaDeEnquadre()))
  })
  window.addEventListener('pagehide', cena.desfazer)
  return cena
}
