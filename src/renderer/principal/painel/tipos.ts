import type { Cartao } from '../../../financeiro/painel/cartao.ts'
import type { Serie } from '../figuras/mini-grafico.ts'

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

/** The dashboard as the page server gives it. */
export interface PainelDaTela {
  cartoes?: CartaoDoPainel[]
  /** Names the days that the figures cover. */
  janela?: string
  /** How many they are. */
  janelaDias?: number
  /** ISO instant of the last update. */
  atualizado?: string
  exemplo?: boolean
  /** Last day that the figures of the social networks cover. */
  redesAte?: string
  leituras?: { financeiro?: { fonte?: string; em?: string } }
  empresa?: object
}

/** After every reading of the dashboard; `mudou` when it brought another one. */
export interface DadosDoPainel {
  painel: PainelDaTela | null
  auto: object | null
  mudou: boolean
}
