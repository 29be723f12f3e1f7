import { ehSha256, sha256 } from '../../negocio/sha256.ts'
import { ehObjeto, objetoDoJson } from '../../negocio/texto.ts'
import { ehFormato, type Formato } from '../formato.ts'
import { LIMITES } from './limites.ts'

export const ARQUIVO_DO_SELO = 'selo.json'
const VERSAO_DO_SELO = 2

const CONFORMIDADES = ['ok', 'achados', 'nao-conferida'] as const
const MAIOR_DATA = 40

/**
 * What the server signed when it made a page. Its signature covers these fields in this order: one that it adds must be
 * added here too.
 */
export interface Selo {
  v: typeof VERSAO_DO_SELO
  /** SHA-256 of the page, its style and its logo. */
  html: string
  css: string
  logo: Formato | null
  logo_sha: string | null
  /** The server's review of the page's text; "achados" is what must be mended. */
  conformidade: (typeof CONFORMIDADES)[number]
  emitido: string
  assinatura: string
}

/** The JSON text of anything; empty for what JSON cannot write. */
function jsonDe(valor: unknown) {
  try {
    return JSON.stringify(valor) ?? ''
  } catch {
    return ''
  }
}

/** A seal in the one form that is stored and sent back; null when it is none. */
export function conferirSelo(selo: unknown): Selo | null {
  const json = ehObjeto(selo) ? jsonDe(selo) : ''
  const lido = json.length <= LIMITES.selo && objetoDoJson(json)
  if (!lido) return null
  const { v, html, css, logo, logo_sha, emitido, assinatura } = lido
  const conformidade = CONFORMIDADES.find(valor => valor === lido.conformidade)
  if (v !== VERSAO_DO_SELO || !ehSha256(html) || !ehSha256(css) || !ehSha256(assinatura) || !conformidade) return null
  if (typeof emitido !== 'string' || emitido.length > MAIOR_DATA || Number.isNaN(Date.parse(emitido))) return null
  const comum = { v, html, css } as const
  const fim = { conformidade, emitido, assinatura }
  if (logo === null && logo_sha === null) return { ...comum, logo, logo_sha, ...fim }
  return ehFormato(logo) && ehSha256(logo_sha) ? { ...comum, logo, logo_sha, ...fim } : null
}

/** Whether a seal belongs to these texts, as they will stand on the disk. */
export const seloBate = (selo: Selo | null, { html, css }: { html: unknown; css: unknown }) =>
  selo !== null &&
  typeof html === 'string' &&
  typeof css === 'string' &&
  sha256(html) === selo.html &&
  sha256(css) === selo.css
