import type { Paragrafo } from '../../src/motor/documentos/paragrafos.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { emLinha, maiorPedaco } from './em-linha.ts'

/** In letters, the white space between two columns. */
export const ENTRE_COLUNAS = 2

interface ComLargura {
  /** In letters, what a column needs. */
  largura: number
}

function encher<C extends ComLargura>([primeira, ...outras]: C[], largura: number) {
  const nova = () => ({ colunas: [primeira!], livre: largura - primeira!.largura })
  const tabelas = [nova()]
  for (const coluna of outras) {
    if (coluna.largura > tabelas.at(-1)!.livre && tabelas.at(-1)!.colunas.length > 1) tabelas.push(nova())
    const tabela = tabelas.at(-1)!
    tabela.colunas.push(coluna)
    tabela.livre -= coluna.largura
  }
  return tabelas.map(({ colunas }) => colunas)
}

/**
 * As few tables as have a place for every column, and none much fuller than another. Each begins with the first column,
 * by which the rows are known.
 */
export function repartir<C extends ComLargura>(colunas: C[], largura: number) {
  let tabelas = encher(colunas, largura)
  for (let menor = largura; menor > 0; menor--) {
    const outras = encher(colunas, menor)
    if (outras.length > tabelas.length) break
    tabelas = outras
  }
  return tabelas
}

/** An empty cell at an end of its row has lost its blank. */
const celulasDe = ({ texto }: Paragrafo) => texto.split(/(?:^| )\|(?: |$)/)

/** The rows of a person's table, cell by cell, in as many tables as a sheet of this width needs. */
export function repartirLinhas(linhas: Paragrafo[], letras: number) {
  const celulas = linhas.map(celulasDe)
  const quantas = Math.max(...celulas.map(({ length }) => length))
  const colunas = Array.from({ length: quantas }, (_, lugar) => {
    const pedacos = celulas.map(linha => maiorPedaco(emLinha(linha[lugar] ?? '')))
    return { lugar, largura: Math.max(...pedacos) + ENTRE_COLUNAS }
  })
  return repartir(colunas, letras).map(parte => celulas.map(linha => parte.map(({ lugar }) => linha[lugar] ?? '')))
}

/** A person's table, whose first row may be its heading. */
export function tabelas(linhas: Paragrafo[], letras: number) {
  const temTitulos = linhas[0]!.tipo === 'th'
  return repartirLinhas(linhas, letras).map(parte => {
    const titulos = temTitulos ? parte[0]! : []
    const corpo = temTitulos ? parte.slice(1) : parte
    const cabeca = html`<thead><tr>${titulos.map(titulo => html`<th>${emLinha(titulo)}</th>`)}</tr></thead>`
    // a phone shows the headings beside the cells
    const celula = (texto: string, i: number) =>
      html`<td data-titulo="${titulos[i]}"><span>${emLinha(texto)}</span></td>`
    return html`<table>${temTitulos && cabeca}<tbody>${corpo.map(linha => html`<tr>${linha.map(celula)}</tr>`)}</tbody></table>`
  })
}
