import assert from 'node:assert/strict'
import { test } from 'node:test'
import { umaPorVez } from './janela.ts'

test('whoever asks during a reading gets one more after it, also when the first failed', async () => {
  const leituras: { acabar(): void; falhar(erro: Error): void }[] = []
  const ler = umaPorVez(() => new Promise<void>((acabar, falhar) => leituras.push({ acabar, falhar })))
  const primeira = ler()
  await Promise.all([ler(), ler()])
  assert.equal(leituras.length, 1)
  leituras[0]!.acabar()
  await new Promise(setImmediate)
  assert.equal(leituras.length, 2)
  leituras[1]!.falhar(new Error('held'))
  await assert.rejects(primeira, /held/)
  void ler()
  assert.equal(leituras.length, 3)
})
