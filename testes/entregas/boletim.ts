import type { Paragrafo } from '../../src/motor/documentos/paragrafos.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { blocos, documento, emLinha, estiloDe, type Marca, separarTitulo } from './comum.ts'

const LETRAS_POR_LINHA = 42
const CABEM_LINHAS = 46
/** What stands around a paragraph, in lines. */
const ESPACOS = { p: 0.6, li: 0.25, th: 0.6, tr: 0.6, h1: 1.1, h2: 1.1, h3: 1.1 }

/** Whether a sheet holds the text without a word being cut. */
export const cabeNoBoletim = (paragrafos: Paragrafo[]) =>
  paragrafos.reduce((soma, { tipo, texto }) => soma + Math.ceil(texto.length / LETRAS_POR_LINHA) + ESPACOS[tipo], 0) <=
  CABEM_LINHAS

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
