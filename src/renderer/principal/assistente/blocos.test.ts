import assert from 'node:assert/strict'
import { test } from 'node:test'
import { marked } from 'marked'
import { medir } from './blocos.ts'

const TEXTO = `Olá.

# Título
1. um

2. dois
   - dentro

     ainda dentro
3. três

Outro título
------------

| a | b |
|---|---|
| 1 | 2 |
| 3 | 4 |
| 5 | 6

\`\`\`js
const lista = [1]

// # não é título
\`\`\`
> citação
continua

* a
* b

  c

fim\r
de linha`

/** A text as a page that gets it letter by letter converts it, and the most that was converted at once. */
function crescer(texto: string) {
  let html = ''
  let resto = ''
  let partes = 0
  let maior = 0
  for (const letra of texto) {
    resto += letra
    maior = Math.max(maior, resto.length)
    const { pronto, visivel, cabeca } = medir(resto)
    assert.doesNotMatch(marked.parse(resto.slice(0, visivel), { async: false }), /<p>\||<h2>(?!Outro título<)/)
    if (!pronto) continue
    html += marked.parse(resto.slice(0, pronto))
    resto = cabeca + resto.slice(pronto)
    partes++
  }
  html += marked.parse(resto)
  // a table that goes on comes with its head again
  const deNovo = /<\/tbody><\/table>\n<table>\n<thead>.*?<\/thead>\n(<tbody>|<\/table>)/gs
  return { html: html.replace(deNovo, (_, fim) => (fim === '<tbody>' ? '' : `</tbody>${fim}`)), partes, resto, maior }
}

test('a text that grows letter by letter is cut only where its look is settled', () => {
  const { html, partes, resto } = crescer(TEXTO)
  assert.equal(html, marked.parse(TEXTO))
  assert.ok(partes > 5 && resto.length < 40, `${partes} parts, ${resto.length} letters left`)
})

test('of a table only the last row is converted again, however long it is', () => {
  const linhas = Array.from({ length: 200 }, (_, i) => `| ${i} | x |\n`).join('')
  const tabela = `Antes\n\n| a | b |\n|---|---|\n${linhas}\nDepois`
  const { html, maior } = crescer(tabela)
  assert.equal(html, marked.parse(tabela))
  assert.ok(maior < 60, `${maior} letters at once`)
})
