import { porId } from '../../comum/html.ts'
import { estado } from '../cerebro/estado.ts'
import { mostrarFolha } from './folha.ts'

export function fecharNota() {
  estado.notaAberta = null
  estado.cena?.focarEm(null)
  estado.cena?.restilizar()
  if (!porId('drawer').hidden) mostrarFolha(null)
  history.replaceState(null, '', location.pathname)
}
