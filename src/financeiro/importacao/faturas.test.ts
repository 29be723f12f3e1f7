import assert from 'node:assert/strict'
import { test } from 'node:test'
import { pastaTemporaria, semear } from '../../../testes/pasta-temporaria.ts'
import { cancelar } from '../livro/lancamentos.ts'
import { lerLivro } from '../livro/livro.ts'
import { importarArquivo } from './importar.ts'

const CONTA = { data: 'Data', valor: 'Valor', tipo: 'sinal', descricao: 'Descrição' }
const CARTAO = { data: 'date', valor: 'amount', tipo: 'saida', descricao: 'title' }

/** An account that pays two cards, and invests by night what it has. */
const CONTA_CSV = `Data,Valor,Descrição
2026-08-03,5000.00,Pix recebido de Maria
2026-08-03,-4000.00,APL APLIC AUT MAIS
2026-08-04,4000.00,RES APLIC AUT MAIS
2026-08-10,-777.00,Pagamento de fatura
2026-08-12,-310.00,FATURA PAGA ITAU UNICLASS
2026-09-08,-284.90,Pagamento de fatura
2026-09-12,-290.00,FATURA PAGA ITAU UNICLASS
2026-09-20,-400.00,Aluguel
2026-10-10,-505.00,Pagamento de fatura
2026-10-12,-300.00,FATURA PAGA ITAU UNICLASS
2026-11-09,-294.90,Pix enviado a NU PAGAMENTOS
2026-12-09,-59.90,Pix enviado a NU PAGAMENTOS`

/** The first card's bills; each begins with the payment of the one before, and the second one has a refund. */
const FATURAS: Record<string, string> = {
  'setembro.csv': `date,title,amount
2026-08-03,Valor pendente do mês anterior,777.00
2026-08-10,Pagamento recebido,-777.00
2026-08-10,Uber,50.00
2026-08-20,Canva,34.90
2026-08-28,Notebook - Parcela 1/3,200.00`,
  'outubro.csv': `date,title,amount
2026-09-08,Pagamento recebido,-284.90
2026-08-28,Notebook - Parcela 2/3,200.00
2026-09-12,Uber,20.00
2026-09-15,Anúncios,300.00
2026-09-16,Anúncios,-15.00`,
  'novembro.csv': `date,title,amount
2026-10-10,Pagamento recebido,-505.00
2026-08-28,Notebook - Parcela 3/3,200.00
2026-10-08,Uber,35.00
2026-10-22,Hospedagem,59.90`,
  // another card's, at the time of the second one
  'cara.csv': 'date,title,amount\n2026-09-14,Notebook,900.00\n2026-09-18,Monitor,300.00',
  'dezembro.csv': 'date,title,amount\n2026-11-22,Hospedagem,59.90',
  'janeiro.csv': 'date,title,amount\n2026-12-10,Pagamento recebido,-59.90\n2026-12-22,Hospedagem,59.90',
}

/** Imports the files in this order, does what each notice says, and tells what the ledger then has of the account. */
async function seguirOsAvisos(nomes: readonly string[], mesmoNome = false) {
  const pasta = await pastaTemporaria()
  for (const nome of nomes) {
    const fatura = FATURAS[nome]
    const arquivo = fatura && mesmoNome ? 'fatura.csv' : nome
    await semear(pasta, { [arquivo]: fatura ?? CONTA_CSV })
    const mapa = { ...(fatura ? CARTAO : CONTA), categoria_fixa: 'x' }
    const { avisos = [] } = (await importarArquivo(pasta, { arquivo, mapa, hoje: '2027-01-04' })) as {
      avisos?: string[]
    }
    const ids = String(avisos).match(/\bc[0-9a-f]{16}-\d+/g)
    if (ids) await cancelar(pasta, { ids, motivo: 'como diz o aviso' })
  }
  const { lancamentos } = await lerLivro(pasta)
  const daConta = lancamentos.filter(l => l.fonte === 'conta.csv').map(l => l.valor)
  return { daConta, compras: lancamentos.length - daConta.length }
}

const ordens = <T>(itens: readonly T[]): T[][] =>
  itens.length ? itens.flatMap((item, i) => ordens(itens.toSpliced(i, 1)).map(resto => [item, ...resto])) : [[]]

const TRES = ['setembro.csv', 'outubro.csv', 'novembro.csv']
const CERTO = { daConta: [5000, 777, 310, 290, 400, 300, 59.9], compras: 9 }

test('in whatever order an account and the bills of its card come, each purchase counts once', async () => {
  for (const ordem of ordens(['conta.csv', ...TRES])) assert.deepEqual(await seguirOsAvisos(ordem), CERTO, `${ordem}`)
})

test('the bills of several months may have one name', async () => {
  assert.deepEqual(await seguirOsAvisos([...TRES, 'conta.csv'], true), CERTO)
})

test('a payment stays until its purchases are there', async () => {
  const casos: [nomes: string[], saem: number[]][] = [
    [['conta.csv'], []],
    [['setembro.csv', 'conta.csv'], [284.9]],
    [['conta.csv', 'outubro.csv'], [505]],
    [['conta.csv', 'cara.csv', 'outubro.csv'], [505]],
    // less than half of what is due may be a part of it: the next bill tells
    [['conta.csv', 'cara.csv'], []],
    [
      ['conta.csv', 'cara.csv', 'novembro.csv'],
      [505, 294.9],
    ],
    // one purchase may cost what anything else does: the next bill tells that this was its payment
    [['conta.csv', 'dezembro.csv'], []],
    [['conta.csv', 'dezembro.csv', 'janeiro.csv'], [59.9]],
  ]
  const todos = [5000, 777, 310, 284.9, 290, 400, 505, 300, 294.9, 59.9]
  for (const [nomes, saem] of casos) {
    const { daConta } = await seguirOsAvisos(nomes)
    assert.deepEqual(
      daConta,
      todos.filter(valor => !saem.includes(valor)),
      `${nomes}`,
    )
  }
})

test('a payment is named with its bill until it is cancelled', async () => {
  const pasta = await pastaTemporaria()
  await semear(pasta, { 'conta.csv': CONTA_CSV, 'setembro.csv': FATURAS['setembro.csv']! })
  const importar = (arquivo: string, mapa: object) => importarArquivo(pasta, { arquivo, mapa, hoje: '2027-01-04' })
  await importar('conta.csv', CONTA)
  for (const vez of ['first', 'second'])
    assert.match(JSON.stringify(await importar('setembro.csv', CARTAO)), /1 lançamento parece o pagamento/, vez)
})
