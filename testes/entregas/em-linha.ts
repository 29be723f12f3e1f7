import { html, Marcacao } from '../../src/renderer/comum/html.ts'

/** Longer words may go on in the next line. */
const MAIOR_PALAVRA = 20
const ETIQUETA_OU_LONGA = new RegExp(`<[^>]*>|[^\\s<]{${MAIOR_PALAVRA + 1},}`, 'g')
const LETRA = '(?:&#?\\w+;|[^&])'
/** What links and addresses are made of. */
const MARCA = '(?:[@._/?=-]|&amp;)'
/**
 * Breaks come after such a mark, but never within a date or an amount: it would become another one. Where no mark comes
 * for longer than any word of the language, after any letter.
 */
const PEDACO = new RegExp(`${LETRA}{1,30}?(?:$|(?<=${MARCA})(?!\\d|${MARCA}))|${LETRA}{${MAIOR_PALAVRA}}`, 'g')

/** Neither a sheet nor a column is narrower than its longest word. */
export const comQuebras = ({ texto }: Marcacao) =>
  new Marcacao(
    texto.replace(ETIQUETA_OU_LONGA, trecho => (trecho.startsWith('<') ? trecho : trecho.match(PEDACO)!.join('<wbr>'))),
  )

/** What a reader sees of it: each of its letters is one. */
export const semMarcacao = (texto: string) => texto.replace(/<[^>]*>/g, '').replace(/&#?\w+;/g, '-')

/** In letters, the longest piece that stays in one line. */
export const maiorPedaco = ({ texto }: Marcacao) =>
  semMarcacao(texto.replace(/<w?br>/g, ' '))
    .split(/[ \n]+/)
    .reduce((maior, { length }) => Math.max(maior, length), 0)

/** An encyclopedia's addresses hold brackets of their own. */
export const LINK = /\[([^\]]+)\]\(((?:https?|mailto|tel):(?:[^()\s]|\([^()\s]*\))+)\)/g
/** To another place in the text, or to a file that stays on its author's computer. */
const SEM_DESTINO = /\[([^\]]+)\]\((?:#[^)]*|(?![a-z]+:)[^()\s]*\.\w{2,5})\)/gi
export const NOTA_DE_RODAPE = /^\[\^([^\]]+)\]:\s*/m
/** As it stands in a text: the mark that ends a sentence is no part of it. */
const ENDERECO = 'https?://(?:E|[^\\s<&)`])*(?:E|[^\\s<&)`.,;:!?])'.replaceAll('E', '&(?!quot|[lg]t|#39)#?\\w+;')
const LINK_OU_ENDERECO = new RegExp(`${LINK.source}|${ENDERECO}`, 'g')
/** Online editors put a backslash before whatever could be markup. */
const LITERAL = /\\(&#?\w+;|[!-/:-@[-`{-~])/g

/** Bold, italic, struck out, links, links between notes and code. */
export function emLinha(texto: string) {
  const marcado = html`${texto}`.texto
    .replace(LITERAL, (_, letra: string) => (letra.length > 1 ? letra : `&#${letra.charCodeAt(0)};`))
    .replace(/\*\*([^*]+)\*\*/g, '<strong>$1</strong>')
    .replace(/(^|[\s(])[*_]([^*_]+)[*_](?=$|[\s).,;:!?]|&#)/g, '$1<em>$2</em>')
    .replace(/~~([^~]+)~~/g, '<del>$1</del>')
    .replace(/\[\[(?:[^\]|]*\|)?([^\]]*)\]\]/g, '$1')
    .replace(SEM_DESTINO, '$1')
    .replace(new RegExp(NOTA_DE_RODAPE, 'gm'), '<sup>$1</sup> ')
    .replace(/\[\^([^\]]+)\]/g, '<sup>$1</sup>')
    .replace(LINK_OU_ENDERECO, (achado, nome = achado, endereco = achado) => `<a href="${endereco}">${nome}</a>`)
    .replace(/(`+)([^`]+)\1/g, '<code>$2</code>')
    .replace(/R\$ (?=\d)/g, 'R$\u00a0')
    .replaceAll('\n', '<br>')
  return comQuebras(new Marcacao(marcado))
}
