import assert from 'node:assert/strict'
import { EventEmitter } from 'node:events'
import { test } from 'node:test'
import type { Janela } from '../../plataforma/contrato.ts'
import { criarPagina } from './pagina.ts'

test('a page that hangs is given up after 20 s, named once, and not asked again', async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const erros: string[] = []
  let perguntas = 0
  const webContents = Object.assign(new EventEmitter(), {
    isLoading: () => true,
    capturePage: () => new Promise(() => {}),
    executeJavaScript() {
      perguntas++
      return new Promise(() => {})
    },
  })
  const pagina = criarPagina({ webContents } as unknown as Janela, linha => erros.push(linha))
  const message = 'a página não respondeu em 20 s'
  const carga = pagina.carregada()
  t.mock.timers.tick(20_000)
  await carga
  assert.deepEqual(erros, [])
  const primeira = assert.rejects(
    pagina.executar(() => true),
    { message },
  )
  t.mock.timers.tick(19_999)
  assert.deepEqual(erros, [])
  t.mock.timers.tick(1)
  await primeira
  await assert.rejects(
    pagina.executar(() => true),
    { message },
  )
  assert.equal(await pagina.perguntarAte(() => true, { vezes: 80, pausa: 500 }), 0)
  await pagina.capturar('imagem.png')
  assert.deepEqual([perguntas, erros], [1, [message]])
})

test("a page that hangs while its picture is taken doesn't end the run", async t => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const erros: string[] = []
  const webContents = Object.assign(new EventEmitter(), { capturePage: () => new Promise(() => {}) })
  const pagina = criarPagina({ webContents } as unknown as Janela, linha => erros.push(linha))
  const captura = pagina.capturar('imagem.png')
  t.mock.timers.tick(20_000)
  await captura
  assert.deepEqual(erros, ['a captura da tela não voltou em 20 s'])
})
