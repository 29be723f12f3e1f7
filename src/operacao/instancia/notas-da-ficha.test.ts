import assert from 'node:assert/strict'
import { test } from 'node:test'
import { abrirOperacao, EDICAO } from '../../../testes/sala-da-operacao.ts'
import { falha, segurarArquivo } from '../../../testes/sistema-falho.ts'
import { substituirContexto } from '../../negocio/contexto/substituir.ts'
import { prepararPasta } from '../../negocio/pasta-cliente.ts'
import { sistemaReal } from '../../negocio/sistema.ts'
import { novidadesDaFicha, recadoDaFicha } from './notas-da-ficha.ts'

const NEGOCIO = { nome: 'Ana Cursos', oQueVende: 'Curso de bolos', ticket: 'R$ 347' }

test('of the form and a note that somebody has changed the newer one holds, until the other has been put right', async () => {
  const { operacao, empresa } = await abrirOperacao()
  const { pasta } = empresa
  const { dirModelo } = EDICAO
  await prepararPasta(pasta, dirModelo)
  const salvar = async (negocio: object, dados = {}) => {
    const { notas } = await operacao.pedido('ficha-salvar', {
      dados: { negocio: { ...NEGOCIO, ...negocio }, ...dados },
    })
    return (notas as { mantidas: string[] }).mantidas
  }
  const completar = (texto: string) =>
    substituirContexto(pasta, '01-negocio', `---\norigem: claude\ncriado: x\n---\n\n${texto}\n`, { dirModelo })
  const paraClaude = async () => {
    const lida = (await operacao.instanciaParaClaude(empresa)) as Record<string, unknown>
    return lida.ficha_e_notas
  }
  const daNota = (maisNovo: string[]) => [{ nota: 'contexto/01-negocio.md', mais_novo_na_ficha: maisNovo }]
  const linhas = async () => (await recadoDaFicha(pasta)).match(/(?<=^- ).+$/gm) ?? []

  assert.deepEqual([await salvar({}), await paraClaude(), await linhas()], [[], undefined, []])
  const { sabe: doComeco } = await novidadesDaFicha(pasta, undefined)
  await completar('Curso de bolos por R$ 347.')
  assert.deepEqual(await paraClaude(), daNota([]))
  assert.deepEqual(await linhas(), [])

  assert.deepEqual(await salvar({ ticket: 'R$ 397' }), ['01-negocio'])
  assert.deepEqual(await linhas(), ['Preço ou ticket: R$ 397'])
  // a later save about something else takes nothing back
  await salvar({ ticket: 'R$ 397', oQueVende: '' }, { pessoas: [{ nome: 'Bia', papel: 'vendas' }] })
  const naFicha = ['O que vende: não é mais "Curso de bolos"', 'Preço ou ticket: R$ 397']
  assert.deepEqual([await linhas(), await paraClaude()], [naFicha, daNota(naFicha)])
  // a conversation that began before the note was completed
  let sabe = doComeco
  const novidades = async () => {
    const { texto, ...agora } = await novidadesDaFicha(pasta, sabe)
    sabe = agora.sabe
    return texto
  }
  const leia =
    'Mudou depois do começo desta conversa: contexto/01-negocio.md. Leia de novo, com nota_ler, antes de responder: vale o que está lá agora.'
  const vale = (...respostas: string[]) =>
    `A pessoa mudou a ficha da empresa. Daqui em diante vale: ${respostas.join('; ')}.`
  assert.equal(await novidades(), `(${leia} ${vale(...naFicha, 'Pessoas: Bia, vendas')})`)
  assert.equal(await novidades(), '')

  await completar('Curso de bolos por R$ 397.')
  assert.deepEqual([await linhas(), await paraClaude()], [[], daNota([])])

  // told to the Claude, who put it into the note: the form's older price doesn't come back with another answer
  await completar('Curso de bolos por R$ 420.')
  await salvar({ ticket: 'R$ 397', cidade: 'Olinda' })
  assert.deepEqual(await paraClaude(), daNota(['Cidade: Olinda', 'O que vende: Curso de bolos']))
  const semBia = 'Pessoas: não é mais "Bia, vendas"'
  assert.equal(await novidades(), `(${leia} ${vale('Cidade: Olinda', 'O que vende: Curso de bolos', semBia)})`)

  // but it does when the person has changed it, and back again
  await salvar({ ticket: 'R$ 450', cidade: 'Olinda' })
  await salvar({ ticket: 'R$ 397', cidade: 'Olinda' })
  await salvar({ ticket: 'R$ 397', cidade: 'Recife' })
  assert.deepEqual(await linhas(), ['Cidade: Recife', 'O que vende: Curso de bolos', 'Preço ou ticket: R$ 397'])
  assert.equal(await novidades(), `(${vale('Cidade: Recife', 'Preço ou ticket: R$ 397')})`)
})

test('of a note that is open in another program while the form is saved, every AI hears what it does not say yet', async t => {
  const { operacao, empresa } = await abrirOperacao()
  await prepararPasta(empresa.pasta, EDICAO.dirModelo)
  const salvar = async (ticket: string, oQueVende: string) =>
    (await operacao.pedido('ficha-salvar', { dados: { negocio: { ...NEGOCIO, ticket, oQueVende } } })).notas
  await salvar('R$ 347', 'Bolos')
  const { fs } = sistemaReal
  t.after(() => Object.assign(sistemaReal, { fs }))
  const presas = {
    read: () => segurarArquivo(t, '01-negocio.md'),
    replaced: () => {
      const rename = (de: string, para: string) =>
        para.endsWith('01-negocio.md') ? Promise.reject(falha('EPERM')) : fs.rename(de, para)
      Object.assign(sistemaReal, { fs: { ...fs, rename } })
    },
  }
  for (const [i, [naoPodeSer, segurar]] of Object.entries(presas).entries()) {
    segurar()
    const preenchidas = ['02-equipe', '05-frentes-ativas']
    assert.deepEqual(await salvar(`R$ ${i}`, 'Bolos'), { preenchidas, mantidas: ['01-negocio'] }, naoPodeSer)
    Object.assign(sistemaReal, { fs })
    assert.match(await recadoDaFicha(empresa.pasta), new RegExp(`^- Preço ou ticket: R\\$ ${i}$`, 'm'))
  }
  await salvar('R$ 1', 'Tortas')
  assert.equal(await recadoDaFicha(empresa.pasta), '')
})
