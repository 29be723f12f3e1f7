import { adiado } from './formatador.ts'

// Swedish writes dates as AAAA-MM-DD in every version of the locale data; other languages have changed
const calendario = adiado(
  () =>
    new Intl.DateTimeFormat('sv-SE', {
      timeZone: 'America/Sao_Paulo',
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
    }),
)

/** The calendar date in Brasília, "AAAA-MM-DD". */
export const hojeEmBrasilia = (instante = new Date()) => calendario.format(instante)

export const DIA_MS = 86_400_000

export interface Janela {
  inicio: string
  fim: string
  /** Both ends count. */
  dias: number
}

/** The calendar date in UTC, "AAAA-MM-DD". */
export const diaUtc = (instante: Date | number) => new Date(instante).toISOString().slice(0, 10)

/** Whether the value is a text "AAAA-MM-DD" that names a day of the calendar. */
export const ehDia = (valor: unknown): valor is string =>
  typeof valor === 'string' &&
  /^\d{4}-\d\d-\d\d$/.test(valor) &&
  // the platform reads February 30 as March 2
  new Date(valor).getUTCDate() === Number(valor.slice(8))

/** Whether the value is a month of the calendar, "AAAA-MM". */
export const ehMes = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^\d{4}-(0[1-9]|1[0-2])$/.test(valor)
