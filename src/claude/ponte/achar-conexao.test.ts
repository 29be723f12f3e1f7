import assert from 'node:assert/strict'
import fs from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { pastaTemporaria, semear } from '../../../testes/pasta-temporaria.ts'
import { falha } from '../../../testes/sistema-falho.ts'
import { acharConexao } from './achar-conexao.ts'

test('a connection file that is held for an instant, as one just written, does not make the app a closed one', async t => {
  const pasta = await pastaTemporaria()
  await semear(pasta, { 'conexao-claude.json': '{"porta":1,"token":"t"}' })
  const ler = fs.readFileSync
  let vezes = 0
  t.mock.method(fs, 'readFileSync', (...dados: Parameters<typeof ler>) => {
    if (++vezes < 3) throw falha('EBUSY')
    return ler(...dados)
  })
  assert.equal(acharConexao({ PRODUTO_CONEXAO: join(pasta, 'conexao-claude.json') })?.porta, 1)
})
