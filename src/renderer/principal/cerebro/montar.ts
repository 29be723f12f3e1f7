import { ligarAcoes } from '../acoes/ligar.ts'
import { observarClasses } from '../pausa.ts'
import { criarCena } from './cena.ts'
import { distanciaDeEnquadre, posicaoDaCamera } from './enquadre.ts'
import { estado } from './estado.ts'
import type { Cena, NotaDoCerebro } from './tipos.ts'

const ANTES_DA_CHEGADA = 250
const CHEGADA = 2200
const FIM_DO_SPLASH = 2300

/** Opens a note in its drawer and closes the open one: the window can do that without the scene too. */
export interface Gaveta {
  abrirNota(nota: NotaDoCerebro): void
  fecharNota(): void
}

/** The camera comes in from a little farther away. */
function chegar({ camera }: Cena) {
  const [recuo, duracao] = estado.emMovimento ? [1.3, CHEGADA] : [1, 0]
  camera.mover(posicaoDaCamera(distanciaDeEnquadre() * recuo))
  setTimeout(() => {
    if (!estado.notaAberta) camera.mover(posicaoDaCamera(distanciaDeEnquadre()), duracao)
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
export function montarGrafo(pai: HTMLElement, { abrirNota, fecharNota }: Gaveta) {
  const cena = criarCena({
    pai,
    aoClicar(nota) {
      if (nota) abrirNota(nota)
      else if (estado.notaAberta) fecharNota()
    },
  })
  estado.cena = cena
  cena.redimensionar(innerWidth, innerHeight)
  cena.camera.girar(estado.emMovimento)
  chegar(cena)
  encerrarSplash()
  descansarNaEntrada(cena)
  observarClasses(['ws-on'], coberto => cena.pausar(coberto, 'empresa'))
  // the group may have been opened before the brain stood
  observarClasses(['grupo-on'], coberto => cena.pausar(coberto, 'grupo'))
  window.addEventListener('resize', () => {
    if (!estado.notaAberta) cena.camera.mover(posicaoDaCamera(distanciaDeEnquadre()))
    cena.redimensionar(innerWidth, innerHeight)
  })
  window.addEventListener('pagehide', cena.desfazer)
  try {
    ligarAcoes(cena)
  } catch (erro) {
    estado.cena = null
    cena.desfazer()
    throw erro
  }
}
