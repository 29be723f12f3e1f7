import { estado } from '../cerebro/estado.ts'
import { fecharFolha } from './folha.ts'

export function fecharNota() {
  estado.notaAberta = null
  estado.cena?.focarEm(null)
  estado.cena?.restilizar()
  fecharFolha('drawer')
  estado.cena?.deixarNota()
  history.replaceState(null, '', location.pathname)
}
