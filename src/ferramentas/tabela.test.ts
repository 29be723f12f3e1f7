import assert from 'node:assert/strict'
import { test } from 'node:test'
import { AjvJsonSchemaValidator } from '@modelcontextprotocol/sdk/validation/ajv'
import { SITUACOES as DA_AGENDA } from '../equipe/agenda/conferir.ts'
import { SITUACOES as DA_ROTINA } from '../equipe/agenda/rotina-hoje.ts'
import { DIAS, TIPOS } from '../equipe/agenda/trabalho.ts'
import { FASES, MOTIVOS, ONDE, RESULTADOS } from '../equipe/missao/conferir.ts'
import { EQUIPE } from '../equipe/missao/equipe.ts'
import { SITUACOES_DO_CLAUDE } from '../operacao/solucoes/estado.ts'
import { ehPastaDePagina } from '../paginas/pacote/pacote.ts'
import { criarFerramentas } from './ferramentas.ts'
import type { Definicao } from './formato.ts'
import { definicoesMcp, ferramentasDoClaude } from './tabela.ts'

const TODAS = definicoesMcp('agir', { paginas: true })
const nomesDe = (definicoes: Definicao[]) => definicoes.map(({ name }) => name)

test('clients see exactly the tools that the runner may answer, in each edition, and each has its action', () => {
  const casos: [modo: string | undefined, paginas: boolean, quantas: number, ultima: string][] = [
    ['rascunho', true, 25, 'google_agir'],
    ['Agir', true, 25, 'google_agir'],
    [undefined, true, 25, 'google_agir'],
    ['agir', false, 30, 'agenda_registrar'],
    ['agir', true, 32, 'pagina_despublicar'],
  ]
  for (const [modo, paginas, quantas, ultima] of casos) {
    const nomes = nomesDe(definicoesMcp(modo, { paginas }))
    assert.deepEqual([nomes.length, new Set(nomes).size, nomes.at(-1)], [quantas, quantas, ultima])
    const permitidas = ferramentasDoClaude(modo ?? '', { paginas })
    assert.deepEqual(nomes.toSorted(), permitidas.toSorted())
    assert.deepEqual(criarFerramentas({ raiz: '/nenhuma', lerPainel: async () => null, permitidas }).nomes, permitidas)
  }
  assert.deepEqual(
    [0, 8, 13].map(i => TODAS[i]!.name),
    ['negocio_contexto', 'painel_atualizar', 'rotina_registrar'],
  )
})

test('what the list costs a conversation, and what a client shows the model of each tool', () => {
  const tokens = JSON.stringify(TODAS).length / 3.5
  assert.ok(tokens <= 20_000, `${Math.round(tokens)} tokens`)
  // some show no more of a description
  for (const { name, description } of TODAS) assert.ok(description.length <= 2048, name)
})

interface Esquema {
  type?: unknown
  enum?: string[]
  description?: string
  properties?: Record<string, Esquema>
  required?: string[]
  items?: Esquema
}

/** Every schema inside another one, with the path of its field. */
function* campos(esquema: Esquema, onde: string): Generator<[string, Esquema]> {
  yield [onde, esquema]
  for (const [nome, campo] of Object.entries(esquema.properties ?? {})) yield* campos(campo, `${onde}.${nome}`)
  if (esquema.items) yield* campos(esquema.items, `${onde}[]`)
}

test('schemas: closed at the top, every required field there, the phrase on what leaves the computer where it belongs', () => {
  const comFrase: string[] = []
  const conferirEsquema = new AjvJsonSchemaValidator().getValidator({ $ref: 'http://json-schema.org/draft-07/schema#' })
  for (const { name, inputSchema } of TODAS) {
    assert.equal(conferirEsquema(inputSchema).errorMessage, undefined, name)
    assert.equal(inputSchema.additionalProperties, false, name)
    for (const [onde, { type, description = '', properties = {}, required = [] }] of campos(inputSchema, name)) {
      assert.ok(type, onde)
      for (const campo of required) assert.ok(properties[campo], `${onde}.${campo}`)
      if (description.endsWith('só entra aqui se ela pedir isso de forma explícita.')) comFrase.push(onde)
    }
  }
  assert.deepEqual(comFrase, [
    'especialista_consultar.pedido',
    'especialista_consultar.material',
    'especialista_consultar.arquivo',
    'conformidade_conferir.texto',
  ])
})

test('a field offers what its action takes', () => {
  const campo = (ferramenta: string, nome: string) => {
    const { inputSchema } = TODAS.find(({ name }) => name === ferramenta)!
    return inputSchema.properties[nome] as Esquema
  }
  const listas: [ferramenta: string, campo: string, valores: readonly string[]][] = [
    ['equipe_avisar', 'agente', EQUIPE.map(({ id }) => id)],
    ['equipe_avisar', 'fase', FASES],
    ['equipe_avisar', 'motivo', MOTIVOS],
    ['equipe_avisar', 'onde', ONDE],
    ['equipe_avisar', 'resultado', RESULTADOS],
    ['solucao_marcar', 'situacao', SITUACOES_DO_CLAUDE],
    ['agenda_registrar', 'situacao', DA_AGENDA],
    ['agenda_registrar', 'tipo', TIPOS],
    ['rotina_registrar', 'situacao', DA_ROTINA],
  ]
  for (const [ferramenta, nome, valores] of listas) assert.deepEqual(campo(ferramenta, nome).enum, valores, nome)
  assert.deepEqual(campo('agenda_registrar', 'dias').items?.enum, DIAS)

  const aceita = (nome: string, valor: string) =>
    new AjvJsonSchemaValidator().getValidator(campo('pagina_publicar', nome) as object)(valor).valid
  const enderecos = ['abc', 'a'.repeat(40), 'ab', 'a'.repeat(41), '-abc', 'abc-', 'Abc', 'ação']
  assert.deepEqual(
    enderecos.filter(endereco => aceita('endereco', endereco)),
    enderecos.slice(0, 2),
  )
  const pasta = 'entregas/paginas/'
  for (const nome of ['a', '7'.repeat(71), '', 'a'.repeat(72), 'a/b', '../a', 'A'])
    assert.equal(aceita('pagina', pasta + nome), ehPastaDePagina(pasta + nome), nome)
})
