import { lerContextoNegocio, MAIOR_CONTEXTO } from '../negocio/contexto/leitura.ts'
import { recadoDaFicha } from '../operacao/instancia/notas-da-ficha.ts'

/** What the app's own AI knows of a business: its context notes, after what the company form says and they don't yet. */
export async function lerContextoDaIA(pasta: string) {
  const recado = await recadoDaFicha(pasta)
  return recado + (await lerContextoNegocio(pasta, MAIOR_CONTEXTO - recado.length))
}
