import { limpoDaIdentidade } from '../../negocio/limpeza.ts'
import { ehNumero } from '../../negocio/numeros.ts'
import { ehObjeto, lista } from '../../negocio/texto.ts'

// One rule for each kind of value of an identity. What a rule refuses is empty: the rest of the record stays.

const MAIOR_CAMPO = 600
const MAIOR_FONTE = 60
const MAIOR_ENDERECO = 500
/** The notes between parentheses are looked for in the first part of a term only. */
const CORTE_DO_TERMO = 1000

/** A text, or a list of texts and numbers as one. */
export function campo(valor: unknown, maximo = MAIOR_CAMPO) {
  if (!Array.isArray(valor)) return limpoDaIdentidade(valor, maximo)
  const itens = valor.map(item => (ehNumero(item) ? JSON.stringify(item) : limpoDaIdentidade(item, maximo)))
  return limpoDaIdentidade(itens.filter(Boolean).join('; '), maximo)
}

/** Words or phrases, each once: "grátis (só em anúncio)" counts as "grátis". */
export function termos(valor: unknown, { max = 40, letras = 60 } = {}) {
  const achados = new Map<string, string>()
  for (const item of lista(valor)) {
    if (achados.size === max) break
    if (typeof item !== 'string') continue
    const termo = limpoDaIdentidade(item.slice(0, CORTE_DO_TERMO).replace(/\([^()]*\)/g, ''), letras)
    const chave = termo.toLowerCase()
    if (termo && !achados.has(chave)) achados.set(chave, termo)
  }
  return [...achados.values()]
}

/** "#" and six lower-case digits; the short form "#fa0" counts too. */
export function cor(valor: unknown) {
  const digitos = typeof valor === 'string' && /^#([0-9a-f]{3}|[0-9a-f]{6})$/i.exec(valor.trim())?.[1]
  if (!digitos) return null
  return `#${digitos.length === 3 ? digitos.replace(/./g, '$&$&') : digitos}`.toLowerCase()
}

/** A colour by itself or in an object that also names its role. */
export const corDe = (valor: unknown) => cor(ehObjeto(valor) ? valor.hex : valor)

/** The first family of a font list such as "'Lora', Georgia, serif". */
export function fonte(valor: unknown) {
  const familias = ehObjeto(valor) ? (valor.familia ?? valor.family) : valor
  if (typeof familias !== 'string') return null
  const familia = limpoDaIdentidade(familias.split(',', 1)[0]!.replace(/["']/g, ''), MAIOR_FONTE)
  // the name ends up in style sheets
  return /^[\p{L}\p{N} ._+-]+$/u.test(familia) ? familia : null
}

/** The https address of a site, also written without "https://"; empty when it is none that can be trusted. */
export function endereco(valor: unknown) {
  const texto = limpoDaIdentidade(valor, MAIOR_ENDERECO + 1)
  if (!texto || texto.length > MAIOR_ENDERECO) return ''
  // "exemplo.com.br:8080" begins like a scheme and is refused too
  const comEsquema = /^[a-z][a-z0-9+.-]*:/i.test(texto)
  if (comEsquema && !/^https:\/\//i.test(texto)) return ''
  const completo = comEsquema ? texto : `https://${texto}`
  if (!URL.canParse(completo)) return ''
  const { username, password, hostname, href } = new URL(completo)
  return username || password || !hostname.includes('.') || href.length > MAIOR_ENDERECO ? '' : href
}

/** An instant as the app writes it. */
export function quando(valor: unknown) {
  const instante = typeof valor === 'string' ? Date.parse(valor) : Number.NaN
  return Number.isNaN(instante) ? null : new Date(instante).toISOString()
}
