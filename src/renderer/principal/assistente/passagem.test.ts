import assert from 'node:assert/strict'
import { test } from 'node:test'
import { passagemDepois } from './passagem.ts'

test('what the person leaves of an offered text is found, wherever they write', () => {
  const OFERTA = 'Use o Analista para '
  for (const [proprio, agora, sobra] of [
    ['', `${OFERTA}somar`, OFERTA],
    ['', `Oi. ${OFERTA}`, OFERTA],
    ['', 'Use o Analista: some', 'Use o Analista'],
    ['', 'Peça ao Analista para ', 'o Analista para '],
    ['', 'Quanto vendi?', ''],
    ['', '', ''],
    ['Meu texto. ', `Outro. ${OFERTA}`, OFERTA],
    ['Meu texto. ', 'Meu texto. ', ''],
    ['Meu texto. ', 'Meu texto. Some.', ''],
  ] as const) {
    const antes = proprio + OFERTA
    const [de, ate] = passagemDepois([proprio.length, antes.length], antes, agora)
    assert.equal(agora.slice(de, ate), sobra, agora)
  }
})
