import { Lexer } from 'marked'
import { elemento } from '../../comum/html.ts'
import { mostrarMarkdown } from '../../comum/markdown.ts'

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

/** A table with at least one whole row: the two lines that make it one, then its whole rows. */
const TABELA = /^(.*\n.*\n)(?:.*\n)+/

/** The beginning of a list's next item: until its text comes, it would make a heading of the line above. */
const MARCA_SOZINHA = /\n[ >]*[-=]+ *$/

/**
 * How much of a growing text can no longer change its look, and how much of it may show. The last two parts can still
 * change: a list may go on after what looked like a new paragraph. Of a table only the last row can: `cabeca` is what
 * the text after the others needs before it, to go on with the same table.
 */
export function medir(texto: string) {
  const partes = new Lexer().blockTokens(texto)
  const comTexto = partes.flatMap(({ type }, i) => (type === 'space' ? [] : [i]))
  const antesDe = (parte = 0) => partes.slice(0, parte).reduce((soma, { raw }) => soma + raw.length, 0)

  const ultima = comTexto.at(-1) ?? 0
  const tabela = partes[ultima]?.type === 'table' && TABELA.exec(partes[ultima].raw)
  if (tabela) return { pronto: antesDe(ultima) + tabela[0].length, visivel: texto.length, cabeca: tabela[1]! }

  const { type, raw = '' } = partes.at(-1) ?? {}
  // a table is one from its second line on
  const quaseTabela = type === 'paragraph' && raw.startsWith('|')
  const [incerto = ''] = quaseTabela ? [raw] : (MARCA_SOZINHA.exec(texto) ?? [])
  return {
    pronto: antesDe(comTexto.at(-2)),
    visivel: texto.length - incerto.length,
    cabeca: '',
  }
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
  /** Nodes of the table with which that goes on. */
  let linhas = 0
  let quadro = 0

  const mostrar = (parte: string) =>
    mostrarMarkdown(pagina, parte, { ...opcoes, depoisDe: prontos, linhasProntas: linhas })

  function mostrarFim() {
    quadro = 0
    const { pronto, visivel, cabeca } = medir(resto)
    const fim = cabeca + resto.slice(pronto, visivel)
    if (pronto) {
      mostrar(resto.slice(0, pronto))
      const ultimo = pagina.lastElementChild
      const tabela = cabeca && ultimo instanceof HTMLTableElement ? ultimo : null
      prontos = tabela ? [...pagina.childNodes].indexOf(tabela) : pagina.childNodes.length
      linhas = tabela ? tabela.tBodies[0]!.childNodes.length : 0
      resto = cabeca + resto.slice(pronto)
    }
    mostrar(fim)
  }

  function mostrarTudo() {
    cancelAnimationFrame(quadro)
    quadro = 0
    prontos = linhas = 0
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
