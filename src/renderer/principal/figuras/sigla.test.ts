import assert from 'node:assert/strict'
import { test } from 'node:test'
import { siglaDaEmpresa } from './sigla.ts'
import { tintaSobre } from './tinta.ts'

test('a company without a logo shows its initials, in an ink that its colour bears', () => {
  const siglas = {
    'Padaria da Ana': 'PA',
    'Loja X (matriz)': 'LX',
    'Clínica Horizonte (exemplo)': 'CH',
    'casa de pão': 'CP',
    'Ótica 20/20': 'Ó2',
    Ateliê: 'AT',
    X: 'X',
    '🍞🥖 do Zé': '🍞Z',
    '(nova)': '·',
    '': '·',
  }
  for (const [nome, sigla] of Object.entries(siglas)) assert.equal(siglaDaEmpresa(nome), sigla, nome)
  const tintas = { '#f5c542': '#17181C', f97316: '#FFFFFF', '#13284A': '#FFFFFF', azul: '#FFFFFF' }
  for (const [cor, tinta] of Object.entries(tintas)) assert.equal(tintaSobre(cor), tinta, cor)
})
