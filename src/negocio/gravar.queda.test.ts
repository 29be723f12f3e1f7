import assert from 'node:assert/strict'
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout as esperar } from 'node:timers/promises'
import { pastaTemporaria } from '../../testes/pasta-temporaria.ts'
import { gravarJson } from './gravar.ts'

async function reescreverSemParar(arquivo: string) {
  process.once('disconnect', () => process.exit())
  for (let n = 1; ; n++) await gravarJson(arquivo, { n, texto: 'x'.repeat(300_000), fim: n })
}

// this file is also the program that the test starts and kills
const registro = process.env.REGISTRO_A_REESCREVER
if (registro) reescreverSemParar(registro)
else
  test('a process killed while writing leaves a record that parses', async () => {
    const arquivo = join(await pastaTemporaria(), 'registro.json')
    const env = { ...process.env, REGISTRO_A_REESCREVER: arquivo }
    for (let vez = 0; vez < 15; vez++) {
      await rm(arquivo, { force: true })
      const filho = fork(__filename, { env })
      while (!existsSync(arquivo)) await esperar(5)
      await esperar(vez * 3)
      filho.kill('SIGKILL')
      await once(filho, 'exit')
      const { n, fim } = JSON.parse(await readFile(arquivo, 'utf8'))
      assert.equal(n, fim)
    }
  })
