import assert from 'node:assert/strict'
import { test } from 'node:test'
import { pastaTemporaria, semear } from '../../../testes/pasta-temporaria.ts'
import { semLancamentos } from '../livro/dias-que-faltam.ts'
import { lancar } from '../livro/lancamentos.ts'
import { lerLivro } from '../livro/livro.ts'
import { janelaDoLivro } from '../livro/resumo.ts'
import { importarArquivo } from './importar.ts'

const hoje = '2027-08-23'

/** "2027-07-10 a 2027-07-25", or days one by one. */
function diasDe(texto: string) {
  const [de, ate] = texto.split(' a ')
  if (!ate) return texto.split(' ')
  const dias = []
  for (let dia = de!; dia <= ate; dia = new Date(Date.parse(dia) + 86_400_000).toISOString().slice(0, 10))
    dias.push(dia)
  return dias
}

const FORMATOS = {
  ofx: (dias: string[], conta: string, periodo = '') =>
    `<OFX><ACCTID>${conta}${periodo.replace(/(\d+) a (\d+)/, '<DTSTART>$1<DTEND>$2')}${dias.map(dia => `<STMTTRN><DTPOSTED>${dia.replaceAll('-', '')}<TRNAMT>-10.00<FITID>${dia}</STMTTRN>`).join('')}</OFX>`,
  csv: (dias: string[], conta: string) =>
    `Data;Valor;Banco ${conta}\n${dias.map(dia => `${dia};-10,00;Pix ${conta}`).join('\n')}`,
}

/** What the screen of a company says of its last 30 days. */
async function naTela(pasta: string) {
  const livro = await lerLivro(pasta)
  return semLancamentos(livro, janelaDoLivro(livro, hoje))?.frase ?? ''
}

/** Takes "conta: days [of the period]" in, one after the other; answers the days that the last one asks for. */
async function importar(pasta: string, formato: 'ofx' | 'csv', arquivos: string[]) {
  let avisos: string[] = []
  for (const [i, texto] of arquivos.entries()) {
    const [, conta = '', dias = '', periodo] = /^(\w): ([^[]+?)(?: \[(.+)\])?$/.exec(texto)!
    const arquivo = `${conta}-${i}.${formato}`
    await semear(pasta, { [arquivo]: FORMATOS[formato](diasDe(dias), conta, periodo) })
    const mapa =
      formato === 'csv' ? { data: 'Data', valor: 'Valor', tipo: 'sinal', descricao: `Banco ${conta}` } : undefined
    const feito = await importarArquivo(pasta, { arquivo, mapa, hoje })
    avisos = ('avisos' in feito && feito.avisos) || []
  }
  return avisos.flatMap(aviso => /^De .+ traz lançamento/.exec(aviso) ?? [])
}

const JULHO = '2027-07-10 a 2027-07-25'
const VOLTA = '2027-08-07 a 2027-08-22'
const FALTA = '2027-07-26 a 2027-08-06'
const FERIAS = 'De 26/07 a 06/08 nenhum arquivo importado traz lançamento'
const SO_DESTA = 'De 26/07 a 06/08 nenhum arquivo importado desta conta traz lançamento'
const TELA = 'Sem lançamentos de 26/07 a 06/08.'
const TELA_SO_DESTA = 'Sem lançamentos de 26/07 a 06/08 no extrato de uma conta.'

const casos: Record<string, [arquivos: string[], pede: string, tela: string, dito?: string]> = {
  'the last 16 days after an absence': [[`a: ${JULHO}`, `a: ${VOLTA}`], FERIAS, TELA],
  'the same file once more': [[`a: ${JULHO}`, `a: ${VOLTA}`, `a: ${VOLTA}`], FERIAS, TELA],
  'sales told in between': [[`a: ${JULHO}`, `a: ${VOLTA}`], FERIAS, TELA_SO_DESTA, '2027-07-30 2027-08-03'],
  'the days that were missing': [[`a: ${JULHO}`, `a: ${VOLTA}`, `a: ${FALTA}`], '', ''],
  'some of them': [
    [`a: ${JULHO}`, `a: ${VOLTA}`, 'a: 2027-07-26 a 2027-07-30'],
    'De 31/07 a 06/08 nenhum arquivo importado traz lançamento',
    'Sem lançamentos de 31/07 a 06/08.',
  ],
  'the next week': [[`a: ${JULHO}`, `a: ${VOLTA}`, 'a: 2027-08-14 a 2027-08-23'], '', TELA],
  'a long weekend': [[`a: ${JULHO}`, 'a: 2027-07-31 a 2027-08-05'], '', ''],
  'an account that moves every other week': [
    ['a: 2027-06-28 2027-07-12 2027-07-26', 'a: 2027-08-09 2027-08-23'],
    '',
    '',
  ],
  'another account with the same days missing': [
    [`a: ${JULHO}`, `b: ${JULHO}`, `a: ${FALTA}`, `a: ${VOLTA}`, `b: ${VOLTA}`],
    SO_DESTA,
    TELA_SO_DESTA,
  ],
  'an account that is new': [[`a: ${JULHO}`, `a: ${FALTA}`, `b: ${VOLTA}`], '', ''],
  'a second absence': [['a: 2027-05-01 a 2027-06-05', 'a: 2027-06-20 a 2027-07-25', `a: ${VOLTA}`], FERIAS, TELA],
}

for (const formato of ['ofx', 'csv'] as const)
  test(`the days that no file covers are asked for, and told on the screen until they are there: ${formato}`, async () => {
    for (const [nome, [arquivos, pede, tela, dito = '']] of Object.entries(casos)) {
      const pasta = await pastaTemporaria()
      const vendas = dito.split(' ').map(data => ({ data, tipo: 'entrada', valor: 120 }))
      if (dito) await lancar(pasta, { lancamentos: vendas }, { hoje })
      assert.deepEqual([(await importar(pasta, formato, arquivos)).join(), await naTela(pasta)], [pede, tela], nome)
    }
  })

test('days without movement are known by the statements that cover them', async () => {
  const casos: [julho: string, volta: string, falta: [pede: string, tela: string]][] = [
    ['20270710 a 20270731', '20270801 a 20270823', ['', '']],
    ['20270710 a 20270725', '20270726 a 20270822', ['', '']],
    // no bank can cover days of which it leaves out what others tell
    ['20270710 a 20270725', '19700101 a 20270822', [FERIAS, TELA]],
    ['20270823 a 20270823', '20270823 a 20270823', [FERIAS, TELA]],
  ]
  for (const [julho, volta, falta] of casos) {
    const pasta = await pastaTemporaria()
    const pede = await importar(pasta, 'ofx', [`a: ${JULHO} [${julho}]`, `a: ${VOLTA} [${volta}]`])
    assert.deepEqual([pede.join(), await naTela(pasta)], falta, volta)
  }
})

test('no statement is asked for that is there, whatever a sheet tells of its days, nor one beside a card with few purchases', async () => {
  const tabela = (...linhas: string[]) => ['Data;Texto;Entrada;Saída', ...linhas].join('\n')
  const lidaPor = (tipo: string, valor: string) => ({ data: 'Data', valor, tipo, formato_data: 'DD/MM/AAAA' })
  const julho = tabela('01/07/2027;Ana;9,00;', '03/07/2027;Bia;9,00;', '05/07/2027;Eva;9,00;')
  const agosto = tabela('20/08/2027;Ana;9,00;', '21/08/2027;Luz;;9,00')
  const comLuz = agosto.replace('\n', '\n08/07/2027;Luz;;9,00\n')
  const casos: [nome: string, julho: string, agosto: string, mapa: object, pede: boolean][] = [
    ['missing', julho, agosto, lidaPor('entrada', 'Entrada'), true],
    [
      'told by the bank',
      `Período ;01/07/2027 a 31/07/2027\n${julho}`,
      `Período ;01/08/2027 a 22/08/2027\n${agosto}`,
      lidaPor('entrada', 'Entrada'),
      false,
    ],
    ['money out before any money in', julho, comLuz, lidaPor('entrada', 'Entrada'), false],
    ["a card's bills", julho, agosto, lidaPor('saida', 'Entrada'), false],
  ]
  for (const [nome, antes, depois, mapa, pede] of casos) {
    const pasta = await pastaTemporaria()
    await semear(pasta, { 'julho.csv': antes, 'agosto.csv': depois })
    await importarArquivo(pasta, { arquivo: 'julho.csv', mapa, hoje })
    const feito = await importarArquivo(pasta, { arquivo: 'agosto.csv', mapa, hoje })
    assert.equal(String('avisos' in feito && feito.avisos).includes('traz lançamento'), pede, nome)
  }
})

test('what the person says of complete days settles them, for every account', async () => {
  const pasta = await pastaTemporaria()
  await importar(pasta, 'csv', [`a: ${JULHO}`, `b: ${JULHO}`, `a: ${VOLTA}`, `b: ${VOLTA}`])
  const ferias = { inicio: '2027-07-26', fim: '2027-08-06' }
  assert.deepEqual((await lancar(pasta, { dias_completos: ferias }, { hoje })).diasCompletos, ferias)
  assert.deepEqual([await importar(pasta, 'csv', [`b: ${VOLTA}`]), await naTela(pasta)], [[], ''])
  for (const errado of [{}, { inicio: '2027-08-06', fim: '2027-07-26' }, { inicio: '2027-08-20', fim: '2027-09-20' }])
    await assert.rejects(
      lancar(pasta, { dias_completos: errado }, { hoje }),
      /^ErroFinanceiro: "dias_completos" precisa/,
    )
})
