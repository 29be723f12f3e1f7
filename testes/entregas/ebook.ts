import type { Paragrafo } from '../../src/motor/documentos/paragrafos.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { blocos, documento, estiloDe, type Marca, separarPartes, separarTitulo } from './comum.ts'
import { emLinha } from './em-linha.ts'

const LETRAS_DA_TABELA = 75
/** A chapter's own number, and its name. */
const NUMERADO = /^(\d+)[.)]\s+(.+)/s

/** One that says its number itself, "Capítulo 1" or "Parte II", isn't counted again. */
const NUMERADO_EM_PALAVRAS =
  /^(?:cap[íi]tulo|parte|aula|m[óo]dulo|li[çc][ãa]o|unidade|se[çc][ãa]o|passo|etapa|fase|dia|semana|encontro) (?:\d+|[IVX]+)\b/i

/** The chapters with the numbers that the text gives them; where it gives none, counted. */
function indiceDe(titulos: string[]) {
  const numerados = titulos.some(titulo => NUMERADO.test(titulo))
  const contados = !numerados && !titulos.some(titulo => NUMERADO_EM_PALAVRAS.test(titulo))
  return titulos.map((titulo, i) => {
    const [, numero = contados ? `${i + 1}` : null, nome = titulo] = NUMERADO.exec(titulo) ?? []
    const coluna = (numerados || contados) && html`<b>${numero?.padStart(2, '0')}</b>`
    return html`<li>${coluna}<a href="#c${i + 1}">${emLinha(nome)}</a></li>`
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
