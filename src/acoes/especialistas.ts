import { caminhoSeguro } from '../negocio/arquivos.ts'
import { ErroFerramenta } from '../negocio/erro.ts'
import { vemDoGoogle } from '../negocio/pasta-cliente.ts'
import type { Acao, Contexto } from './chamada.ts'
import { NAO_LE_GOOGLE } from './chat.ts'

const SEM_ESPECIALISTAS = 'Este app não tem especialistas.'
const COMO_USAR =
  'Chame especialista_consultar com o id, o pedido da pessoa e o material que o especialista precisa (veja "o_que_enviar"). O contexto do negócio vai junto, sozinho. Os de tipo "documento" montam um PDF com o material da pessoa: passe em "arquivo" o caminho, dentro da pasta do negócio, do .md ou .txt com o texto (ou do .csv, quando "entrada" for "tabela"), ou cole o conteúdo em "material"; o PDF é salvo em entregas/.'
const NENHUM = 'Esta edição do app ainda não tem especialistas. Use os fluxos (fluxos_listar).'

function exigirEspecialistas({ especialistas }: Contexto) {
  if (!especialistas) throw new ErroFerramenta(SEM_ESPECIALISTAS)
  return especialistas
}

/** A path that leads nowhere is left to its reader, which says what is wrong with it. */
async function exigirForaDoGoogle(arquivo: unknown, { raiz, arquivoEv }: Contexto) {
  const real = await caminhoSeguro(raiz, arquivo).catch(() => null)
  if (real && vemDoGoogle((await arquivoEv(raiz, real)).rel)) throw new ErroFerramenta(NAO_LE_GOOGLE)
}

const listar: Acao = async (_entrada, contexto) => {
  const especialistas = await exigirEspecialistas(contexto).listar()
  return { especialistas, como_usar: especialistas.length ? COMO_USAR : NENHUM }
}

const consultar: Acao = async (entrada, contexto) => {
  const especialistas = exigirEspecialistas(contexto)
  if (contexto.semGoogle) await exigirForaDoGoogle(entrada.arquivo, contexto)
  return especialistas.esperar(await especialistas.pedir(entrada))
}

/** The product's specialists. They serve the open company only. */
export const ACOES_DOS_ESPECIALISTAS: Record<string, Acao> = {
  especialistas_listar: listar,
  especialista_consultar: consultar,
  especialista_resultado: ({ pedido_id }, contexto) => exigirEspecialistas(contexto).esperar(pedido_id),
  conformidade_conferir: (entrada, contexto) => exigirEspecialistas(contexto).conferir(entrada),
}
