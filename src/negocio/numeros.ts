export const ehNumero = (valor: unknown): valor is number => Number.isFinite(valor)

/** Rounded to cents, halves upward. */
export const r2 = (valor: number) => Math.round(valor * 100) / 100
