export const ehNumero = (valor: unknown): valor is number => Number.isFinite(valor)

/** A latitude or longitude within its limit, or null. */
export const grauAte = (valor: unknown, maximo: number) => (ehNumero(valor) && Math.abs(valor) <= maximo ? valor : null)

/** The value, or the limit that it passes. */
export const entre = (valor: number, minimo: number, maximo: number) => Math.min(maximo, Math.max(minimo, valor))

/** Rounded to cents, halves upward. */
export const r2 = (valor: number) => Math.round(valor * 100) / 100
