import assert from 'node:assert/strict'
import { test } from 'node:test'
import { criarDesktop } from '../../../testes/desktop-falso.ts'
import { criarJanelas } from './janelas.ts'

const GRANDE = { width: 2560, height: 1400 }
/** A common notebook's, at 125 % and with the task bar. */
const PEQUENA = { width: 1093, height: 574 }

test('a window is no larger than the screen that it opens on', () => {
  const ficha = { width: 880, height: 900, minWidth: 600, minHeight: 620 }
  const casos = [
    [GRANDE, {}, [1440, 900, 1024, 680]],
    [PEQUENA, {}, [1093, 574, 1024, 574]],
    [PEQUENA, ficha, [880, 574, 600, 574]],
  ] as const
  for (const [workAreaSize, pedidas, esperadas] of casos) {
    const { shell, janelas } = criarDesktop({ pasta: '/' })
    const screen = { getPrimaryDisplay: () => ({ workAreaSize }) }
    const partida = { verificar: false, tamanho: null }
    const { abrir } = criarJanelas({ shell: { ...shell, screen }, titulo: 'App', partida, abrirDeNovo() {}, log() {} })
    abrir('/', pedidas)
    const { width, height, minWidth, minHeight } = janelas[0]!.opcoes
    assert.deepEqual([width, height, minWidth, minHeight], esperadas)
  }
})
