import assert from 'node:assert/strict'
import { test } from 'node:test'
import { variaveisDaVez } from './variaveis.ts'

test("skips the first run's steps after a restart into another company", () => {
  const variaveis = {
    PRODUTO_VERIFICAR_SAIDA: 'a.json',
    PRODUTO_VERIFICAR_ENTRAR: 'nova',
    PRODUTO_CAPTURA_REABERTO: 'a.png',
    PRODUTO_CAPTURA: 'b.png',
    PRODUTO_VERIFICAR_GRUPO_ADICIONAR: '{}',
  }
  const { PRODUTO_CAPTURA: _, PRODUTO_VERIFICAR_GRUPO_ADICIONAR: __, ...resto } = variaveis
  assert.deepEqual(variaveisDaVez({ variaveis, reaberto: true }), resto)
  assert.deepEqual(variaveisDaVez({ variaveis, reaberto: false }), variaveis)
})
