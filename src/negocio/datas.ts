const calendario = new Intl.DateTimeFormat('en-CA', {
  timeZone: 'America/Sao_Paulo',
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
})

/** The calendar date in Brasília, "AAAA-MM-DD". */
export const hojeEmBrasilia = (instante = new Date()) => calendario.format(instante)
