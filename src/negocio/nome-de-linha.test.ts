import assert from 'node:assert/strict'
import { test } from 'node:test'
import { ehAplicacao, ehFaturaDoCartao, ehPagamentoNaFatura, nomeDe } from './nome-de-linha.ts'

test('knows money that goes into an investment and what comes back, and not what it earns or costs', () => {
  const idaEVolta: Record<string, [ida: string, volta: string]> = {
    Santander: ['APLICACAO CONTAMAX', 'RESGATE CONTAMAX AUTOMATICO'],
    Itaú: ['APL APLIC AUT MAIS', 'RES APLIC AUT MAIS'],
    'Itaú, by hand': ['APLICACAO AUT MAIS', 'RESGATE CDB'],
    Bradesco: ['APLIC.INVEST FACIL', 'RESG.AUTOM.INVEST FACIL*'],
    'Bradesco, at its end': ['APLICACAO CDB', 'RESG/VENCTO CDB'],
    'Banco do Brasil': ['BB Rende Fácil', 'BB Rende Fácil'],
    Nubank: ['Aplicação RDB', 'Resgate RDB'],
    Inter: ['Aplicação', 'Resgate'],
    'Mercado Pago': ['Dinheiro reservado', 'Dinheiro retirado'],
    'Mercado Pago, with a name': ['Dinheiro reservado Reforma', 'Dinheiro retirado Reforma'],
    Sicredi: ['APLIC.FINANC.AVISO PREVIO', 'RESG.APLIC.FIN.AVISO PREV'],
    Sicoob: ['APLICAÇÃO RDC', 'RESGATE RDC'],
    'a piggy bank': ['APLICACAO COFRINHOS', 'RESGATE COFRINHOS'],
  }
  for (const [banco, [ida, volta]] of Object.entries(idaEVolta))
    assert.deepEqual([ehAplicacao(ida, 'saida'), ehAplicacao(volta, 'entrada')], [true, true], banco)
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
  const achados = outros.filter(nome => ehAplicacao(nome, 'entrada') || ehAplicacao(nome, 'saida'))
  assert.deepEqual(achados, [])
  assert.ok(!ehAplicacao('Dinheiro retirado', 'saida'), 'what the owner took')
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

test("knows what a card's bill repeats of the one before: its payment, and what it left open", () => {
  const pagamentos = [
    'Pagamento recebido',
    'PAGAMENTO ON LINE',
    'PAGTO DEBITO AUTOMATICO',
    'Pag Fat Deb Cc',
    'Inclusao de Pagamento Ciclo Corrente',
    'PAGTO. POR DEB EM C/C',
    'DEB AUTOM DE FATURA EM C/',
    'PGTO. CASH AG. 1234 000012345',
    'PGTO DEBITO CONTA 1234 000012345',
  ]
  // an account's statement has the last one as an expense, and no column of balances to tell it by
  assert.deepEqual([...pagamentos, 'PAGTO ENERGIA', 'Pagamento de fatura'].filter(ehPagamentoNaFatura), pagamentos)
  const abertos = [
    'Valor pendente do mês anterior',
    'Valor pendente do mês anterior (rotativo)',
    'Saldo restante da fatura anterior',
    'SALDO FATURA ANTERIOR',
    'Saldo em atraso',
  ]
  const outros = ['Valor pendente do curso', 'Juros do saldo em atraso', 'Valorização Imóveis']
  assert.deepEqual(
    [...abertos, ...outros].filter(nome => nomeDe(nome) === 'saldo da conta'),
    abertos,
  )
})
