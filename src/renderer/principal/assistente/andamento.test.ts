import assert from 'node:assert/strict'
import { test } from 'node:test'
import { criarAndamento } from './andamento.ts'

test("shows the AI's status when the brain starts, and again after a search", t => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const modos: string[] = []
  const pagina = Object.assign(new EventTarget(), { __brain: {} })
  const { window } = globalThis
  t.after(() => Object.assign(globalThis, { window }))
  Object.assign(globalThis, { window: pagina })

  const { setAiLook, mostrarBusca } = criarAndamento(() => undefined)
  setAiLook('waiting')
  pagina.__brain = { fx: { mode: (modo: string) => modos.push(modo) } }
  pagina.dispatchEvent(new Event('cerebro:pronto'))
  assert.deepEqual(modos.splice(0), ['waiting'])

  mostrarBusca()
  t.mock.timers.tick(6000)
  mostrarBusca()
  t.mock.timers.tick(6000)
  assert.deepEqual(modos.splice(0), ['working', 'working'])
  setAiLook('idle')
  t.mock.timers.tick(6000)
  assert.deepEqual(modos, ['idle', 'idle'])
})
