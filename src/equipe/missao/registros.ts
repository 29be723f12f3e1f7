import { lista, objetoDoJson } from '../../negocio/texto.ts'
import { instanteDe } from '../relogio.ts'
import { type Aviso, conferirAviso, ehPendencia } from './conferir.ts'

/** A notice as the log keeps it. */
export interface AvisoGuardado extends Aviso {
  quando: string
  tipo?: undefined
  /** The item that a new request closed, while `pendencia` is the new one. */
  fechou?: string
}

/** A line of the log: a notice, the person's "Já fiz", or what their Claude has been told of those. */
export type Registro =
  AvisoGuardado | { tipo: 'feito'; id: string; quando: string } | { tipo: 'informada'; ids: string[]; quando: string }

/** A line cut short, or edited by hand into something that the app wouldn't write, counts as none. */
export function lerLinha(linha: string): Registro | null {
  // also drops the byte order mark that editors put before the first line
  const dados = objetoDoJson(linha.trim())
  const instante = instanteDe(dados?.quando)
  if (!dados || instante === null) return null
  const quando = new Date(instante).toISOString()
  const { tipo, id, fechou } = dados
  if (tipo === 'feito') return ehPendencia(id) ? { tipo, id, quando } : null
  if (tipo === 'informada') {
    const ids = lista(dados.ids).filter(ehPendencia)
    return ids.length ? { tipo, ids, quando } : null
  }
  if (tipo !== undefined) return null
  try {
    const aviso = conferirAviso(dados)
    return { quando, ...aviso, ...(aviso.fase === 'com_voce' && ehPendencia(fechou) && { fechou }) }
  } catch {
    return null
  }
}
