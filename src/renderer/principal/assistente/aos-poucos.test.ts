import assert from 'node:assert/strict'
import { test } from 'node:test'
import { aosPoucos } from './aos-poucos.ts'

test('a burst is handled in its order, a little at a time', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  let agora = 0
  t.mock.method(performance, 'now', () => agora)
  const feitos: number[] = []
  const receber = aosPoucos((item: number) => {
    feitos.push(item)
    agora += 1.5
  })
  for (let i = 0; i < 8; i++) receber(i)
  assert.deepEqual(feitos, [0])
  t.mock.timers.tick(16)
  assert.deepEqual(feitos, [0, 1, 2, 3])
  for (let vez = 0; vez < 2; vez++) t.mock.timers.tick(16)
  assert.deepEqual(feitos, [0, 1, 2, 3, 4, 5, 6, 7])
  t.mock.timers.tick(16)
  receber(8)
  assert.equal(feitos.at(-1), 8)
})
