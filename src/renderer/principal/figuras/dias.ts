import { DIA_MS, diaLocal, diaMes } from '../../../negocio/datas.ts'
import { adiado } from '../../../negocio/formatador.ts'

/** Noon, so that no change of the clocks moves it to the day before. */
const aoMeioDia = (dia: string) => new Date(`${dia}T12:00:00`)
const diaCurto = adiado<Date>(
  () => new Intl.DateTimeFormat('pt-BR', { weekday: 'short', day: '2-digit', month: '2-digit' }),
)

/** The day `k` days after the first of a series; an invalid date when there is none. */
export function diaNaSerie(inicio: string, k: number) {
  const dia = aoMeioDia(inicio)
  dia.setDate(dia.getDate() + k)
  return dia
}

/** That day as "25/12"; empty without a first day. */
export function diaDaSerie(inicio: string | undefined, k: number) {
  const dia = diaNaSerie(inicio || '', k)
  return Number.isNaN(dia.getTime()) ? '' : diaMes(diaLocal(dia))
}

/** "hoje", "ontem", else "dom, 05/01"; empty for what is no day. */
export function diaRelativo(dia: string | undefined, agora = new Date()) {
  const quando = aoMeioDia(dia ?? '')
  if (Number.isNaN(quando.getTime())) return ''
  const atras = Math.round((aoMeioDia(diaLocal(agora)).getTime() - quando.getTime()) / DIA_MS)
  return ['hoje', 'ontem'][atras] ?? diaCurto.format(quando).replace('.', '')
}

/** The age of a reading: "agora", "há 12 min", "há 3 h", "há 2 dias"; empty for what is no instant. */
export function haQuantoTempo(instante: string | null | undefined, agora = Date.now()) {
  const minutos = Math.round((agora - Date.parse(instante ?? '')) / 60_000)
  if (Number.isNaN(minutos)) return ''
  if (minutos < 2) return 'agora'
  if (minutos < 60) return `há ${minutos} min`
  const horas = Math.round(minutos / 60)
  return horas < 36 ? `há ${horas} h` : `há ${Math.round(horas / 24)} dias`
}
