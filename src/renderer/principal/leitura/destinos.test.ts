import assert from 'node:assert/strict'
import { test } from 'node:test'
import { criarDestinos } from './destinos.ts'

const nota = (id: string, source: string, title: string, relativePath = '') => ({
  id,
  source,
  title,
  slug: id,
  relativePath,
})
const notas = new Map(
  [
    nota('a', 'notas', 'Plano'),
    nota('b', 'decisoes', 'Plano'),
    nota('c', 'contexto', 'Oferta', 'contexto/Minha oferta.md'),
    { ...nota('d', 'rascunhos', '🚀', 'rascunhos/🚀.md'), slug: '' },
  ].map(n => [n.id, n]),
)
const acharDestino = criarDestinos(notas)

for (const [caso, leitora, alvo, esperado] of [
  ["its own source's note", { source: 'decisoes' }, 'plano.md', 'b'],
  ['none of two from a third source', { source: 'contexto' }, 'Plano', undefined],
  ['the only one, by its path', { source: 'notas' }, 'contexto/minha-oferta', 'c'],
  ["the graph's decision first", { source: 'notas', linkTargets: { Plano: 'c' } }, 'Plano', 'c'],
  ['nothing where the graph found nothing', { source: 'notas', linkTargets: { Oferta: null } }, 'Oferta', undefined],
  ['an address that the page encoded', { source: 'notas', linkTargets: { 'ação.md': 'a' } }, 'a%C3%A7%C3%A3o.md', 'a'],
  ['no name without letters', { source: 'notas' }, '🎉', undefined],
  ['no folder in place of such a name', { source: 'notas' }, 'rascunhos', undefined],
  ['a spoiled address', { source: 'notas' }, '%E0%A4%A', undefined],
  ['a name that every object has', { source: 'notas', linkTargets: {} }, 'constructor', undefined],
] as const)
  test(`a link finds ${caso}`, () => assert.equal(acharDestino(leitora, alvo)?.id, esperado))
