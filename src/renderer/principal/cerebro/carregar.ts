import { efeitosReduzidos } from '../../comum/efeitos.ts'
import { montarIcones } from '../../comum/icones.ts'
import { carregarPainelDoAssistente } from '../painel-do-assistente.ts'
import { escreverApresentacao } from './contagens.ts'
import { estado } from './estado.ts'
import { escolherLinksEmRepouso } from './foco.ts'
import { indexarGrafo } from './indices.ts'
import { posicionarNoCerebro } from './lobos.ts'
import type { Gaveta } from './montar.ts'
import { avisarQueLeu, lerGrafo, lerVersao, pulsarDepoisDeRecarregar, vigiarVersao } from './reconstruir.ts'

const DEPOIS_DA_CHEGADA = 2600

async function lerPrimeiroGrafo() {
  // asked before the notes: whatever is written from now on makes a difference to look for
  const versao = await lerVersao().catch(() => null)
  return { versao, grafo: await lerGrafo('O cérebro não carregou.') }
}

/** Reads the notes graph and starts the brain; any failure is the caller's to show. */
export async function carregarCerebro(gaveta: Gaveta) {
  carregarPainelDoAssistente()
  // what draws is a part of its own and loads while the notes are on their way
  const [{ grafo, versao }, { montarGrafo }] = await Promise.all([lerPrimeiroGrafo(), import('./montar.ts')])
  posicionarNoCerebro(grafo.nodes, grafo.sources)
  const fontes = new Map(grafo.sources.map(fonte => [fonte.id, fonte]))
  Object.assign(estado, indexarGrafo(grafo), {
    grafo,
    fontes,
    fontesVisiveis: new Set(fontes.keys()),
    emMovimento: !efeitosReduzidos(),
  })
  escolherLinksEmRepouso()
  avisarQueLeu([])
  escreverApresentacao()
  montarIcones()
  // a window that can't draw its brain lists the notes all the same
  vigiarVersao(versao)
  montarGrafo(document.getElementById('graph')!, gaveta)

  const pedida = estado.notas.get(new URLSearchParams(location.search).get('node') ?? '')
  if (pedida) setTimeout(gaveta.abrirNota, DEPOIS_DA_CHEGADA, pedida, { porSi: true })
  pulsarDepoisDeRecarregar(DEPOIS_DA_CHEGADA)
}
