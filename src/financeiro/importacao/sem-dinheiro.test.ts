import assert from 'node:assert/strict'
import { test } from 'node:test'
import { acharSaldos } from './sem-dinheiro.ts'

const separar = async (...linhas: string[][]) => {
  const { saldos, incertas } = await acharSaldos(linhas, linha => linha)
  const nomes = (quais: Set<string[]>) => [...quais].map(linha => linha.join(' | '))
  return { saldos: nomes(saldos), incertas: nomes(incertas) }
}

test('knows the balances that banks list among the transactions', async () => {
  const porBanco: Record<string, string[]> = {
    Itaú: [
      'SALDO ANTERIOR',
      'SALDO TOTAL DISPONÍVEL DIA',
      'SALDO TOTAL DISPON?VEL DIA',
      'SDO CTA/APL AUTOMATICAS',
      'SALDO APLIC AUT MAIS',
      '(-) SALDO A LIBERAR',
      'SALDO EM C/C',
    ],
    'Banco do Brasil': ['Saldo Anterior', 'Saldo do dia', 'S A L D O', 'Saldo BB Rende Fácil'],
    Bradesco: ['SALDO ANTERIOR', 'SALDO INVEST FACIL', 'SALDO EM 31/10/2025'],
    Caixa: ['SALDO DIA', 'SALDO BLOQUEADO 24H', 'SALDO BLOQ JUDICIAL'],
    Santander: ['SALDO ANTERIOR', 'SALDO DE CONTA CORRENTE', 'SALDO CONTAMAX', 'Saldo disponível'],
    Sicoob: ['SALDO DO DIA', 'SALDO BLOQ.ANTERIOR'],
    Banrisul: ['SALDO ANT EM 31/10', 'SALDO NA DATA'],
    BTG: ['Saldo Diário'],
    Safra: ['SALDO CONTA CORRENTE', 'SALDO DISPONIVEL P/ SAQUE'],
    'a digital account': ['Saldo Conta Digital', 'SALDO EM CDB', 'Saldo investimentos', 'SALDO NO FIM DO DIA'],
    'a cash book': ['Saldo em caixa', 'Saldo transportado', 'Saldo mês anterior'],
  }
  for (const [banco, nomes] of Object.entries(porBanco))
    for (const nome of nomes) assert.deepEqual((await separar([nome])).saldos, [nome], `${banco}: ${nome}`)
})

test('money is money whatever its name begins with', async () => {
  const nomes = [
    'Saldo da mentoria',
    'Saldo do aplicativo',
    'Saldo conta de luz',
    'Saldo automação',
    'Saldo do investimento',
    'Saldo curso digital',
    'JUROS SALDO UTILIZ ATE LIMITE',
    'IOF SOBRE SALDO DEVEDOR',
    'Saldanha Marinho',
    'Total Fit 12 semanas',
    'REND PAGO APLIC AUT MAIS',
    'PIX TRANSF SALDO ANTERIOR LTDA',
  ]
  assert.deepEqual(await separar(...nomes.map(nome => [nome])), { saldos: [], incertas: [] })
})

test('"Saldo final" is a balance only in a file that lists balances, and never beside who paid', async () => {
  const final = ['30/11/2025', 'Saldo final', '900,00']
  const pago = ['12/11/2025', 'Pix recebido de Ana', 'Saldo final', '250,00']
  const anterior = ['31/10/2025', 'SALDO ANTERIOR', '650,00']
  const nome = (linha: string[]) => linha.join(' | ')
  const casos: [string[][], string[][]][] = [
    [[], [final, ['10/11/2025', 'Saldo', '80,00'], ['30/11/2025', 'Total do mês', '980,00']]],
    [[anterior, final], [pago]],
    [[['01/11/2025', 'Saldo inicial', '650,00'], final], [pago]],
    [[], [['12/11/2025', 'PIX RECEBIDO', 'Saldo anterior', '250,00']]],
    [[anterior], [['12/11/2025', 'Saldo da mentoria', '250,00']]],
  ]
  for (const [saldos, incertas] of casos)
    assert.deepEqual(await separar(...saldos, ...incertas), {
      saldos: saldos.map(nome),
      incertas: incertas.map(nome),
    })
})
