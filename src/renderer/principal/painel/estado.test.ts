import assert from 'node:assert/strict'
import { test } from 'node:test'
import { comOPeriodo, situacaoDoPainel } from './estado.ts'

const HORA = 3_600_000

test('an old or failed reading is told before the figures are believed', () => {
  const ha = (horas: number) => ({ atualizado: new Date(Date.now() - horas * HORA).toISOString() })
  const auto = { vivo: false }
  const casos: [
    Parameters<typeof situacaoDoPainel>[0],
    texto: string,
    alerta: string,
    nivel: string,
    stale: boolean,
  ][] = [
    [{ data: ha(2), auto }, 'atualizado há 2 h pelo seu Claude', '', '', false],
    [{ data: ha(35.99), auto }, 'atualizado há 2 dias pelo seu Claude', '', '', false],
    [{ data: ha(36.02), auto }, 'atualizado há 2 dias pelo seu Claude', 'números desatualizados', 'aviso', true],
    [{ data: { atualizado: 'ontem' }, auto }, '', '', '', false],
    [{ data: {}, auto }, '', '', '', false],
    [{ data: null, auto }, '', 'painel ainda sem números', 'aviso', false],
    [{ data: null, auto: null }, '', '', '', false],
    [{ data: ha(2), auto, offline: true }, 'atualizado há 2 h', 'o servidor do app não respondeu', 'erro', true],
    [
      { data: ha(2), auto, erro: 'o painel veio com problema (x)' },
      'atualizado há 2 h',
      'o painel veio com problema (x)',
      'erro',
      true,
    ],
    [{ data: { exemplo: true }, auto, offline: true }, 'dados de exemplo', '', '', false],
  ]
  for (const [estado, texto, alerta, nivel, stale] of casos) {
    const situacao = situacaoDoPainel(estado)
    assert.deepEqual([situacao.texto, situacao.alerta, situacao.nivel, situacao.stale], [texto, alerta, nivel, stale])
  }
})

test('only figures up to now are called those of the last days', () => {
  const agora = new Date('2026-12-25T12:00:00')
  const casos: [inicio: string, fim: string, dias: number, titulo: string, linha: string][] = [
    ['2026-11-26', '2026-12-25', 30, 'Entrou · últimos 30 dias', 'Tudo nos últimos 30 dias'],
    ['2026-12-18', '2026-12-24', 7, 'Entrou · últimos 7 dias', 'Tudo nos últimos 7 dias'],
    ['2026-08-18', '2026-09-16', 30, 'Entrou · 18/08 a 16/09', 'Tudo de 18/08 a 16/09'],
    ['2026-12-25', '2026-12-25', 1, 'Entrou · em 25/12', 'Tudo em 25/12'],
  ]
  for (const [janelaInicio, janelaFim, janelaDias, titulo, linha] of casos) {
    const dizer = (texto: string) => comOPeriodo(texto, { data: { janelaInicio, janelaFim, janelaDias } }, agora)
    assert.equal(dizer('Entrou · últimos 30 dias'), titulo)
    assert.equal(dizer('Tudo nos últimos 30 dias'), linha)
  }
  for (const texto of ['Tudo nos últimos 30 dias', 'Tudo · últimos 30 dias'])
    assert.equal(comOPeriodo(texto, { data: {} }, agora), 'Tudo')
})
