import type { Paragrafo } from '../../src/motor/documentos/paragrafos.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { blocos, documento, emLinha, estiloDe, type Marca, separarTitulo } from './comum.ts'

/** What a sheet holds without a word being cut. */
export const CABEM_NO_BOLETIM = 2200

/** One sheet: a title, its first words and the rest in two columns. */
export function montarBoletim(paragrafos: Paragrafo[], marca: Marca) {
  const { titulo, resto } = separarTitulo(paragrafos, marca.nome || 'Boletim')
  const chamada = resto[0]?.tipo === 'p' ? resto[0].texto : null
  const corpo = html`
<header>
  <p>${marca.nome}</p>
  <h1>${emLinha(titulo)}</h1>
  ${chamada !== null && html`<p class="chamada">${emLinha(chamada)}</p>`}
</header>
<main>${blocos(chamada === null ? resto : resto.slice(1))}</main>
<footer>${marca.site}</footer>`
  return { titulo, html: documento(titulo, estiloDe('boletim', marca), corpo) }
}
