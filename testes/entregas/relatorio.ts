import { emReais, formatoDosValores, interpretarValor } from '../../src/financeiro/dinheiro-datas.ts'
import type { Tabela } from '../../src/motor/documentos/planilha.ts'
import { html } from '../../src/renderer/comum/html.ts'
import { contar } from '../../src/renderer/comum/texto.ts'
import { documento, estiloDe, type Marca } from './comum.ts'

interface Coluna {
  nome: string
  lugar: number
  /** In cents, a figure for each row; null when the column holds something else. */
  valores: (number | null)[] | null
  /** How its cells write a figure. */
  escrever(valor: number): string
  /** Its figures are money, or have cents. */
  comCentavos: boolean
}

const MAIORES = 8
const centavos = new Intl.NumberFormat('pt-BR', { minimumFractionDigits: 2 })
const inteiros = new Intl.NumberFormat('pt-BR')

/** Exact to the last figure: sums are made in whole cents. */
const somar = (valores: (number | null)[]) => valores.reduce<number>((soma, valor) => soma + (valor ?? 0), 0)

function lerColuna({ linhas }: Tabela, nome: string, lugar: number): Coluna {
  const celulas = linhas.map(linha => linha[lugar]!)
  const cheias = celulas.filter(Boolean)
  const lidas = cheias.map(interpretarValor)
  const ehNumero = cheias.length > 0 && lidas.every(Boolean) && !/c[óo]digo|cpf|telefone|\bid\b/i.test(nome)
  if (!ehNumero) return { nome, lugar, valores: null, escrever: String, comCentavos: false }
  const formato = formatoDosValores(cheias)
  const valores = celulas.map(celula => {
    const lida = interpretarValor(celula)
    return lida && (lida.negativo ? -1 : 1) * lida[formato]!
  })
  const moeda = cheias.some(celula => celula.includes('R$')) ? 'R$ ' : ''
  const comCentavos = moeda !== '' || cheias.some(celula => /[.,]\d{1,2}$/.test(celula))
  const escrita = comCentavos ? centavos : inteiros
  return { nome, lugar, valores, escrever: valor => moeda + escrita.format(emReais(valor)), comCentavos }
}

/** The largest shares of the main figure, by the first column of words. */
function barras(tabela: Tabela, rotulo: Coluna, principal: Coluna) {
  const somas = new Map<string, number>()
  for (const [i, linha] of tabela.linhas.entries()) {
    const nome = linha[rotulo.lugar] || 'Sem nome'
    somas.set(nome, (somas.get(nome) ?? 0) + (principal.valores![i] ?? 0))
  }
  const maiores = [...somas].sort((a, b) => b[1] - a[1]).slice(0, MAIORES)
  const maior = Math.max(1, maiores[0]![1])
  return html`<section><h2>${principal.nome} por ${rotulo.nome.toLowerCase()}</h2><ul class="barras">${maiores.map(
    ([nome, soma]) =>
      html`<li><span>${nome}</span><i><b style="width:${Math.max(0, (100 * soma) / maior).toFixed(2)}%"></b></i><em>${principal.escrever(soma)}</em></li>`,
  )}</ul></section>`
}

/** The figures of a sheet: its sums, its largest shares and all of its rows. */
export function montarRelatorio(tabela: Tabela, marca: Marca, titulo: string) {
  const colunas = tabela.colunas.map((nome, i) => lerColuna(tabela, nome, i))
  const numeros = colunas.filter(({ valores }) => valores)
  const rotulo = colunas.find(({ valores, lugar }) => !valores && !/^(data|dia)\b/i.test(tabela.colunas[lugar]!))
  const principal = numeros.findLast(({ comCentavos }) => comCentavos) ?? numeros.at(-1)
  const classe = ({ valores }: Coluna) => (valores ? 'n' : '')
  const corpo = html`
<header><p>${marca.nome}</p><h1>${titulo}</h1><p>${contar(tabela.linhas.length, 'linha', 'linhas')} da planilha</p></header>
<dl>${numeros.map(
    coluna => html`<div><dt>${coluna.nome}</dt><dd>${coluna.escrever(somar(coluna.valores!))}</dd></div>`,
  )}</dl>
${rotulo && principal ? barras(tabela, rotulo, principal) : ''}
<section><h2>Todas as linhas</h2><table>
<thead><tr>${colunas.map(coluna => html`<th class="${classe(coluna)}">${coluna.nome}</th>`)}</tr></thead>
<tbody>${tabela.linhas.map(
    linha => html`<tr>${colunas.map(coluna => html`<td class="${classe(coluna)}">${linha[coluna.lugar]}</td>`)}</tr>`,
  )}</tbody>
<tfoot><tr>${colunas.map(
    (coluna, i) =>
      html`<td class="${classe(coluna)}">${coluna.valores ? coluna.escrever(somar(coluna.valores)) : i === 0 && 'Total'}</td>`,
  )}</tr></tfoot></table></section>`
  return { titulo, html: documento(titulo, estiloDe('relatorio', marca), corpo) }
}
