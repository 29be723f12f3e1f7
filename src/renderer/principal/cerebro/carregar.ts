import { carregarPainelDoAssistente } from '../painel-do-assistente.ts'

/** Reads the notes graph and starts the brain; any failure is the caller's to show. */
export async function carregarCerebro() {
  carregarPainelDoAssistente()
  const resposta = await fetch('api/graph')
  const grafo = (await resposta.json()) as { error?: string }
  if (!resposta.ok) throw new Error(grafo.error || 'O cérebro não carregou.')
}
