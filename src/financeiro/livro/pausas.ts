import type { Janela } from '../../negocio/datas.ts'
import { ordem } from '../../negocio/texto.ts'
import { diasEntre, somarDias } from '../dinheiro-datas.ts'

const DIAS_DO_COSTUME = 90
/** Of so few pauses one may be an absence, or the custom. */
const POUCAS = 5

export type Dias = Pick<Janela, 'inicio' | 'fim'>

export const umDia = (dia: string): Dias => ({ inicio: dia, fim: dia })

/** The rows of days that lie between these. */
export function pausasEntre(conhecidos: readonly Dias[]): Janela[] {
  let ate = ''
  return conhecidos
    .toSorted((a, b) => ordem(a.inicio, b.inicio))
    .flatMap(({ inicio, fim }) => {
      const dias = ate ? diasEntre(ate, inicio) - 2 : 0
      const pausa = dias > 0 ? { inicio: somarDias(ate, 1), fim: somarDias(inicio, -1), dias } : []
      if (fim > ate) ate = fim
      return pausa
    })
}

/** How long days, which come in order, are used to pause; one absence among many of them is no custom. */
function costumeDe(dias: readonly string[]) {
  const pausas = dias.slice(1).map((dia, i) => diasEntre(dias[i]!, dia) - 2)
  return pausas.sort((a, b) => b - a)[pausas.length > POUCAS ? 1 : 0] ?? 0
}

/**
 * How long pauses are before a row of days and after it, as a season may begin or end there; null while there are too few
 * days to tell. `id`: of an entry before them. Nothing says where a sheet begins and ends, so that between two of them a
 * pause of each looks like one.
 */
export function costumeEm(dias: readonly string[], { inicio, fim }: Dias, id: string) {
  const antes = dias.filter(dia => dia < inicio && dia >= somarDias(inicio, -DIAS_DO_COSTUME))
  const depois = dias.filter(dia => dia > fim && dia <= somarDias(fim, DIAS_DO_COSTUME))
  const daPlanilha = /^[cx]/.test(id)
  return antes.length > 2 ? Math.max(costumeDe(antes), costumeDe(depois)) * (daPlanilha ? 2 : 1) : null
}
