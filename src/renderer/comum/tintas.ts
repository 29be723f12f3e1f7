import { corHex } from '../../negocio/texto.ts'

const TINTA_ESCURA = '#17181C'
const TINTA_CLARA = '#FFFFFF'
const CLARIDADE_DA_TINTA_ESCURA = 0.42

/** The ink for letters on a company's colour: white as long as it can be read. */
export function tintaSobre(cor: unknown) {
  const hex = corHex(cor)
  if (!hex) return TINTA_CLARA
  const luz = [0.2126, 0.7152, 0.0722].reduce((soma, peso, i) => {
    const canal = Number.parseInt(hex.slice(1 + 2 * i, 3 + 2 * i), 16) / 255
    return soma + peso * (canal <= 0.03928 ? canal / 12.92 : ((canal + 0.055) / 1.055) ** 2.4)
  }, 0)
  return luz > CLARIDADE_DA_TINTA_ESCURA ? TINTA_ESCURA : TINTA_CLARA
}

/** Two letters for a company without a logo: "Clínica Horizonte (exemplo)" gives "CH". */
export function siglaDaEmpresa(nome: string) {
  const [primeira, segunda] = nome
    .replace(/\([^)]*\)/g, ' ')
    .split(/\s+/)
    .map(palavra => [...palavra])
    .filter(letras => letras.length > 2 || /^[\p{Lu}\d]/u.test(letras[0] ?? ''))
  if (!primeira) return '·'
  return `${primeira[0]}${(segunda ? segunda[0] : primeira[1]) ?? ''}`.toUpperCase()
}
