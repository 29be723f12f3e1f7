import assert from 'node:assert/strict'
import { test } from 'node:test'
import { ehAplicacao, ehFaturaDoCartao } from './nome-de-linha.ts'

test('knows money that goes into an investment or comes back, and not what it earns or costs', () => {
  const porBanco: Record<string, string[]> = {
    Santander: ['APLICACAO CONTAMAX', 'RESGATE CONTAMAX AUTOMATICO'],
    Itaú: ['APLICACAO AUT MAIS', 'RES APLIC AUT MAIS'],
    Bradesco: ['APLIC.INVEST FACIL', 'RESG.AUTOM.INVEST FACIL*', 'RESG/VENCTO CDB'],
    'Banco do Brasil': ['BB Rende Fácil'],
    Nubank: ['Aplicação RDB', 'Resgate RDB'],
    Inter: ['Aplicação', 'Resgate'],
    'Mercado Pago': ['Dinheiro reservado'],
  }
  for (const [banco, nomes] of Object.entries(porBanco))
    for (const nome of nomes) assert.ok(ehAplicacao(nome), `${banco}: ${nome}`)
  const outros = [
    'REND PAGO APLIC AUT MAIS',
    'RENTAB.INVEST FACILCRED*',
    'Rendimento',
    'IR SOBRE RESGATE CDB',
    'Aplicativo de edição',
    'Aplicação de película',
    'Resgate de pontos',
    'Cdb Porquinho',
  ]
  assert.deepEqual(outros.filter(ehAplicacao), [])
})

test("knows the payment of a card's bill, and not other bills or what the card costs", () => {
  const nomes = [
    'Pagamento de fatura',
    'PAG FATURA CARTAO',
    'PGTO FAT CARTAO C6',
    'DEBITO AUT. FAT.CARTAO MASTER',
    'FATURA PAGA ITAU UNICLASS',
    'GASTOS CARTAO DE CREDITO',
    'Pagto cartão crédito',
  ]
  const outros = [
    'Fatura da luz',
    'PAGAMENTO FATURA VIVO',
    'ANUIDADE CARTAO',
    'COMPRA CARTAO DEB MC',
    'Tarifa do cartão de crédito',
  ]
  assert.deepEqual([...nomes, ...outros].filter(ehFaturaDoCartao), nomes)
})
