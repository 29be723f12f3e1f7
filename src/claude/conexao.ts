import { novoToken, portaDaEdicao, VERSAO_CONEXAO } from '../negocio/conector.ts'
import { gravarJson } from '../negocio/registro/gravar.ts'
import { lerJsonEstrito } from '../negocio/registro/json-estrito.ts'
import { comMuitaPaciencia } from '../negocio/registro/paciencia.ts'
import { type Sistema, sistemaReal } from '../negocio/sistema.ts'
import { ehObjeto } from '../negocio/texto.ts'

/** How the person's Claude reaches the app. The token goes into no log, window or diagnostic. */
export interface Conexao {
  versao: number
  porta: number
  token: string
  /** The person turned the connection on. */
  ativo: boolean
}

export const MENOR_TOKEN = 32

const ehConexao = (dados: unknown): dados is Conexao =>
  ehObjeto(dados) &&
  typeof dados.token === 'string' &&
  dados.token.length >= MENOR_TOKEN &&
  Number.isInteger(dados.porta)

/** A new token cuts the person's Claude off, so a file that stays held counts as spoiled only in the end. */
const lerComPaciencia = async (arquivo: string, sistema: Sistema) =>
  (await comMuitaPaciencia(() => lerJsonEstrito(arquivo, { sistema }).catch(() => null), sistema))?.dados

/** The connection as it stands; a new one, turned off, when there is none or it is spoiled. */
export async function lerOuCriarConexao(
  arquivo: string,
  { appId, sistema = sistemaReal }: { appId: string; sistema?: Sistema },
): Promise<Conexao> {
  const dados = await lerComPaciencia(arquivo, sistema)
  if (ehConexao(dados)) return dados
  const conexao = { versao: VERSAO_CONEXAO, porta: portaDaEdicao(appId), token: novoToken(), ativo: false }
  await gravarJson(arquivo, conexao, { sistema })
  return conexao
}
