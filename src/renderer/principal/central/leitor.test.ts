import assert from 'node:assert/strict'
import { test } from 'node:test'
import { criarLeitor } from './leitor.ts'

/** A reader whose answers come when the test says so. */
function montar() {
  const pedidos: { empresa: string; responder(valor: string | Error): Promise<void> }[] = []
  const lidas: (string | null)[] = []
  const mesa = { empresa: '' }
  const leitor = criarLeitor<string>({
    empresa: () => mesa.empresa,
    pedir: empresa =>
      new Promise((cumprir, falhar) => {
        const responder = async (valor: string | Error) => {
          if (valor instanceof Error) falhar(valor)
          else cumprir(valor)
          await new Promise(setImmediate)
        }
        pedidos.push({ empresa, responder })
      }),
    aoLer(resposta) {
      lidas.push(resposta)
      return resposta !== null
    },
  })
  return { mesa, leitor, pedidos, lidas }
}

test('however many ask, one reading runs and one more follows; one that failed is tried again', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const { leitor, pedidos, lidas } = montar()
  for (let i = 0; i < 5; i++) leitor.ler()
  assert.equal(pedidos.length, 1)
  await pedidos[0]!.responder('um')
  assert.equal(pedidos.length, 2)
  await pedidos[1]!.responder(new Error('no answer'))
  assert.deepEqual([pedidos.length, lidas], [2, ['um', null]])
  leitor.parar()
  t.mock.timers.tick(30_000)
  await pedidos[2]!.responder('três')
  t.mock.timers.tick(60_000)
  assert.deepEqual([pedidos.length, lidas], [3, ['um', null, 'três']])
})

test('an answer that comes late for another company is dropped, and whoever waits gets the right one', async () => {
  const { mesa, leitor, pedidos, lidas } = montar()
  const lida = leitor.ler()
  mesa.empresa = 'escola'
  await pedidos[0]!.responder('aberta')
  assert.deepEqual([pedidos[1]!.empresa, lidas], ['escola', []])
  await pedidos[1]!.responder('escola')
  await lida
  assert.deepEqual([pedidos.length, lidas], [2, ['escola']])
})

test('news that come in a row share a reading, two seconds after the last one ended', async t => {
  t.mock.timers.enable({ apis: ['setTimeout', 'Date'] })
  const { leitor, pedidos } = montar()
  leitor.ler()
  await pedidos[0]!.responder('um')
  t.mock.timers.tick(500)
  for (let i = 0; i < 5; i++) leitor.lerLogo()
  t.mock.timers.tick(1499)
  assert.equal(pedidos.length, 1)
  t.mock.timers.tick(1)
  assert.equal(pedidos.length, 2)
  await pedidos[1]!.responder('dois')
  leitor.lerLogo()
  leitor.parar()
  t.mock.timers.tick(5000)
  assert.equal(pedidos.length, 2)
})
