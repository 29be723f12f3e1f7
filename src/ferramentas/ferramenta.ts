import { cortar, emTexto, emUmaLinha, type Objeto } from '../negocio/texto.ts'
import type { Acao } from './chamada.ts'
import type { Definicao } from './formato.ts'

/**
 * Who has a tool: the in-app chat and the person's own Claude; that Claude in every edition; only where it acts on its own;
 * only where such an edition also publishes pages.
 */
export type Direito = 'chat' | 'claude' | 'operacao' | 'paginas'

/** One line about a call. */
type Resumo = (entrada: Objeto) => string

/** A tool, whole: what is not said here follows from it. */
export interface Ferramenta {
  nome: string
  /** How the app names it while it runs. */
  titulo: string
  resumo?: Resumo
  para: Direito
  /** As the person's Claude sees it, under the same title when it gives none. */
  definicao: Omit<Definicao, 'name' | 'title'> & { title?: string }
  agir: Acao
}

export const campo =
  (nome: string, maximo: number): Resumo =>
  entrada =>
    cortar(emTexto(entrada[nome]), maximo)

export const linha =
  (nome: string, maximo: number): Resumo =>
  entrada =>
    cortar(emUmaLinha(emTexto(entrada[nome])), maximo)
