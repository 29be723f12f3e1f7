import { cortar } from '../negocio/texto.ts'

/** In bytes, the longest note that is read at once. */
export const LIMITE_LEITURA = 100 * 1024
/** Some clients show only the beginning of an answer of more than 50,000 letters. */
const MAIOR_PARTE = 40_000

/** A long note in pieces that can be asked for one by one; each ends with a line where it can. */
export function partesDe(texto: string) {
  const partes: string[] = []
  for (let resto = texto; resto; resto = resto.slice(partes.at(-1)!.length)) {
    const fim = resto.length > MAIOR_PARTE ? resto.lastIndexOf('\n', MAIOR_PARTE - 1) + 1 : 0
    partes.push(fim ? resto.slice(0, fim) : cortar(resto, MAIOR_PARTE))
  }
  return partes
}
