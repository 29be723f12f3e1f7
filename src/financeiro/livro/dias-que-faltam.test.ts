import assert from 'node:assert/strict'
import { test } from 'node:test'
import { somarDias } from '../dinheiro-datas.ts'
import { semLancamentos } from './dias-que-faltam.ts'
import { montarLivro } from './livro.ts'
import { janelaDoLivro } from './resumo.ts'

const dia = (n: number) => somarDias('2027-05-03', n)

/** A ledger with an entry on each of these days. */
const livroDe = (dias: string[]) =>
  montarLivro(
    dias
      .map(data => ({ id: data, data, tipo: 'entrada', valor: 10, categoria: 'x', situacao: 'realizado', em: data }))
      .map(linha => JSON.stringify(linha))
      .join('\n'),
  )

const todos = (de: string, ate: string): string[] => (de > ate ? [] : [de, ...todos(somarDias(de, 1), ate)])

const JULHO = todos('2027-06-01', '2027-07-25')
const AGOSTO = todos('2027-08-07', '2027-08-22')

test('the days of an absence are no days without money', () => {
  const casos: [nome: string, dias: string[], diz: string | null, janela?: { inicio: string; fim: string }][] = [
    ['one sale told on the return', [...JULHO, '2027-08-23'], 'Sem lançamentos de 26/07 a 22/08.'],
    ['the last 16 days imported', [...JULHO, ...AGOSTO], 'Sem lançamentos de 26/07 a 06/08.'],
    ['a sale in the middle', [...JULHO, '2027-07-30', ...AGOSTO], 'Sem lançamentos de 31/07 a 06/08.'],
    ['the missing days imported too', todos('2027-06-01', '2027-08-22'), null],
    ['the window has gone on', [...JULHO, ...todos('2027-08-07', '2027-09-15')], null],
    [
      'another company has sold since',
      JULHO,
      'Sem lançamentos de 26/07 a 23/08.',
      { inicio: '2027-07-25', fim: '2027-08-23' },
    ],
    ['a quiet week', [...JULHO, ...todos('2027-08-02', '2027-08-22')], 'Sem lançamentos de 26/07 a 01/08.'],
    ['six quiet days', [...JULHO, ...todos('2027-08-01', '2027-08-22')], null],
    ['one payment a fortnight', [0, 14, 28, 42, 56, 70].map(dia), null],
    ['three payments a month, from the first on', ['2027-07-05', '2027-07-15', '2027-07-25', '2027-08-05'], null],
    [
      'a season that ended two months ago',
      [...todos('2027-04-01', '2027-06-05'), '2027-07-05', '2027-08-05', '2027-09-05'],
      null,
    ],
    [
      'a year later',
      [...todos('2026-05-01', '2026-06-30'), ...todos('2026-08-01', '2027-08-22')],
      'Sem lançamentos de 01/07/2026 a 31/07/2026.',
      { inicio: '2026-05-01', fim: '2027-08-22' },
    ],
    ['a ledger that has just begun', ['2027-08-01', '2027-08-23'], null],
    ['an empty ledger', [], null],
  ]
  for (const [nome, dias, diz, janela] of casos) {
    const livro = livroDe(dias)
    assert.equal(semLancamentos(livro, janela ?? janelaDoLivro(livro, '2027-08-23'))?.frase ?? null, diz, nome)
  }
})

test('in ordinary weeks, with statements on Mondays and sales told on Fridays, no day counts as missing', () => {
  for (let hoje = 0; hoje < 70; hoje++) {
    const segunda = hoje - (hoje % 7)
    const sextas = todos(dia(0), dia(hoje)).filter((_, n) => n % 7 === 4)
    const livro = livroDe([...todos(dia(-30), dia(segunda - 1)), ...sextas.filter(sexta => sexta >= dia(segunda))])
    // the ledger's own days, and those of a group in which another company sells every day
    for (const janela of [janelaDoLivro(livro, dia(hoje)), { inicio: dia(hoje - 29), fim: dia(hoje) }])
      assert.equal(semLancamentos(livro, janela), null, dia(hoje))
  }
})
