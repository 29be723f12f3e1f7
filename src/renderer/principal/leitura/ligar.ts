import { porId } from '../../comum/html.ts'
import { indexarBusca, ligarBusca } from './busca.ts'
import { escolherFonte, mudarAtencao } from './filtro.ts'
import { ligarGaveta } from './gaveta.ts'
import { ligarInventario, montarInventario } from './inventario.ts'
import { contarFontes, montarLegenda } from './legenda.ts'

/** Wires whatever stands inside the legend, the search, the drawer and the inventory, and "btn-inventory". */
export function ligarLeitura() {
  // the sources stay those of the first time
  window.addEventListener('notas-lidas', montarLegenda, { once: true })
  window.addEventListener('notas-lidas', () => {
    indexarBusca()
    contarFontes()
    montarInventario()
  })
  porId('legend-items').addEventListener('click', escolherFonte)
  porId('toggle-attention').addEventListener('change', mudarAtencao)
  ligarBusca()
  ligarGaveta()
  ligarInventario()
}
