import { efeitosReduzidos } from '../../comum/efeitos.ts'
import { distanciaDeEnquadre, posicaoDaCamera } from '../cerebro/enquadre.ts'
import { estado } from '../cerebro/estado.ts'
import { fecharInventario } from '../leitura/inventario.ts'
import { fecharNota } from '../leitura/nota-aberta.ts'

/** Takes away what lies over the brain: the open note and the inventory. */
export function limparPalco() {
  if (estado.notaAberta) fecharNota()
  fecharInventario()
}

/** The whole brain again, as the window first showed it. */
export function recentralizar() {
  fecharNota()
  estado.demo?.parar()
  const { camera } = estado.cena!
  camera.mover(posicaoDaCamera(distanciaDeEnquadre()), efeitosReduzidos() ? 0 : 1200)
  camera.retomarGiro()
}
