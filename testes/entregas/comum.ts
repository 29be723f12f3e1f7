// What the development server's documents share: type, colours, and a person's paragraphs as HTML.
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Paragrafo } from '../../src/motor/documentos/paragrafos.ts'
import { html, Marcacao } from '../../src/renderer/comum/html.ts'

export interface Marca {
  nome?: string
  site?: string
  cor?: string
  /** Type and digest of the company's logo; the server never sees the logo itself. */
  logo?: string
  logoSha?: string
}

const AZUL = '#13284a'

/** A document is drawn without network: its fonts travel in it. */
function fonteEmbutida(estilo: 'normal' | 'italic') {
  const arquivo = resolve(`node_modules/@fontsource-variable/geist/files/geist-latin-wght-${estilo}.woff2`)
  const dados = readFileSync(arquivo).toString('base64')
  return `@font-face { font-family: Geist; font-style: ${estilo}; font-weight: 100 900; src: url(data:font/woff2;base64,${dados}) format('woff2') }`
}

/** Whether dark text reads better on the colour than white. */
function ehClara(cor: string) {
  const [r, g, b] = [1, 3, 5].map(i => (Number.parseInt(cor.slice(i, i + 2), 16) / 255) ** 2.2)
  return 0.2126 * r! + 0.7152 * g! + 0.0722 * b! > 0.36
}

/** The style of a delivery, in the company's colour. */
export function estiloDe(nome: string, { cor = AZUL }: Marca) {
  const cores = `:root { --marca: ${cor}; --sobre-a-marca: ${ehClara(cor) ? '#14171f' : '#ffffff'} }`
  const folhas = ['comum', nome].map(folha => readFileSync(resolve(`testes/entregas/${folha}.css`), 'utf8'))
  return [fonteEmbutida('normal'), fonteEmbutida('italic'), cores, ...folhas].join('\n')
}

/** A whole document: everything it needs stands in it. */
export const documento = (titulo: string, estilo: string, corpo: Marcacao) =>
  html`<!doctype html>
<html lang="pt-BR">
<head><meta charset="utf-8"><title>${titulo}</title><style>${new Marcacao(estilo)}</style></head>
<body>${corpo}</body>
</html>`.texto

/** Bold, italic, links and links between notes. */
export function emLinha(texto: string) {
  const marcado = html`${texto}`.texto
    .replace(/\*\*([^*]+)\*\*/g, '<strong>$1</strong>')
    .replace(/(^|[\s(])[*_]([^*_]+)[*_](?=$|[\s).,;:!?])/g, '$1<em>$2</em>')
    .replace(/\[\[(?:[^\]|]*\|)?([^\]]*)\]\]/g, '$1')
    .replace(/\[([^\]]+)\]\((https?:[^)\s]+)\)/g, '<a href="$2">$1</a>')
    .replaceAll('\n', '<br>')
  return new Marcacao(marcado)
}

const celulas = ({ tipo, texto }: Paragrafo) =>
  texto
    .split(' | ')
    .map(celula => (tipo === 'th' ? html`<th>${emLinha(celula)}</th>` : html`<td>${emLinha(celula)}</td>`))

const tabela = (linhas: Paragrafo[]) => {
  const titulos = linhas.filter(({ tipo }) => tipo === 'th')
  return html`<table>${titulos.map(linha => html`<thead><tr>${celulas(linha)}</tr></thead>`)}<tbody>${linhas
    .filter(({ tipo }) => tipo === 'tr')
    .map(linha => html`<tr>${celulas(linha)}</tr>`)}</tbody></table>`
}

const NUMERO = /^\d+[.)] /

function listaDe(itens: Paragrafo[]) {
  const numerada = itens.every(({ texto }) => NUMERO.test(texto))
  const linhas = itens.map(({ texto }) => html`<li>${emLinha(numerada ? texto.replace(NUMERO, '') : texto)}</li>`)
  return numerada ? html`<ol>${linhas}</ol>` : html`<ul>${linhas}</ul>`
}

const familiaDe = (tipo: Paragrafo['tipo']) => (tipo === 'th' ? 'tr' : tipo)

/** Paragraphs in their order; items and rows that follow each other become one list or table. */
export function blocos(paragrafos: Paragrafo[]) {
  const grupos: Paragrafo[][] = []
  for (const paragrafo of paragrafos) {
    const familia = familiaDe(paragrafo.tipo)
    const ultimo = grupos.at(-1)
    if (ultimo && ['li', 'tr'].includes(familia) && familiaDe(ultimo[0]!.tipo) === familia) ultimo.push(paragrafo)
    else grupos.push([paragrafo])
  }
  return grupos.map(grupo => {
    const [{ tipo, texto }] = grupo as [Paragrafo]
    if (tipo === 'li') return listaDe(grupo)
    if (tipo === 'tr' || tipo === 'th') return tabela(grupo)
    if (tipo === 'h3') return html`<h3>${emLinha(texto)}</h3>`
    if (tipo === 'p') return html`<p>${emLinha(texto)}</p>`
    return html`<h2>${emLinha(texto)}</h2>`
  })
}

/** The first title of a text, and the text without it. */
export function separarTitulo(paragrafos: Paragrafo[], padrao: string) {
  const onde = paragrafos.findIndex(({ tipo }) => tipo.startsWith('h'))
  if (onde !== 0) return { titulo: padrao, resto: paragrafos }
  return { titulo: paragrafos[0]!.texto, resto: paragrafos.slice(1) }
}

/** What stands before the first part, and the parts, each with its title first. */
export function separarPartes(paragrafos: Paragrafo[]) {
  const abertura: Paragrafo[] = []
  const partes: [titulo: Paragrafo, ...Paragrafo[]][] = []
  for (const paragrafo of paragrafos)
    if (paragrafo.tipo === 'h1' || paragrafo.tipo === 'h2') partes.push([paragrafo])
    else (partes.at(-1) ?? abertura).push(paragrafo)
  return { abertura, partes }
}
