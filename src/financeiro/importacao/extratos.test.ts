import assert from 'node:assert/strict'
import { test } from 'node:test'
import { porMotivo, totaisDoArquivo } from './candidatos.ts'
import { lancamentosDeCsv } from './importar-csv.ts'
import { lancamentosDeOfx } from './importar-ofx.ts'

const hoje = '2025-12-20'

/** A statement as banks write it: type, day, amount and text of each transaction. */
const ofx = (cabeca: string, ...transacoes: [string, string, string, string][]) =>
  `OFXHEADER:100\n\n<OFX>${cabeca}<BANKTRANLIST>\n${transacoes
    .map(
      ([tipo, dia, valor, texto], i) =>
        `<STMTTRN>\n<TRNTYPE>${tipo}\n<DTPOSTED>${dia}100000[-03:EST]\n<TRNAMT>${valor}\n<FITID>${dia}${i}\n<MEMO>${texto}\n</STMTTRN>\n`,
    )
    .join('')}</BANKTRANLIST></OFX>`
const CONTA = '<BANKMSGSRSV1><STMTTRNRS><STMTRS><CURDEF>BRL'

interface Caso {
  texto: string
  /** None for a bank statement. */
  mapa?: object
  /** Money in and out, in reais. */
  somas: [number | null, number | null]
  /** The rows that stay out, by the beginning of their reason. */
  deFora?: Record<string, number[]>
  avisos?: RegExp[]
}

const SALDO = 'linha de saldo do extrato'
const PARTIDA = 'mais células que o cabeçalho'

const casos: Record<string, Caso> = {
  'Itaú, OFX': {
    texto: ofx(
      CONTA,
      ['CREDIT', '20251031', '5000.00', 'SALDO ANTERIOR'],
      ['CREDIT', '20251103', '497.00', 'PIX TRANSF MARIA 03/11'],
      ['CREDIT', '20251103', '5497.00', 'SALDO TOTAL DISPONÍVEL DIA'],
      ['DEBIT', '20251104', '-120.30', 'INT ENERGIA'],
      ['CREDIT', '20251104', '5376.70', 'SALDO TOTAL DISPONÍVEL DIA'],
    ),
    somas: [497, 120.3],
    deFora: { [SALDO]: [1, 3, 5] },
  },
  'Banco do Brasil, OFX': {
    texto: ofx(
      CONTA,
      ['OTHER', '20251031', '1000.00', 'Saldo Anterior'],
      ['OTHER', '20251103', '497.00', 'Pix - Recebido - 03/11 10:11 MARIA'],
      ['OTHER', '20251128', '1497.00', 'Saldo do dia'],
      ['OTHER', '20251128', '1497.00', 'S A L D O'],
    ),
    somas: [497, null],
    deFora: { [SALDO]: [1, 3, 4] },
  },
  'a credit card, OFX': {
    texto: ofx(
      '<CREDITCARDMSGSRSV1><CCSTMTTRNRS><CCSTMTRS><CURDEF>BRL',
      ['CREDIT', '20251110', '800.00', 'Pagamento recebido'],
      ['DEBIT', '20251112', '-59.90', 'Hospedagem'],
    ),
    somas: [800, 59.9],
    avisos: [/^Este extrato é de cartão de crédito/],
  },
  'a dollar account, OFX': {
    texto: ofx('<STMTRS><CURDEF>USD', ['CREDIT', '20251110', '100.00', 'Payout']),
    somas: [100, null],
    avisos: [/^Este extrato está em USD/],
  },
  'Sicoob, with a column for credit and debit': {
    texto: `DATA;HISTÓRICO;VALOR;D/C
31/10/2025;SALDO ANTERIOR;1.000,00;C
31/10/2025;SALDO BLOQ.ANTERIOR;20,00;C
13/11/2025;PIX RECEBIDO;497,00;C
14/11/2025;CONVÊNIO ENERGIA;120,30;D
14/11/2025;SALDO DO DIA;1.376,70;C`,
    mapa: {
      data: 'DATA',
      valor: 'VALOR',
      tipo: 'coluna',
      coluna_tipo: 'D/C',
      valores_entrada: ['C'],
      valores_saida: ['D'],
    },
    somas: [497, 120.3],
    deFora: { [SALDO]: [2, 3, 6] },
  },
  'the same, read by the sign that it does not have': {
    texto: 'DATA;HISTÓRICO;VALOR;D/C\n13/11/2025;PIX RECEBIDO;497,00;C\n14/11/2025;CONVÊNIO ENERGIA;120,30;D',
    mapa: { data: 'DATA', valor: 'VALOR', tipo: 'sinal' },
    somas: [617.3, null],
    avisos: [/^1 linha conta como dinheiro recebido, .* a coluna "D\/C" diz "D"/],
  },
  'Itaú, a month with one transaction': {
    texto: `Atualização:;03/12/2025 10:11:12;;;
Nome:;MARIA LTDA;;;
Agência:;1234;;;
Conta:;12345-6;;;

data;lançamento;ag./origem;valor (R$);saldos (R$)
;lançamentos;;;
31/10/2025;SALDO ANTERIOR;;;1.000,00
28/11/2025;PIX TRANSF ANA 28/11;;497,00;1.497,00`,
    mapa: { data: 'data', valor: 'valor (R$)', tipo: 'sinal', descricao: 'lançamento' },
    somas: [497, null],
    deFora: { 'sem valor': [7], [SALDO]: [8] },
  },
  'C6, a month with one transaction': {
    texto: `EXTRATO DE CONTA CORRENTE C6 BANK

Agência: 1 / Conta: 123456789
Extrato gerado em 03/12/2025 - as transações abaixo foram realizadas de 01/11/2025 a 30/11/2025

Data Lançamento,Data Contábil,Título,Descrição,Entrada(R$),Saída(R$),Saldo do Dia(R$)
28/11/2025,28/11/2025,Pix recebido de Maria,Pix,497.00,0.00,1234.56`,
    mapa: { data: 'Data Lançamento', valor: 'Entrada(R$)', tipo: 'entrada' },
    somas: [497, null],
  },
  'Mercado Pago, with its totals in a table of their own': {
    texto: `INITIAL_BALANCE;CREDITS;DEBITS;FINAL_BALANCE
10,00;497,00;-120,30;386,70

RELEASE_DATE;TRANSACTION_TYPE;REFERENCE_ID;TRANSACTION_NET_AMOUNT;PARTIAL_BALANCE
03-11-2025;Pagamento com Código QR Pix Maria;134001;497,00;507,00
14-11-2025;Pagamento de conta Energia;134002;-120,30;386,70`,
    mapa: { data: 'RELEASE_DATE', valor: 'TRANSACTION_NET_AMOUNT', tipo: 'sinal', identificador: 'REFERENCE_ID' },
    somas: [497, 120.3],
  },
  'Stripe, with a sale in dollars': {
    texto: `id,Description,Created (UTC),Amount,Currency,Status
ch_1,Curso,2025-11-03 10:11:12,497.00,brl,Paid
ch_2,Course,2025-11-04 10:11:12,100.00,usd,Paid`,
    mapa: { data: 'Created (UTC)', valor: 'Amount', tipo: 'entrada', identificador: 'id' },
    somas: [597, null],
    avisos: [/^1 linha conta em reais, mas a coluna "Currency" diz "usd"/],
  },
  'YouTube, in dollars': {
    texto: 'Data,Receita estimada (USD),Visualizações\n2025-11-13,12.34,1000\n2025-11-14,20.00,1200',
    mapa: { data: 'Data', valor: 'Receita estimada (USD)', tipo: 'entrada' },
    somas: [32.34, null],
    avisos: [/^2 linhas contam em reais, mas a coluna do valor se chama "Receita estimada \(USD\)"/],
  },
  'a product and a client with the name of a total': {
    texto: `Produto;Data;Valor
Total Fit;13/11/2025;97,00
Soma Engenharia;14/11/2025;50,00
Total do dia;14/11/2025;147,00
Subtotal Fit;;97,00
Total:;;147,00`,
    mapa: { data: 'Data', valor: 'Valor', tipo: 'entrada' },
    somas: [147, null],
    deFora: { 'linha de total da planilha': [4, 5, 6] },
  },
  "a card machine's sales and a refund": {
    texto: 'Data;Produto;Valor\n13/11/2025;Débito;100,00\n13/11/2025;Crédito;50,00\n14/11/2025;Crédito;-50,00',
    mapa: { data: 'Data', valor: 'Valor', tipo: 'sinal' },
    somas: [150, 50],
  },
  'sales paid from a balance': {
    texto: `Data;Cliente;Forma de pagamento;Status;Valor
13/11/2025;Maria Silva;Saldo em conta;Aprovada;497,00
14/11/2025;João Souza;Saldo;Aprovada;97,00
15/11/2025;Ana Lima;Pix;Saldo disponível;50,00
16/11/2025;Saldo anterior;Pix;Aprovada;10,00
30/11/2025;SALDO DO DIA;;;654,00`,
    mapa: { data: 'Data', valor: 'Valor', tipo: 'sinal' },
    somas: [654, null],
    deFora: { [SALDO]: [6] },
    avisos: [/^1 linha conta como dinheiro já recebido ou pago, mas a coluna "Status" diz "Saldo disponível"/],
  },
  "Nubank, a card's bill read by its signs": {
    texto: 'date,title,amount\n2025-11-03,Uber,23.90\n2025-11-10,Pagamento recebido,-800.00',
    mapa: { data: 'date', valor: 'amount', tipo: 'sinal', descricao: 'title' },
    somas: [23.9, 800],
    avisos: [/^1 linha conta como despesa, .* a coluna "title" diz "Pagamento recebido"/],
  },
  'Hotmart, without the column that says which sales were undone': {
    texto: `Transação;Status;Data;Faturamento líquido
HP1;Aprovado;13/11/2025;440,00
HP2;Reembolsado;14/11/2025;440,00
HP3;waiting_payment;15/11/2025;440,00`,
    mapa: { data: 'Data', valor: 'Faturamento líquido', tipo: 'entrada', identificador: 'Transação' },
    somas: [1320, null],
    avisos: [/^2 linhas contam como dinheiro já recebido ou pago, mas a coluna "Status" diz "Reembolsado"/],
  },
  'decimals that the commas of the file cut off': {
    texto: 'Data,Descrição,Valor\n13/11/2025,Curso,1234,56\n14/11/2025,Curso,100\n15/11/2025,Curso,"97,00"',
    mapa: { data: 'Data', valor: 'Valor', tipo: 'entrada' },
    somas: [197, null],
    deFora: { [PARTIDA]: [2] },
  },
  'the same before an empty last column': {
    texto: 'Data,Valor,Descrição,Nota\n13/11/2025,R$ 1.234,56,Curso,\n14/11/2025,100,Curso,',
    mapa: { data: 'Data', valor: 'Valor', tipo: 'entrada' },
    somas: [100, null],
    deFora: { [PARTIDA]: [2] },
  },
  'two tables, the first with a figure in its header': {
    texto: 'Data;Valor 1\n13/11/2025;100,00\n\nData;Curso;Valor\n14/11/2025;Violão;50,00',
    mapa: { data: 'Data', valor: 'Valor', tipo: 'entrada' },
    somas: [50, null],
    avisos: [/^A linha 2 tem data e valor, mas está acima do cabeçalho/],
  },
}

test('files as banks and shops write them give the money that moved, and no other', async () => {
  for (const [nome, { texto, mapa, somas, deFora = {}, avisos = [] }] of Object.entries(casos)) {
    const lido = await (mapa ? lancamentosDeCsv : lancamentosDeOfx)(texto, mapa, { hoje })
    const { entradas, saidas } = totaisDoArquivo(lido.candidatos)
    assert.deepEqual([entradas.valor, saidas.valor], somas, nome)
    const motivos = porMotivo(lido.puladas).map(({ motivo, exemplos }) => [
      Object.keys(deFora).find(comeco => motivo.startsWith(comeco)) ?? motivo,
      exemplos,
    ])
    assert.deepEqual(Object.fromEntries(motivos), deFora, nome)
    assert.equal(lido.avisos.length, avisos.length, `${nome}: ${lido.avisos}`)
    for (const [i, aviso] of avisos.entries()) assert.match(lido.avisos[i]!, aviso, nome)
  }
})

test('a sheet that begins with its first transaction is refused: as a header, that one would not count', async () => {
  const mapa = { data: '03/11/2025', valor: '497,00', tipo: 'sinal' }
  const texto = '03/11/2025;PIX TRANSF MARIA 03/11;497,00\n04/11/2025;INT ENERGIA;-120,30\n'
  await assert.rejects(lancamentosDeCsv(texto, mapa, { hoje }), /ele precisa de uma linha de cabeçalho/)
  const porMes = 'Conta;01/11/2025;01/12/2025\nLuz;1,00;2,00'
  await assert.rejects(
    lancamentosDeCsv(porMes, { ...mapa, data: 'Data' }, { hoje }),
    /As colunas são: Conta \| 01\/11\/2025/,
  )
})
