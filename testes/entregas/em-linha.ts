import { html, Marcacao } from '../../src/renderer/comum/html.ts'

/** Up to here a word stays whole: breaking a date or an amount would make another one of it. */
const MAIOR_PALAVRA = 20
const ETIQUETA_OU_LONGA = new RegExp(`<[^>]*>|[^\\s<]{${MAIOR_PALAVRA + 1},}`, 'g')
/** After the marks that links and addresses are made of; where none comes for long, after any letter. */
const PEDACO = new RegExp(`(?:[@._/?=-]|&amp;)+|(?:&(?!amp;)\\w+;|[^@._/?=&-]){${MAIOR_PALAVRA}}`, 'g')

/** Long words may go on in the next line: neither a sheet nor a column is narrower than its longest word. */
export const comQuebras = ({ texto }: Marcacao) =>
  new Marcacao(
    texto.replace(ETIQUETA_OU_LONGA, trecho => (trecho.startsWith('<') ? trecho : trecho.replace(PEDACO, '$&<wbr>'))),
  )

/** In letters, the longest piece that stays in one line. */
export const maiorPedaco = ({ texto }: Marcacao) =>
  texto
    .replace(/<w?br>/g, ' ')
    .replace(/<[^>]*>/g, '')
    .split(/[ \n]+/)
    .reduce((maior, { length }) => Math.max(maior, length), 0)

/** Bold, italic, links, links between notes and code. */
export function emLinha(texto: string) {
  const marcado = html`${texto}`.texto
    .replace(/\*\*([^*]+)\*\*/g, '<strong>$1</strong>')
    .replace(/(^|[\s(])[*_]([^*_]+)[*_](?=$|[\s).,;:!?])/g, '$1<em>$2</em>')
    .replace(/\[\[(?:[^\]|]*\|)?([^\]]*)\]\]/g, '$1')
    .replace(/\[([^\]]+)\]\((https?:[^)\s]+)\)/g, '<a href="$2">$1</a>')
    .replace(/(`+)([^`]+)\1/g, '<code>$2</code>')
    .replace(/R\$ (?=\d)/g, 'R$\u00a0')
    .replaceAll('\n', '<br>')
  return comQuebras(new Marcacao(marcado))
}
