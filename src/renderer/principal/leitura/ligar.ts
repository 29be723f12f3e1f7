import { porId } from '../../comum/html.ts'
import { ganchos } from '../cerebro/ganchos.ts'
import { indexarBusca, ligarBusca } from './busca.ts'
import { mudarAtencao, passaNoFiltro } from './filtro.ts'
import { abrirNota, fecharNota, ligarGaveta } from './gaveta.ts'
import { ligarInventario, montarInventario } from './inventario.ts'
import { contarFontes, montarLegenda } from './legenda.ts'

/** Wires whatever stands inside the legend, the search, the drawer and the inventory, and "btn-inventory". */
export function ligarLeitura() {
  Object.assign(ganchos, {
    passaNoFiltro,
    montarLegenda,
    contarFontes,
    montarInventario,
    indexarBusca() {
      indexarBusca()
      window.dispatchEvent(new Event('notas-lidas'))
    },
    abrirNota,
    fecharNota,
  })
  porId('toggle-attention').addEventListener('change', mudarAtencao)
  ligarBusca()
  ligarGaveta()
  ligarInventario()
}
