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
  ['nothing when two other sources have the name', { source: 'contexto' }, 'Plano', undefined],
  ['a note of another source by its path', { source: 'notas' }, 'contexto/minha-oferta', 'c'],
  ["the graph's choice before a note of that name", { source: 'notas', linkTargets: { Plano: 'c' } }, 'Plano', 'c'],
  ['nothing where the graph found nothing', { source: 'notas', linkTargets: { Oferta: null } }, 'Oferta', undefined],
  ['a note by its URL-encoded address', { source: 'notas', linkTargets: { 'ação.md': 'a' } }, 'a%C3%A7%C3%A3o.md', 'a'],
  ['nothing for a name without letters', { source: 'notas' }, '🎉', undefined],
  ['nothing for the folder of a note whose name has no letters', { source: 'notas' }, 'rascunhos', undefined],
  ['nothing for an address with invalid encoding', { source: 'notas' }, '%E0%A4%A', undefined],
  ['nothing for a property name that every object has', { source: 'notas', linkTargets: {} }, 'constructor', undefined],
] as const)
  test(`a link finds ${caso}`, () => assert.equal(acharDestino(leitora, alvo)?.id, esperado))
