// What the windows learn of a company's figures.
import type { Cartao } from './painel/cartao.ts'

export interface Serie {
  tipo?: string
  rotulo?: string
  titulo?: string
  /** One a day; null where nobody read one. */
  valores?: unknown[]
  /** Day of the first, AAAA-MM-DD. */
  inicio?: string
}

/** A figure as a record holds it: an edition's example also writes texts. */
type Valor = number | string | null

interface Indicador {
  id?: string
  rotulo?: string
  valor?: Valor
  formato?: string
  nota?: string
}

interface Tabela {
  titulo?: string
  colunas?: string[]
  /** By column: "r" stands at the right. */
  alinhar?: string[]
  linhas?: unknown[][]
}

/** What an area tells beyond its card. Only an edition's example has it. */
interface Detalhe {
  kpis?: Indicador[]
  graficos?: Serie[]
  tabelas?: Tabela[]
  notas?: string[]
  /** The assistant to ask, and what. */
  agente?: string
  pedido?: string
}

/** A dashboard card as the screens read it. */
export interface CartaoDoPainel extends Partial<Pick<Cartao, 'rotulo' | 'unidade' | 'conta' | 'periodo' | 'fonte'>> {
  id?: string
  valor?: Valor
  formato?: string
  aviso?: string
  cor?: string
  lado?: string
  /** "empresa" keeps it out of the panel over the brain. */
  so?: string
  variacao?: { valor?: number | null; rotulo?: string; formato?: string }
  serie?: Serie
  linhas?: Indicador[]
  progresso?: { atual?: number; alvo?: number; rotulo?: string }
  /** A note source: its part of the brain lights up with the card. */
  lobo?: string
  detalhe?: Detalhe
}

/** The dashboard: what stands in a company's record, with the ledger's figures over it, or an edition's example. */
export interface PainelDaTela {
  cartoes?: CartaoDoPainel[]
  /** Names the days that the figures cover. */
  janela?: string
  /** ISO instant of the last update. */
  atualizado?: string
  exemplo?: boolean
  /** Last day that the figures of the social networks cover. */
  redesAte?: string
  leituras?: { financeiro?: { fonte?: string; em?: string } }
  empresa?: object
}
