import { carregarFluxos } from '../src/claude/fluxos/fluxos.ts'
import { carregarEdicao } from '../src/negocio/edicao.ts'

/** A small library of workflows, loaded as in the app. */
export const FLUXOS = carregarFluxos({
  raizApp: 'testes/publica',
  edicao: carregarEdicao('testes/publica', 'publica'),
  nomeProduto: 'App',
})
