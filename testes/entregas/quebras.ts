import { Marcacao } from '../../src/renderer/comum/html.ts'

/** Up to here a word stays whole: breaking a date or an amount would make another one of it. */
const MAIOR_PALAVRA = 20
const ETIQUETA_OU_LONGA = new RegExp(`<[^>]*>|[^\\s<]{${MAIOR_PALAVRA + 1},}`, 'g')
/** After the marks that links and addresses are made of; where none comes for long, after any letter. */
const PEDACO = new RegExp(`[@._/?=-]+|(?:&\\w+;|[^@._/?=-]){${MAIOR_PALAVRA}}`, 'g')

/** Long words may go on in the next line: neither a sheet nor a column is narrower than its longest word. */
export const comQuebras = ({ texto }: Marcacao) =>
  new Marcacao(
    texto.replace(ETIQUETA_OU_LONGA, trecho => (trecho.startsWith('<') ? trecho : trecho.replace(PEDACO, '$&<wbr>'))),
  )

/** In letters, the longest piece that stays in one line. */
export const maiorPedaco = (texto: string) =>
  texto
    .replace(ETIQUETA_OU_LONGA, palavra => palavra.replace(PEDACO, '$& '))
    .split(/\s+/)
    .reduce((maior, { length }) => Math.max(maior, length), 0)
