/** Times "HH:MM" sort as texts. */
export const passaDaMeiaNoite = (inicio: string, fim: string) => fim < inicio

/** Says of an evening-to-morning window that it ends on the next day: it would read as no window at all. */
export const fraseDoHorario = (inicio: string, fim: string) =>
  `das ${inicio} às ${fim}${passaDaMeiaNoite(inicio, fim) ? ' do dia seguinte' : ''}`
