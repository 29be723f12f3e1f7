import type { Janela } from '../../negocio/datas.ts'
import { diasEntre, somarDias } from '../dinheiro-datas.ts'

/** The rows of days that lie between these, which come in order. */
export const pausasEntre = (dias: readonly string[]): Janela[] =>
  dias.slice(1).flatMap((dia, i) => {
    const antes = dias[i]!
    const quantos = diasEntre(antes, dia) - 2
    return quantos > 0 ? { inicio: somarDias(antes, 1), fim: somarDias(dia, -1), dias: quantos } : []
  })

export const maisLonga = (pausas: readonly Janela[]) => Math.max(0, ...pausas.map(({ dias }) => dias))
