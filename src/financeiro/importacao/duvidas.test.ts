import assert from 'node:assert/strict'
import { test } from 'node:test'
import { montarLivro } from '../livro/livro.ts'
import { duvidasDoLivro } from './duvidas.ts'
import { lancamentosDeCsv } from './importar-csv.ts'

const em = '2025-12-20T10:00:00.000Z'
const MAPA = { data: 'Data', valor: 'Valor', tipo: 'entrada', descricao: 'Produto' }

interface Arquivo {
  nome?: string
  mapa?: object
  linhas: string[]
}

const ler = ({ linhas, mapa = MAPA }: Arquivo) =>
  lancamentosDeCsv(['Nº;Data;Valor;Produto;Situação;Saída', ...linhas].join('\n'), mapa, { hoje: '2025-12-20' })

/** What the second file leaves to the person after the first, with each entry's description in place of its id. */
async function duvidas(antes: Arquivo, depois: Arquivo, cancelado?: string) {
  const [primeira, segunda] = [await ler(antes), await ler(depois)]
  const nomes = new Map(
    [...segunda.candidatos, ...primeira.candidatos].map(({ id, campos }) => [id, campos.descricao!]),
  )
  const importados = [...primeira.candidatos, ...(cancelado ? segunda.candidatos : [])]
  const linhas: object[] = importados.map(({ id, campos }) => ({
    id,
    ...campos,
    fonte: antes.nome ?? 'vendas.csv',
    origem: 'importado',
    em,
  }))
  for (const [id, nome] of nomes) if (nome === cancelado) linhas.push({ cancela: id, motivo: 'x', em })
  const livro = montarLivro(linhas.map(linha => JSON.stringify(linha)).join('\n'))
  return duvidasDoLivro(livro, segunda, depois.nome ?? 'vendas.csv').map(aviso =>
    aviso.replace(/[cx][0-9a-f]{16}(-\d+)?/g, id => nomes.get(id)!),
  )
}

const AULA = '1;13/11/2025;100,00;Aula;Paga'
const LIVRO = '2;14/11/2025;50,00;Livro;Paga'
const CURSO = '3;15/11/2025;497,00;Curso;Paga'
const TUDO = { linhas: [AULA, LIVRO, CURSO] }
const COM_CODIGO = { ...MAPA, identificador: 'Nº', situacao: 'Situação', valores_realizado: ['Paga'] }
const PEDIDOS = { ...TUDO, mapa: COM_CODIGO }
const COLUNAS = { linhas: ['1;13/11/2025;100,00;Aula;;', '2;14/11/2025;;Luz;;70,00', '3;15/11/2025;50,00;Livro;;'] }

const SUMIU = 'que veio deste arquivo não está mais nele'
const SUMIRAM = 'que vieram deste arquivo não estão mais nele'

interface Caso {
  antes: Arquivo
  depois: Arquivo
  /** The second file was imported once before, and this entry of it cancelled. */
  cancelado?: string
  /** A piece of each notice, and the entries that it names. */
  avisos: [string, string][]
}

const casos: Record<string, Caso> = {
  'an amount that changed': {
    antes: TUDO,
    depois: { linhas: [AULA, '2;14/11/2025;55,00;Livro novo;Paga', CURSO] },
    avisos: [[SUMIU, 'Livro']],
  },
  'a row deleted': { antes: TUDO, depois: { linhas: [AULA, CURSO] }, avisos: [[SUMIU, 'Livro']] },
  'the last rows deleted': { antes: TUDO, depois: { linhas: [AULA] }, avisos: [[SUMIRAM, 'Livro, Curso']] },
  'a sheet first read as money in, then as money out': {
    antes: TUDO,
    depois: { ...TUDO, mapa: { ...MAPA, tipo: 'saida' } },
    avisos: [[SUMIRAM, 'Aula, Livro, Curso']],
  },
  'a sheet with a column for money out, read after the one for money in': {
    antes: COLUNAS,
    depois: { ...COLUNAS, mapa: { ...MAPA, tipo: 'saida', valor: 'Saída' } },
    avisos: [],
  },
  'the same with a code for each row': {
    antes: { ...COLUNAS, mapa: { ...MAPA, identificador: 'Nº' } },
    depois: { ...COLUNAS, mapa: { ...MAPA, tipo: 'saida', valor: 'Saída', identificador: 'Nº' } },
    avisos: [],
  },
  'the same with a minus before money out': {
    antes: { ...COLUNAS, mapa: { ...MAPA, identificador: 'Nº' } },
    depois: {
      linhas: ['1;13/11/2025;100,00;Aula;;', '2;14/11/2025;;Luz;;-70,00', '3;15/11/2025;50,00;Livro;;'],
      mapa: { ...MAPA, tipo: 'sinal', valor: 'Saída', identificador: 'Nº' },
    },
    avisos: [],
  },
  'the money in of an account whose money out came from another file too': {
    antes: {
      linhas: [
        '1;13/11/2025;100,00;Aula',
        '2;14/11/2025;-70,00;Luz',
        '3;14/11/2025;-9,00;Gás',
        '4;14/11/2025;-8,00;Água',
        '5;15/11/2025;50,00;Livro',
      ],
      mapa: { ...MAPA, tipo: 'sinal' },
    },
    depois: { ...COLUNAS, nome: 'de-novo.csv' },
    avisos: [],
  },
  'the same account from elsewhere, with other names': {
    antes: TUDO,
    depois: { nome: 'de-novo.csv', linhas: [AULA, '2;14/11/2025;50,00;E-book;Paga', '3;15/11/2025;497,00;Turma;Paga'] },
    avisos: [
      [
        'têm a data, o tipo e o valor de outros que já estavam no livro',
        'Livro (neste arquivo é "E-book"), Curso (neste arquivo é "Turma")',
      ],
    ],
  },
  'the next month under the same name': {
    antes: TUDO,
    depois: { linhas: ['1;13/12/2025;9,00;Aula;Paga'] },
    avisos: [],
  },
  'the latest days of the same account': {
    antes: TUDO,
    depois: { linhas: [CURSO, '4;16/11/2025;9,00;Aula;Paga'] },
    avisos: [],
  },
  'a part of the days under another name': {
    antes: TUDO,
    depois: { nome: 'dia-14.csv', linhas: [LIVRO] },
    avisos: [],
  },
  'a description that changed': {
    antes: TUDO,
    depois: { linhas: [AULA, '2;14/11/2025;50,00;E-book;Paga', CURSO] },
    avisos: [['tem a data, o tipo e o valor de outro que já estava no livro', 'Livro (neste arquivo é "E-book")']],
  },
  'a new row that the person cancelled in favour of the old one': {
    antes: TUDO,
    depois: { linhas: [AULA, '2;14/11/2025;50,00;E-book;Paga', CURSO] },
    cancelado: 'E-book',
    avisos: [],
  },
  'two shops that count their orders from 1': {
    antes: PEDIDOS,
    depois: {
      nome: 'outra-loja.csv',
      linhas: ['1;13/11/2025;100,00;Caneca;Paga', '2;14/11/2025;80,00;Bolsa;Paga'],
      mapa: COM_CODIGO,
    },
    avisos: [
      ['muda de data, de tipo ou de valor', 'Livro'],
      ['tem um código deste, mas outra descrição', 'Aula'],
    ],
  },
  'two shops that sold the same on one day': {
    antes: TUDO,
    depois: { nome: 'outra-loja.csv', linhas: [AULA, '9;18/11/2025;9,00;Mapa;Paga'] },
    avisos: [['é igual a um lançamento que veio de outro arquivo e não entrou', 'Aula']],
  },
  'a second product of an order, without a total': {
    antes: PEDIDOS,
    depois: { ...PEDIDOS, linhas: [AULA, '1;;;Apostila;', '1;;0,00;Caderno;Paga', LIVRO, CURSO] },
    avisos: [],
  },
  'an order refunded in a row of its own': {
    antes: PEDIDOS,
    depois: { ...PEDIDOS, linhas: [AULA, '1;;;Aula;Estornada', LIVRO, CURSO] },
    avisos: [['ficou de fora, mas o lançamento dela continua contando', 'Aula']],
  },
  'a balance that counted as money before': {
    antes: { linhas: [AULA, '8;30/11/2025;900,00;Saldo final;Paga'] },
    depois: { linhas: ['7;31/10/2025;800,00;Saldo anterior;Paga', AULA, '8;30/11/2025;900,00;Saldo final;Paga'] },
    avisos: [
      ['linha de saldo ou de pagamento de fatura ficou de fora, mas tinha entrado antes como dinheiro', 'Saldo final'],
    ],
  },
  'money that only moved into an investment, as it did the month before': {
    antes: { linhas: [AULA, '7;14/11/2025;60,00;Aplicação RDB;Paga'] },
    depois: {
      linhas: [AULA, '7;14/11/2025;60,00;Aplicação RDB;Paga', '8;15/11/2025;80,00;Resgate RDB;Paga'],
    },
    avisos: [['novo parece aplicação ou resgate, dinheiro que só mudou de lugar', 'Resgate RDB']],
  },
  'one way of an investment, where the file gives the other a name that nobody knows': {
    antes: { linhas: [AULA] },
    depois: {
      nome: 'conta.csv',
      linhas: ['7;14/11/2025;-60,00;Envio p/ CDB', '8;15/11/2025;60,00;Resgate CDB'],
      mapa: { ...MAPA, tipo: 'sinal' },
    },
    avisos: [],
  },
  'a purchase that happens to cost what an account paid that day': {
    antes: {
      nome: 'conta.csv',
      linhas: [13, 14, 15, 16, 17].map(dia => `1;${dia}/11/2025;-${dia * 10},00;Pix`),
      mapa: { ...MAPA, tipo: 'sinal' },
    },
    depois: {
      nome: 'cartao.csv',
      linhas: [13, 14, 15, 16, 17].map(dia => `1;${dia}/11/2025;${dia === 14 ? 140 : dia},00;Loja`),
      mapa: { ...MAPA, tipo: 'saida' },
    },
    avisos: [],
  },
  'the next instalments of one day': {
    antes: { linhas: [AULA, '2;14/11/2025;50,00;Ana 1/3;Paga', '3;14/11/2025;50,00;Bia 1/3;Paga'] },
    depois: {
      nome: 'dezembro.csv',
      linhas: ['2;14/11/2025;50,00;Bia 2/3;Paga', '3;14/11/2025;50,00;Ana 2/3;Paga'],
    },
    avisos: [],
  },
  "a card's next bill under the same name": {
    antes: { linhas: ['2;14/11/2025;50,00;Restaurante 1/3;Paga', '3;15/11/2025;97,00;Posto;Paga'] },
    depois: { linhas: ['2;14/11/2025;50,00;Restaurante 2/3;Paga', '3;15/12/2025;80,00;Posto;Paga'] },
    avisos: [],
  },
  "the payment of a card's bill, after its purchases": {
    antes: { nome: 'cartao.csv', mapa: { ...MAPA, tipo: 'saida' }, linhas: ['1;13/11/2025;100,00;Loja'] },
    depois: {
      linhas: [
        '1;14/11/2025;900,00;Pix',
        '2;20/11/2025;-100,00;Pagamento de fatura',
        '3;21/11/2025;-50,00;Fatura da luz',
      ],
      mapa: { ...MAPA, tipo: 'sinal' },
    },
    avisos: [['parece o pagamento de uma fatura de cartão', 'Pagamento de fatura (compras em cartao.csv)']],
  },
  'the payment that a bill shows, which is that of the bill before': {
    antes: {
      linhas: ['1;14/11/2025;900,00;Pix', '2;20/11/2025;-100,00;INT BLACK', '3;20/10/2025;-100,00;Aluguel'],
      mapa: { ...MAPA, tipo: 'sinal' },
    },
    depois: {
      nome: 'cartao.csv',
      mapa: { ...MAPA, tipo: 'saida' },
      linhas: ['1;13/11/2025;70,00;Loja', '2;21/11/2025;-100,00;Pagamento recebido'],
    },
    avisos: [],
  },
  "the payment of a card whose purchases aren't there": {
    antes: TUDO,
    depois: {
      nome: 'conta.csv',
      linhas: ['1;14/12/2025;900,00;Pix', '2;15/12/2025;-100,00;Pagamento de fatura'],
      mapa: { ...MAPA, tipo: 'sinal' },
    },
    avisos: [],
  },
  "a card's payment after a statement that added no more than money out": {
    antes: {
      nome: 'conta-1.csv',
      mapa: { ...MAPA, tipo: 'sinal' },
      linhas: ['1;13/11/2025;-60,00;Pix enviado', '2;14/11/2025;-50,00;Boleto'],
    },
    depois: {
      nome: 'conta-2.csv',
      mapa: { ...MAPA, tipo: 'sinal' },
      linhas: ['1;27/11/2025;900,00;Pix', '2;28/11/2025;-100,00;Pagamento de fatura'],
    },
    avisos: [],
  },
  'money that is named like a balance': {
    antes: { linhas: [AULA] },
    depois: { linhas: [AULA, '8;30/11/2025;900,00;Saldo final;Paga'] },
    avisos: [['novo tem nome de saldo ou de total', 'Saldo final']],
  },
}

test('what only the person can settle is told, with the entries concerned', async () => {
  for (const [nome, { antes, depois, cancelado, avisos }] of Object.entries(casos)) {
    const achados = await duvidas(antes, depois, cancelado)
    assert.equal(achados.length, avisos.length, `${nome}: ${achados}`)
    for (const [i, [trecho, nomes]] of avisos.entries()) {
      assert.ok(achados[i]!.includes(trecho), `${nome}: ${achados[i]}`)
      assert.ok(achados[i]!.endsWith(`: ${nomes}.`), `${nome}: ${achados[i]}`)
    }
  }
})

test('a notice counts all and names as many as one cancellation takes', async () => {
  const linhas = Array.from({ length: 210 }, (_, i) => `${i};13/11/2025;${i + 1},00;p${i};Paga`)
  const [aviso] = await duvidas({ linhas: [AULA, ...linhas] }, { linhas: [AULA] })
  assert.match(aviso!, /^210 lançamentos .*: (p\d+, ){199}p199\. São os primeiros 200: .* importe o arquivo de novo/)
})
