import assert from 'node:assert/strict'
import { test } from 'node:test'
import { comSuporte } from './suporte.ts'

test('whoever is sent to support reads where that is, once and right after the sentence', () => {
  const ONDE = 'O suporte do app atende em ajuda@exemplo.com.'
  const casos: [texto: string, dito: string][] = [
    ['Tente de novo; se continuar, fale com o suporte.', `Tente de novo; se continuar, fale com o suporte. ${ONDE}`],
    [
      'Fale com o suporte para arrumar a pasta.\n\nDetalhe: x.',
      `Fale com o suporte para arrumar a pasta. ${ONDE}\n\nDetalhe: x.`,
    ],
    [`Fale com o suporte. ${ONDE}`, `Fale com o suporte. ${ONDE}`],
    ['Esta página foi bloqueada pelo suporte.', 'Esta página foi bloqueada pelo suporte.'],
  ]
  for (const [texto, dito] of casos) assert.equal(comSuporte(texto, 'ajuda@exemplo.com'), dito)
  assert.equal(comSuporte('Fale com o suporte.', ''), 'Fale com o suporte.')
})
