import { copiarTexto } from '../comum/copiar.ts'
import type { avisoNaTela } from './aviso.ts'

/** Hands the person a request for their own Claude. What can't be copied can still be read. */
export async function copiarPedido(pedido: string, toast: typeof avisoNaTela) {
  const copiado = await copiarTexto(pedido)
  if (copiado) toast('Pedido copiado. Cole no seu Claude.', 3200)
  else toast(pedido, 9000)
  return copiado
}
