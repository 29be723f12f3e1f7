import assert from 'node:assert/strict'
import { test } from 'node:test'
import { criarFerramentas } from '../../motor/ferramentas.ts'
import { FERRAMENTAS_CLAUDE, ferramentasDoClaude } from '../../motor/permitidas.ts'
import { DEFINICOES_MCP } from './definicoes.ts'

const nomes = DEFINICOES_MCP.map(({ name }) => name)

test('clients see exactly the tools that the runner may answer, in their own order', () => {
  assert.deepEqual([...nomes].sort(), [...FERRAMENTAS_CLAUDE].sort())
  assert.deepEqual(
    [nomes[0], nomes[8], nomes[13], nomes[24]],
    ['negocio_contexto', 'painel_atualizar', 'rotina_registrar', 'google_agir'],
  )
  // an action without a definition would never be offered
  const { nomes: comAcao } = criarFerramentas({
    raiz: '/nenhuma',
    lerPainel: async () => null,
    permitidas: ferramentasDoClaude('agir', { paginas: true }),
  })
  assert.deepEqual(
    comAcao.filter(nome => !nomes.includes(nome)),
    [],
  )
})

interface Esquema {
  type?: unknown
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
  for (const { name, inputSchema } of DEFINICOES_MCP) {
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
