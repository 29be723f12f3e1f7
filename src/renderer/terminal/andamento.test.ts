import assert from 'node:assert/strict'
import { test } from 'node:test'
import { criarAndamento } from './andamento.ts'

test('after a search of the person’s own Claude the brain shows again what the AI does by then', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const modos: string[] = []
  const { window } = globalThis
  t.after(() => Object.assign(globalThis, { window }))
  Object.assign(globalThis, { window: { __brain: { fx: { mode: (modo: string) => modos.push(modo) } } } })

  const { setAiLook, mostrarBusca } = criarAndamento(() => undefined)
  mostrarBusca()
  t.mock.timers.tick(6000)
  mostrarBusca()
  t.mock.timers.tick(6000)
  assert.deepEqual(modos.splice(0), ['working', 'working'])
  setAiLook('waiting')
  t.mock.timers.tick(6000)
  assert.deepEqual(modos, ['waiting', 'waiting'])
})
