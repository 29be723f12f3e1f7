import { vezesDeCada } from '../../../negocio/texto.ts'
import { html, porId, preencher } from '../../comum/html.ts'
import { numeroBr } from '../../comum/texto.ts'
import { estado } from '../cerebro/estado.ts'

const itens = () => porId('legend-items').querySelectorAll<HTMLElement>('.legend-item')

export function montarLegenda() {
  preencher(
    porId('legend-items'),
    estado.grafo.sources.map(
      ({ id, label, lobe, color, blurb }) => html`
        <button type="button" class="legend-item" data-source="${id}" aria-pressed="true" title="${blurb}">
          <i class="legend-swatch" style="background: ${color}"></i>
          <span class="legend-name">${label} <small class="legend-lobe">${lobe}</small></span>
          <span class="legend-count"></span>
        </button>`,
    ),
  )
  contarFontes()
  sincronizarLegenda()
}

export function contarFontes() {
  const quantas = vezesDeCada(estado.grafo.nodes.map(({ source }) => source))
  for (const item of itens())
    item.querySelector('.legend-count')!.textContent = numeroBr(quantas.get(item.dataset.source!) ?? 0)
}

export function sincronizarLegenda() {
  for (const item of itens()) {
    const visivel = estado.fontesVisiveis.has(item.dataset.source!)
    item.classList.toggle('off', !visivel)
    item.setAttribute('aria-pressed', String(visivel))
  }
}
