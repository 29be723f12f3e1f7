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

test('a text that grows letter by letter is cut only where its look is settled', () => {
  let prontos = ''
  let resto = ''
  let partes = 0
  for (const letra of TEXTO) {
    resto += letra
    const { pronto, visivel } = medir(resto)
    assert.doesNotMatch(marked.parse(resto.slice(0, visivel), { async: false }), /<p>\|/)
    if (!pronto) continue
    prontos += marked.parse(resto.slice(0, pronto))
    resto = resto.slice(pronto)
    partes++
  }
  assert.equal(prontos + marked.parse(resto), marked.parse(TEXTO))
  assert.ok(partes > 5 && resto.length < 40, `${partes} parts, ${resto.length} letters left`)
})
