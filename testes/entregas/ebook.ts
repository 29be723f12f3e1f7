import type { Paragrafo } from '../../src/motor/documentos/paragrafos.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { blocos, documento, emLinha, estiloDe, type Marca, separarPartes, separarTitulo } from './comum.ts'

/** A cover, the opening words over a table of contents that can be clicked, and the chapters. */
export function montarEbook(paragrafos: Paragrafo[], marca: Marca) {
  const { titulo, resto } = separarTitulo(paragrafos, marca.nome || 'Guia')
  const { abertura, partes: capitulos } = separarPartes(resto)
  const indice = html`<nav><h2>Neste guia</h2><ol>${capitulos.map(
    ([{ texto }], i) => html`<li><a href="#c${i + 1}">${emLinha(texto)}</a></li>`,
  )}</ol></nav>`
  const corpo = html`
<header class="capa">
  <p>${marca.nome}</p>
  <h1>${emLinha(titulo)}</h1>
  <p class="site">${marca.site}</p>
</header>
<section>${blocos(abertura)}</section>
${capitulos.length > 1 && indice}
${capitulos.map((capitulo, i) => html`<article id="c${i + 1}">${blocos(capitulo)}</article>`)}`
  return { titulo, html: documento(titulo, estiloDe('ebook', marca), corpo) }
}
