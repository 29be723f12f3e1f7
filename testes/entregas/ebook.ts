import type { Paragrafo } from '../../src/motor/documentos/paragrafos.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { blocos, documento, estiloDe, type Marca, separarPartes, separarTitulo } from './comum.ts'
import { emLinha } from './em-linha.ts'

const LETRAS_DA_TABELA = 75
/** A chapter's own number, and its name. */
const NUMERADO = /^(\d+)[.)]\s+(.+)/s

/** The chapters with the numbers that the text gives them; where it gives none, counted. */
function indiceDe(titulos: string[]) {
  const contados = !titulos.some(titulo => NUMERADO.test(titulo))
  return titulos.map((titulo, i) => {
    const [, numero = contados ? `${i + 1}` : null, nome = titulo] = NUMERADO.exec(titulo) ?? []
    return html`<li><b>${numero?.padStart(2, '0')}</b><a href="#c${i + 1}">${emLinha(nome)}</a></li>`
  })
}

/** A cover, the opening words over a table of contents that can be clicked, and the chapters. */
export function montarEbook(paragrafos: Paragrafo[], marca: Marca) {
  const { titulo, resto } = separarTitulo(paragrafos, marca.nome || 'Guia')
  const { abertura, partes: capitulos } = separarPartes(resto)
  const indice = html`<nav><h2>Neste guia</h2><ol>${indiceDe(capitulos.map(([{ texto }]) => texto))}</ol></nav>`
  const corpo = html`
<header class="capa na-marca">
  <p>${marca.nome}</p>
  <h1>${emLinha(titulo)}</h1>
  <p class="site">${marca.site}</p>
</header>
<section>${blocos(abertura, LETRAS_DA_TABELA)}</section>
${capitulos.length > 1 && indice}
${capitulos.map((capitulo, i) => html`<article id="c${i + 1}">${blocos(capitulo, LETRAS_DA_TABELA)}</article>`)}`
  return { titulo, html: documento(titulo, estiloDe('ebook', marca), corpo) }
}
