import assert from 'node:assert/strict'
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout as esperar } from 'node:timers/promises'
import { pastaTemporaria } from '../../../testes/pasta-temporaria.ts'
import { desfazerNota } from './desfazer.ts'
import { criarNotaDeContexto, substituirContexto } from './substituir.ts'

async function trocarSemParar(pasta: string) {
  process.once('disconnect', () => process.exit())
  for (let n = 1; ; n++) {
    await substituirContexto(pasta, 'voz', `texto ${n}`)
    await criarNotaDeContexto(pasta, 'nova', `texto ${n}`)
  }
}

// this file is also the program that the test starts and kills
const pastaDoFilho = process.env.PASTA_A_ESCREVER
if (pastaDoFilho) trocarSemParar(pastaDoFilho)
else
  test("a note that was being saved when the app was killed is still the Claude's, and its change can be undone", async () => {
    for (let vez = 0; vez < 20; vez++) {
      const pasta = await pastaTemporaria()
      const ler = () => readFile(join(pasta, 'contexto/voz.md'), 'utf8')
      for (const texto of ['a', 'b']) await substituirContexto(pasta, 'voz', texto)
      const filho = fork(__filename, { env: { ...process.env, PASTA_A_ESCREVER: pasta } })
      while ((await ler()) === 'b') await esperar(2)
      await esperar(5 + vez)
      filho.kill('SIGKILL')
      await once(filho, 'exit')
      const ficou = await ler()
      await desfazerNota(pasta, { rel: 'contexto/voz.md', substituiu: true })
      assert.notEqual(await ler(), ficou)
      const notas = await readdir(join(pasta, 'contexto'))
      for (const nota of notas.filter(nome => nome.endsWith('.md')))
        assert.equal((await substituirContexto(pasta, nota.slice(0, -3), 'depois')).antes, 'nota gravada pelo Claude')
    }
  })
