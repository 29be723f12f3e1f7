import { cortar } from './texto.ts'

// Texts from outside become one line for a record. Stored files and the people's Claude rely on each record's own
// rule, so the differences stand here side by side.

interface Regra {
  /** Characters that vanish. */
  some?: RegExp
  /** Characters that become a blank. */
  brancos: RegExp
  /** How many UTF-16 units are looked at, for a given limit. */
  leva?: (maximo: number) => number
  /** Cuts to the limit. */
  cortar: (texto: string, maximo: number) => string
}

/** The first characters of a text as a person counts them: an emoji is never split. */
const primeirasLetras = (texto: string, maximo: number) =>
  texto.length <= maximo ? texto : Array.from(texto).slice(0, maximo).join('')

/** The same, ending in "…" when letters are missing. */
const comReticencias = (texto: string, maximo: number) =>
  primeirasLetras(texto, maximo) === texto ? texto : `${primeirasLetras(texto, maximo - 1).trimEnd()}…`

/** What is no text counts as empty. */
const limpador =
  ({ some, brancos, leva = () => Number.POSITIVE_INFINITY, cortar }: Regra) =>
  (valor: unknown, maximo = Number.POSITIVE_INFINITY) => {
    if (typeof valor !== 'string') return ''
    const visto = valor.slice(0, leva(maximo))
    const limpo = (some ? visto.replace(some, '') : visto).replace(brancos, ' ').replace(/\s+/g, ' ').trim()
    return cortar(limpo, maximo).trim()
  }

/** Jobs on the agenda, and what an alert says. */
export const limpoDaAgenda = limpador({
  brancos: /[\p{Cc}\p{Cf}]/gu,
  leva: maximo => maximo * 8,
  cortar: primeirasLetras,
})

/** What an agent tells of its work: a sentence that was cut shows it. */
export const limpoDaEquipe = limpador({
  brancos: /[\0-\x1F\x7F-\x9F\u200B\u200E\u200F\u2028-\u202E\u2066-\u2069\uFEFF]/g,
  leva: () => 2000,
  cortar: comReticencias,
})

/** The same as the window takes it: what only joins or turns letters stays. */
export const limpoDoAviso = limpador({ brancos: /[\0-\x1F\x7F-\x9F]/g, cortar: comReticencias })

/** The company's name in the team's demo, where a colon would make a sentence look like a secret. */
export const limpoDoExemplo = limpador({ brancos: /[\0-\x1F\x7F-\x9F:=]/g, cortar: primeirasLetras })

/** The brand's identity: a mark between two letters leaves no gap. */
export const limpoDaIdentidade = limpador({ some: /\p{Cf}/gu, brancos: /\p{Cc}/gu, cortar: primeirasLetras })

/** The company form. */
export const limpoDaFicha = limpador({ brancos: /[\0-\x1F\x7F-\x9F]/g, cortar })

/** The solutions map, and the question before a page goes on the air. */
export const limpoDasSolucoes = limpador({ brancos: /[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]/gu, cortar: primeirasLetras })

/**
 * What the windows and the person's Claude ask of the operation, and what a new owner says of the business. What is no
 * text becomes one: an identifier that counted as empty would mean the open company.
 */
export const limpoDaOperacao = (valor: unknown, maximo: number) =>
  cortar(
    String(valor ?? '')
      .replace(/[\0-\x1F]+/g, ' ')
      .trim(),
    maximo,
  )

/** The question before a change in the Google account: marks that nobody sees draw no false lines in it. */
export const limpoDoGoogle = limpador({ some: /\p{Cf}|\p{DI}|(?!\s)\p{Cc}/gu, brancos: /\s/g, cortar })
