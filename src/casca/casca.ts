import type { Produto } from '../negocio/produto.ts'
import type { Objeto } from '../negocio/texto.ts'
import type { Janela, Shell } from '../plataforma/contrato.ts'
import type { criarChave } from './chave.ts'
import type { Janelas } from './janelas.ts'
import type { Mensagens } from './mensagens.ts'
import type { Partida } from './partida.ts'
import type { RespostaDaRota } from './servidor.ts'

/** What the pieces of the shell share. */
export interface Casca {
  shell: Shell
  produto: Produto
  partida: Partida
  janelas: Janelas
  pecas: Pecas
  /** The account key of the AI endpoint. */
  chave: ReturnType<typeof criarChave>
  mensagens: Mensagens
  /** Notes a line in the local log; never fails. */
  log(linha: string): void
  /** The newest lines of the log. */
  ultimasLinhas(quantas: number): string[]
}

/**
 * What the running app gains one after another: start-up sets each member when it exists. A menu item or an event that
 * calls one which isn't there does nothing.
 */
export interface Pecas {
  /** Opens the main window. */
  abrirDeNovo?(): void
  copiarDiagnostico?(): Promise<void>
  abrirConectar?(): Janela | undefined
  abrirBoasVindas?(): Janela
  /** The company form; without an identifier, the open company's. */
  abrirFicha?(empresa?: string): Janela | undefined
  /** The daily routine's situation in a company's folder. */
  lerRotina?(pasta: string): Promise<Objeto>
  /** Whoever ends the process calls `parar` first: a running answer is saved when it returns. */
  assistente?: { parar(): void }
  conector?: { iniciar(): Promise<unknown>; parar(): Promise<unknown>; estado(): Promise<unknown> }
  operacao?: {
    disponivel: boolean
    iniciar(): void
    parar(): void
    rota(endereco: URL): Promise<RespostaDaRota | null>
    /** Whether the open company has a form. */
    temFicha(): Promise<boolean>
  }
  primeirosPassos?: { precisaAbrir(): Promise<boolean>; marcarVisto(): Promise<unknown> }
  /** Drives the windows and ends the process itself. */
  verificar?(principal: Janela): Promise<unknown>
}

/** Whether the edition's people have the daily routine. */
export const temRotina = ({ edicao }: Produto) => Boolean(edicao.config.fluxos?.includes('rotina-do-dia'))
