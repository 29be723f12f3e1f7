import assert from 'node:assert/strict'
import { test } from 'node:test'
import { limpoDaAgenda, limpoDaFicha, limpoDaIdentidade, limpoDasSolucoes, limpoDoGoogle } from './limpeza.ts'

test('each record cleans outside text in its own way', () => {
  const regras = [limpoDaAgenda, limpoDaIdentidade, limpoDaFicha, limpoDasSolucoes, limpoDoGoogle]
  const casos: [
    entrada: unknown,
    maximo: number,
    agenda: string,
    identidade: string,
    ficha: string,
    solucoes: string,
    google: string,
  ][] = [
    ['  um\r\n\tdois  ', 40, 'um dois', 'um dois', 'um dois', 'um dois', 'um dois'],
    ['a\u200Bb\u202Ec', 40, 'a b c', 'abc', 'a\u200Bb\u202Ec', 'a b c', 'abc'],
    ['a\x07b', 40, 'a b', 'a b', 'a b', 'a b', 'ab'],
    ['😀😀😀', 2, '😀😀', '😀😀', '😀', '😀😀', '😀'],
    ['a😀', 2, 'a😀', 'a😀', 'a', 'a😀', 'a'],
    ['dois um', 5, 'dois', 'dois', 'dois', 'dois', 'dois'],
    [`${' '.repeat(40)}fim`, 5, '', 'fim', 'fim', 'fim', 'fim'],
    [42, 5, '', '', '', '', ''],
  ]
  for (const [entrada, maximo, ...esperado] of casos)
    assert.deepEqual(
      regras.map(limpo => limpo(entrada, maximo)),
      esperado,
      JSON.stringify(entrada),
    )
})
