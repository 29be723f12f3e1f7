import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fonteDeTexto } from '../src/motor/documentos/fonte.ts'
import { tabelaDeCsv } from '../src/motor/documentos/planilha.ts'
import { cabeNoBoletim } from './entregas/boletim.ts'
import { montarEbook } from './entregas/ebook.ts'
import { montarRelatorio } from './entregas/relatorio.ts'

const MARCA = { nome: 'Ateliê' }
const ebookDe = async (texto: string) => montarEbook((await fonteDeTexto(texto)).paragrafos, MARCA).html

test('the chart of a report divides its main figure by the first words that come back', async () => {
  const casos: [linhas: string[], barras: RegExp | null][] = [
    [
      [
        'Código;Moeda;Data;Produto;Valor',
        'A1;BRL;01/11/2026;Bolo;R$ 2,00',
        'A2;BRL;01/11/2026;Pão;R$ 9,00',
        'A3;BRL;02/11/2026;Bolo;R$ 3,00',
      ],
      /Valor por produto.+R\$ 9,00.+R\$ 5,00/s,
    ],
    [['Código;Valor', 'A1;R$ 2,00', 'A2;R$ 3,00'], null],
  ]
  for (const [linhas, barras] of casos) {
    const { html } = montarRelatorio((await tabelaDeCsv(linhas.join('\n'))).tabela, MARCA, 'Vendas')
    const grafico = /<section><h2>(Valor por .+?)<\/section>/s.exec(html)?.[1]
    if (barras) assert.match(grafico!, barras)
    else assert.equal(grafico, undefined)
  }
})

test('a chapter is numbered once, by its author if they did', async () => {
  const casos: [string, string[]][] = [
    ['## Massa\n\na\n\n## Forno', ['01 Massa', '02 Forno']],
    ['## Abertura\n\na\n\n## 1. Massa\n\n## 2) Forno', ['Abertura', '01 Massa', '02 Forno']],
  ]
  for (const [texto, indice] of casos) {
    const itens = (await ebookDe(`# Guia\n\n${texto}`)).matchAll(/<li><b>(\d*)<\/b><a href="#c\d">(.+?)<\/a>/g)
    assert.deepEqual(
      [...itens].map(([, numero, nome]) => `${numero} ${nome}`.trim()),
      indice,
    )
  }
})

test('what Markdown marks is drawn, and cells stay below their headings', async () => {
  const corpo = await ebookDe('Use `a*b`.\n\n- [x] Feito\n- [ ] Falta\n\n| | Valor |\n|---|---|\n| Bolo | R$ 60 |')
  assert.match(
    corpo,
    /<p>Use <code>a\*b<\/code>\.<\/p><ul><li class="feita">Feito<\/li><li class="a-fazer">Falta<\/li>/,
  )
  assert.match(corpo, /<tr><th><\/th><th>Valor<\/th><\/tr>/)
})

test('a table too wide for its sheet goes on in another, which begins with the first column again', async () => {
  const meses = ['Janeiro', 'Fevereiro', 'Março', 'Abril', 'Maio', 'Junho', 'Julho', 'Agosto', 'Setembro']
  const linhas = [['Conta', ...meses], Array(10).fill('---'), ['Luz', ...Array(9).fill('R$ 1.297,00')]]
  const corpo = await ebookDe(linhas.map(celulas => `| ${celulas.join(' | ')} |`).join('\n'))
  const cabecas = corpo.match(/<thead>.+?<\/thead>/g)!.map(cabeca => cabeca.match(/[^<>]+(?=<\/th>)/g)!)
  assert.deepEqual(
    cabecas.map(([primeira]) => primeira),
    ['Conta', 'Conta'],
  )
  assert.deepEqual(
    cabecas.flatMap(([, ...outras]) => outras),
    meses,
  )
})

test('a bulletin takes what a sheet holds', async () => {
  const linhas = (quantas: number) =>
    '| 1 | Massas e pontos do forno | Ana Beatriz | Terça, 18h30 | R$ 1.297,00 |\n'.repeat(quantas)
  const casos: [string, boolean][] = [
    [linhas(16), true],
    [linhas(30), false],
    [`[Inscreva-se](https://example.com/${'a'.repeat(5000)})`, true],
    ['Uma frase de dez palavras, que ocupa quase duas linhas inteiras. '.repeat(50), false],
  ]
  for (const [texto, cabe] of casos) {
    const { paragrafos } = await fonteDeTexto(`# Agenda\n\nA chamada.\n\n${texto}`)
    assert.equal(cabeNoBoletim(paragrafos, MARCA), cabe, texto.slice(0, 50))
  }
})
