import { corHex } from '../../../negocio/texto.ts'

export const TINTA_ESCURA = '#17181C'
export const TINTA_CLARA = '#FFFFFF'

/** How bright a colour looks, from 0 to 1; a text that is no colour is black. */
function luminancia(cor: string) {
  const hex = corHex(cor) ?? corHex(`#${cor}`) ?? '#000000'
  const [r, g, b] = [1, 3, 5].map(lugar => {
    const canal = Number.parseInt(hex.slice(lugar, lugar + 2), 16) / 255
    return canal <= 0.03928 ? canal / 12.92 : ((canal + 0.055) / 1.055) ** 2.4
  }) as [number, number, number]
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

/** The ink that reads better on a colour. */
export function tintaPara(cor: string) {
  const fundo = luminancia(cor) + 0.05
  return fundo / 0.0595 > 1.05 / fundo ? TINTA_ESCURA : TINTA_CLARA
}
