import { Lexer } from 'marked'
import { elemento } from '../comum/html.ts'
import { mostrarMarkdown } from '../comum/markdown.ts'

/** A piece of an answer that grows while it arrives. */
export interface Bloco {
  elemento: HTMLElement
  acrescentar(pedaco: string): void
  /** The whole text, in place of what came so far. */
  completar(texto: string): void
  terminar(): void
}

export function criarRaciocinio(): Bloco {
  const titulo = elemento('summary', 'shimmer', 'Pensando…')
  const corpo = elemento('div', 'thinking-text')
  return {
    elemento: elemento('details', 'thinking', titulo, corpo),
    acrescentar: pedaco => corpo.append(pedaco),
    completar(texto) {
      corpo.textContent = texto
    },
    terminar() {
      titulo.className = ''
      titulo.textContent = 'Raciocínio'
    },
  }
}

/**
 * How much of a growing text can no longer change its look, and how much of it may show. The last two parts can still
 * change: a list may go on after what looked like a new paragraph.
 */
export function medir(texto: string) {
  const partes = new Lexer().blockTokens(texto)
  const comTexto = partes.flatMap(({ type }, i) => (type === 'space' ? [] : [i]))
  const pronto = partes.slice(0, comTexto.at(-2) ?? 0).reduce((soma, { raw }) => soma + raw.length, 0)
  const { type, raw = '' } = partes.at(-1) ?? {}
  // a table is one from its second line on
  const quaseTabela = type === 'paragraph' && raw.startsWith('|')
  return { pronto, visivel: quaseTabela ? texto.length - raw.length : texto.length }
}

/** Markdown that grows: once per picture, and only its last parts, it becomes a page. The end converts it as a whole. */
export function criarTexto(acharNota: (destino: string) => string | undefined): Bloco {
  const pagina = elemento('div', 'md streaming')
  const opcoes = { quebras: true, acharNota }
  let texto = ''
  /** The text that the page last showed as a whole. */
  let mostrado = ''
  /** What the nodes that may still change show. */
  let resto = ''
  let prontos = 0
  let quadro = 0

  function mostrarFim() {
    quadro = 0
    const { pronto, visivel } = medir(resto)
    const fim = resto.slice(pronto, visivel)
    if (pronto) {
      mostrarMarkdown(pagina, resto.slice(0, pronto), { ...opcoes, depoisDe: prontos })
      prontos = pagina.childNodes.length
      resto = resto.slice(pronto)
    }
    mostrarMarkdown(pagina, fim, { ...opcoes, depoisDe: prontos })
  }

  function mostrarTudo() {
    cancelAnimationFrame(quadro)
    quadro = 0
    prontos = 0
    resto = mostrado = texto
    mostrarMarkdown(pagina, texto, opcoes)
  }

  return {
    elemento: pagina,
    acrescentar(pedaco) {
      texto += pedaco
      resto += pedaco
      quadro ||= requestAnimationFrame(mostrarFim)
    },
    completar(inteiro) {
      texto = inteiro
      mostrarTudo()
    },
    terminar() {
      pagina.classList.remove('streaming')
      if (mostrado !== texto) mostrarTudo()
    },
  }
}
