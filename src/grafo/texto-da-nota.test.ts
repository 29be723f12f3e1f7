import assert from 'node:assert/strict'
import { test } from 'node:test'
import { resumir } from './texto-da-nota.ts'

test('a summary is prose: without titles, empty tables, code and the marks of lists, of empty ones too', () => {
  const nota = `# Metas

| Pessoa | Papel |
| ------ | ----- |
|        |       |

- Número de hoje:
-
  1. [x] **Vender** [mais](plano.md)
2) em [[loja|casa]] ![][image1]

[image1]: <data:image/png;base64,iVBORw0KGgo=>

\`\`\`
código
\`\`\`
`
  assert.equal(resumir(nota), 'Número de hoje: Vender mais em casa')
})

test('pictures and what an export wrote as HTML are no part of a summary, and a word in angle brackets is', () => {
  const nota =
    '> [!tip]+ Recado\n\n<iframe src="https://a.example"></iframe><aside>\n💡 Olá, <nome>\n</aside>\n\n![Foto](a%20b/foto.png) ![[foto.png]]<p><img src="">É <b>já</b>.</p>&nbsp;'
  assert.equal(resumir(nota), 'Recado 💡 Olá, nome É já.')
})

test('the summary of a table is what its rows say', () => {
  const linhas = [
    '# Preços',
    '',
    '| Item | Valor |',
    '|:-----|------:|',
    '| Confeitaria | R$ 60 |',
    '| [[bolo\\|Bolo]] | - |',
  ]
  for (const quebra of ['\n', '\r\n']) assert.equal(resumir(linhas.join(quebra)), 'Confeitaria R$ 60 Bolo -')
  assert.equal(resumir('| Confeitaria | R$ 60 |'), 'Confeitaria R$ 60')
})
