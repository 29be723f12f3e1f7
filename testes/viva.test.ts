import assert from 'node:assert/strict'
import { after, before, describe, test } from 'node:test'
import { type App, abrirApp } from './app.ts'
import { conectarClaude } from './cliente.ts'
import type { JanelaDeTeste } from './janela.ts'
import { pastaTemporaria, semear } from './pasta-temporaria.ts'

describe("the living layer, while the person's Claude works in two companies", () => {
  const pasta = pastaTemporaria()
  const dados = pastaTemporaria()
  const daEscola = pastaTemporaria()
  let app: App
  let janela: JanelaDeTeste
  let claude: Awaited<ReturnType<typeof conectarClaude>>
  before(async () => {
    const escola = await daEscola
    await semear(escola, { '.produto/empresa.json': '{"nome":"Escola"}', 'notas/plano.md': '# Plano da escola' })
    await semear(await pasta, { 'notas/plano.md': '# Plano', 'notas/oferta.md': '# Oferta' })
    await semear(await dados, {
      'grupo.json': JSON.stringify({ versao: 1, empresas: [{ id: 'escola', pasta: escola }] }),
    })
    app = await abrirApp({ pasta: await pasta, dados: await dados, ambiente: { PRODUTO_MCP_TESTE: '1' } })
    janela = await app.janela()
    await janela.redimensionar(1440, 900)
    claude = await conectarClaude(app.dados)
    await janela.esperar(`window.__brain?.claudeEvent && !document.getElementById('splash')`)
  })
  after(async () => {
    await claude.cliente.close()
    await app.fechar()
  })

  const avisar = (agente: string, fase: string, texto = '', mais = {}) =>
    claude.usar('equipe_avisar', { agente, fase, texto, ...mais })

  test('only notes of the open company light up', async () => {
    await janela.executar(() => {
      const tocadas: (string | undefined)[] = []
      const { claudeEvent } = window.__brain!
      window.__brain!.claudeEvent = (arquivo, tipo) => {
        const nota = claudeEvent!(arquivo, tipo)
        tocadas.push(nota?.title)
        return nota
      }
      Object.assign(window, { tocadas })
    })
    await claude.usar('nota_ler', { empresa: 'escola', caminho: 'notas/plano.md' })
    await claude.usar('nota_ler', { caminho: 'notas/oferta.md' })
    await janela.esperar('tocadas.length')
    assert.deepEqual(await janela.executar('tocadas'), ['Oferta'])
    await janela.esperar(() => document.getElementById('sbar-claude-text')!.textContent!.endsWith(' conectado'))
  })

  test('who is at work circles the brain, also after the window was loaded again', async () => {
    await avisar('financeiro', 'inicio', 'Conferindo os pagamentos')
    await avisar('comercial', 'com_voce', 'Aprove o teto', { motivo: 'decisao' })
    const ativos = () => window.__brain!.agents!.active().map(chave => chave.split(':').at(-1))
    await janela.esperar(() => window.__brain!.agents!.active().length === 2)
    await janela.navegar('/')
    await janela.esperar(() => window.__brain?.agents?.active().length === 2)
    assert.deepEqual((await janela.executar(ativos)).sort(), ['comercial', 'financeiro'])
  })
})
