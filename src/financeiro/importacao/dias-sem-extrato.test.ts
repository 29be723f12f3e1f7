import assert from 'node:assert/strict'
import { test } from 'node:test'
import { pastaTemporaria, semear } from '../../../testes/pasta-temporaria.ts'
import { lancar } from '../livro/lancamentos.ts'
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
  ofx: (dias: string[], conta: string, inicio = '') =>
    `<OFX><ACCTID>${conta}<DTSTART>${inicio}${dias.map(dia => `<STMTTRN><DTPOSTED>${dia.replaceAll('-', '')}<TRNAMT>-10.00<FITID>${dia}</STMTTRN>`).join('')}</OFX>`,
  csv: (dias: string[], conta: string) =>
    `Data;Valor;Banco ${conta}\n${dias.map(dia => `${dia};-10,00;Pix ${conta}`).join('\n')}`,
}

/** Takes "banco: days" in one after the other; answers the days that the last one asks for. */
async function faltam(formato: 'ofx' | 'csv', arquivos: string[], { inicio = '', dito = '' } = {}) {
  const pasta = await pastaTemporaria()
  if (dito) await lancar(pasta, { lancamentos: [{ data: dito, tipo: 'entrada', valor: 120 }] }, { hoje })
  let avisos: string[] = []
  for (const [i, texto] of arquivos.entries()) {
    const [conta, dias] = texto.split(': ') as [string, string]
    const arquivo = `extrato-${i}.${formato}`
    await semear(pasta, { [arquivo]: FORMATOS[formato](diasDe(dias), conta, inicio) })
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

const casos: Record<string, [arquivos: string[], falta: string[], opcoes?: { inicio?: string; dito?: string }]> = {
  'the last 16 days after an absence': [[`a: ${JULHO}`, `a: ${VOLTA}`], [FERIAS]],
  'the same file once more': [[`a: ${JULHO}`, `a: ${VOLTA}`, `a: ${VOLTA}`], [FERIAS]],
  'a sale told in between': [[`a: ${JULHO}`, `a: ${VOLTA}`], [FERIAS], { dito: '2027-07-30' }],
  'the days that were missing': [[`a: ${JULHO}`, `a: ${VOLTA}`, `a: ${FALTA}`], []],
  'the next week': [[`a: ${JULHO}`, `a: ${VOLTA}`, 'a: 2027-08-14 a 2027-08-23'], []],
  'a long weekend': [[`a: ${JULHO}`, 'a: 2027-07-31 a 2027-08-05'], []],
  'an account that moves every other week': [['a: 2027-06-28 2027-07-12 2027-07-26', 'a: 2027-08-09 2027-08-23'], []],
  'another account with the same days missing': [
    [`a: ${JULHO}`, `b: ${JULHO}`, `a: ${FALTA}`, `a: ${VOLTA}`, `b: ${VOLTA}`],
    [SO_DESTA],
  ],
  'an account that is new': [[`a: ${JULHO}`, `a: ${FALTA}`, `b: ${VOLTA}`], []],
}

for (const formato of ['ofx', 'csv'] as const)
  test(`an import asks for the days that no file covers: ${formato}`, async () => {
    for (const [nome, [arquivos, falta, opcoes]] of Object.entries(casos))
      assert.deepEqual(await faltam(formato, arquivos, opcoes), falta, nome)
  })

test('a statement that began before its first movement leaves no day uncovered', async () => {
  const inicio = '20270726'
  assert.deepEqual(await faltam('ofx', [`a: ${JULHO}`, `a: ${VOLTA}`], { inicio }), [])
  // no bank can have begun before days of which it tells nothing
  assert.deepEqual(await faltam('ofx', [`a: ${JULHO}`, `a: ${VOLTA}`], { inicio: '19700101' }), [FERIAS])
})
