import assert from 'node:assert/strict'
import { test } from 'node:test'
import { conferirInstancia } from './conferir.ts'
import { paraClaude } from './para-claude.ts'
import { sugestaoDeFicha } from './sugestao.ts'

const lida = (dados: object) =>
  paraClaude({ ...conferirInstancia({ negocio: { nome: 'Ana' }, ...dados }), gravadoEm: null })

test('the Claude reads answers, and null where there is none', () => {
  assert.deepEqual(paraClaude(null).preenchida, false)
  const resposta = lida({
    negocio: { nome: 'Ana', modelo: 'curso', comoVende: ['whatsapp', 'online'] },
    estagio: 'comecando',
    ferramentas: { email: { usa: 'sim', quais: [{ id: 'mailchimp', nome: 'Mail Chimp' }] } },
    limites: { avisar: { canal: 'e-mail' }, voz: true },
  })
  assert.deepEqual(resposta.negocio, {
    nome: 'Ana',
    o_que_vende: null,
    para_quem: null,
    modelo: { id: 'curso', titulo: 'Curso ou mentoria' },
    como_vende: ['WhatsApp', 'Pela internet'],
    ticket: null,
    site: null,
    cidade: null,
    uf: null,
    cor: null,
  })
  assert.deepEqual(resposta.estagio, { id: 'comecando', titulo: 'Começando' })
  assert.equal(resposta.ferramentas?.length, 10)
  assert.deepEqual(resposta.ferramentas?.slice(0, 2), [
    { frente: 'vendas', titulo: 'Contatos e vendas', usa: 'naosei', quais: [] },
    { frente: 'email', titulo: 'E-mail para a lista', usa: 'sim', quais: ['Mail Chimp'] },
  ])
  assert.deepEqual(resposta.limites, {
    teto_mensal_anuncios: null,
    sobre_o_teto: 'Sem teto definido: não crie gasto nenhum; deixe as campanhas prontas e pausadas.',
    horario: null,
    nao_mexer: [],
    quem_avisar: { nome: null, canal: 'e-mail' },
    observacoes: null,
  })
  // a record from another hand
  assert.deepEqual(paraClaude({ pessoas: 'ninguém', limites: { tetoMensal: '500' } }).limites, {
    ...resposta.limites,
    quem_avisar: null,
  })
})

test('a ceiling of zero is no missing one, and a window past midnight says so', () => {
  const limites = (dados: object) => lida({ limites: dados }).limites
  assert.match(limites({ tetoMensal: 0 })!.sobre_o_teto, /^A pessoa não quer gastar/)
  assert.match(limites({ tetoMensal: 500 })!.sobre_o_teto, /^Gasto novo só até este valor/)
  const horario = (inicio: string, fim: string) => limites({ horario: { inicio, fim } })!.horario
  assert.deepEqual(horario('22:00', '02:00'), {
    inicio: '22:00',
    fim: '02:00',
    passa_da_meia_noite: true,
    frase: 'das 22:00 às 02:00 do dia seguinte',
  })
  assert.equal(horario('08:00', '20:00')?.frase, 'das 08:00 às 20:00')
})

test("an empty form opens with what the app knows, the person's own words first", () => {
  const identidade = {
    nome: 'Marca',
    site: 'https://marca.com.br/',
    cores: { primaria: '#ABCDEF' },
    perfil: { oferta: 'Cursos', publico: 'Noivas' },
  }
  const casos: [conhecido: object, negocio: object][] = [
    [{}, {}],
    [{ empresa: { nome: ' ', cor: 'azul', uf: 'São Paulo' }, identidade: null }, {}],
    [
      { empresa: { nome: 'Ana', cor: null, local: { cidade: 'Campinas', uf: 'sp' } }, identidade },
      {
        nome: 'Ana',
        oQueVende: 'Cursos',
        paraQuem: 'Noivas',
        site: 'https://marca.com.br/',
        cidade: 'Campinas',
        uf: 'SP',
        cor: '#abcdef',
      },
    ],
    [
      { empresa: { nicho: 'Bolos', site: 'ana.com.br', cor: '#111111' } },
      { oQueVende: 'Bolos', site: 'ana.com.br', cor: '#111111' },
    ],
  ]
  for (const [conhecido, negocio] of casos) assert.deepEqual(sugestaoDeFicha(conhecido), { negocio })
})
