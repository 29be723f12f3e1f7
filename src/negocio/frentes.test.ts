import assert from 'node:assert/strict'
import { test } from 'node:test'
import { FRENTES, frenteDe, IDS_DAS_FRENTES } from './frentes.ts'

test('a front is found by its exact id only', () => {
  assert.deepEqual(IDS_DAS_FRENTES.map(frenteDe), [...FRENTES])
  for (const id of ['outro', 'VENDAS', undefined, null]) assert.equal(frenteDe(id), null)
})
