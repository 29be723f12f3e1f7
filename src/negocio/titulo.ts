// A note's titles without what the editor that wrote them puts around their words.

const ANCORA = /\{#[^{}\n]*\}\s*$/
const IMAGEM = /!\[[^\]]*\]\([^)]*\)/g
const LINK = /\[([^\]]+)\]\((?:https?:|mailto:|tel:|#)[^)\s]*\)/g
/** Taken away twice: one may stand around another. */
const ENFASE = /(\*+|`+)(?=\S)([^*`]+)(?<=\S)\1/g
/** Online editors put a backslash before whatever could be markup. */
export const semEscapes = (texto: string) => texto.replace(/\\([!-/:-@[-`{-~])/g, '$1')
/** A longer line is no title, and would take long. */
const MAIOR_TITULO = 2000

/** A title's own words. */
export const semMarcas = (titulo: string) =>
  titulo.length > MAIOR_TITULO
    ? titulo
    : semEscapes(
        titulo.replace(ANCORA, '').replace(IMAGEM, '').replace(LINK, '$1').replace(ENFASE, '$2').replace(ENFASE, '$2'),
      ).trim()

/** The text with its headings as they are read: "## Bolos {#bolos}" is about "Bolos". */
export const semAncoras = (texto: string) => texto.replace(/^#.*$/gm, linha => linha.replace(ANCORA, ''))

/** What a text calls itself in its first heading of the first level; a logo in such a heading is no name. */
export function primeiroTitulo(texto: string) {
  for (const [, titulo] of texto.matchAll(/^#[^\S\n]+(\S.*)$/gm)) {
    const limpo = semMarcas(titulo!)
    if (limpo) return limpo
  }
  return null
}
