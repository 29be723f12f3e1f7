import { horarioEm, instanteDe } from '../../../equipe/relogio.ts'
import { diaLocal, diaMesAno, ehDia } from '../../../negocio/datas.ts'

// Instants as the person's own clock and calendar have them. What is no instant gives an empty text.

/** "14:05" */
export function hora(quando: string | null) {
  const instante = instanteDe(quando)
  return instante === null ? '' : horarioEm(instante)
}

/** "25/12/2026", also of a date without a time. */
export function data(quando: string | null) {
  const instante = instanteDe(quando)
  if (instante === null) return ''
  return diaMesAno(ehDia(quando) ? quando : diaLocal(instante))
}

export const ehDeHoje = (quando: string | null, agora = Date.now()) =>
  diaLocal(instanteDe(quando) ?? 0) === diaLocal(agora)

/** "hoje às 14:05", "25/12/2026 às 14:05" */
export function momento(quando: string | null) {
  if (instanteDe(quando) === null) return ''
  return `${ehDeHoje(quando) ? 'hoje' : data(quando)} às ${hora(quando)}`
}
