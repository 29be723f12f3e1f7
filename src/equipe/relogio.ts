// Scheduled work follows the clock and the calendar of the person's own computer, summer time and all. Instants are
// milliseconds; what is added to one is elapsed time, whatever the clocks did meanwhile.
import { DIA_MS, doisDigitos, ehInstante } from '../negocio/datas.ts'

export const MINUTO_MS = 60_000
/** Minutes after the agreed time before a missing run counts as late. */
export const TOLERANCIA_MIN = 90
/** A run that starts up to this many minutes early belongs to the agreed time. */
export const ANTECIPA_MIN = 30

export const TOLERANCIA_MS = TOLERANCIA_MIN * MINUTO_MS
export const ANTECIPA_MS = ANTECIPA_MIN * MINUTO_MS

/** The instant that a stored text names; null when it names none. */
export const instanteDe = (valor: unknown) => (ehInstante(valor) ? Date.parse(valor) : null)

/** A time of the day in 24 hours, "7:05" or "07:05", as "07:05"; null when it is none. */
export const horarioDe = (valor: unknown) =>
  typeof valor === 'string' && /^([01]?\d|2[0-3]):[0-5]\d$/.test(valor.trim()) ? valor.trim().padStart(5, '0') : null

/** The clock at an instant, "07:05". */
export function horarioEm(instante: number) {
  const data = new Date(instante)
  return `${doisDigitos(data.getHours())}:${doisDigitos(data.getMinutes())}`
}

/** "07:05" as people say it: "7h05". */
export const horaFalada = (horario: string) => horario.replace(/^0/, '').replace(':', 'h')

/** A time of the day, so many days after the date of an instant. */
export function noHorario(instante: number, dias: number, horario: string) {
  const data = new Date(instante)
  const [hora, minuto] = horario.split(':').map(Number)
  return new Date(data.getFullYear(), data.getMonth(), data.getDate() + dias, hora, minuto).getTime()
}

export const meiaNoite = (instante: number, dias = 0) => noHorario(instante, dias, '00:00')

/** How many dates lie between two instants. A date may be an hour longer or shorter than the others. */
export const meiasNoites = (de: number, ate: number) => Math.round((meiaNoite(ate) - meiaNoite(de)) / DIA_MS)
