import { DEFINICOES_DOS_ESPECIALISTAS } from './especialistas.ts'
import { DEFINICOES_DO_FINANCEIRO } from './financeiro.ts'
import type { Definicao } from './formato.ts'
import { DEFINICOES_DO_GOOGLE } from './google.ts'
import { DEFINICOES_DO_GRUPO } from './grupo.ts'
import { DEFINICOES_DO_NEGOCIO } from './negocio.ts'
import { DEFINICOES_OPERACAO } from './operacao.ts'
import { DEFINICOES_PAGINAS } from './paginas.ts'
import { PAINEL_ATUALIZAR } from './painel.ts'
import { DEFINICOES_DOS_REGISTROS } from './registros.ts'

/** The tools that every edition offers, in the order in which the person's Claude sees them. */
export const DEFINICOES_MCP: Definicao[] = [
  ...DEFINICOES_DO_NEGOCIO,
  PAINEL_ATUALIZAR,
  ...DEFINICOES_DO_GRUPO,
  ...DEFINICOES_DOS_REGISTROS,
  ...DEFINICOES_DO_FINANCEIRO,
  ...DEFINICOES_DOS_ESPECIALISTAS,
  ...DEFINICOES_DO_GOOGLE,
]

/** The tools of an edition. A company whose actions are paused keeps them: the answers tell how to act in it. */
export const definicoesMcp = (modo: string | undefined, { paginas = false } = {}) =>
  modo === 'agir' ? [...DEFINICOES_MCP, ...DEFINICOES_OPERACAO, ...(paginas ? DEFINICOES_PAGINAS : [])] : DEFINICOES_MCP
