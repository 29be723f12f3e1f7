import { ErroFerramenta } from '../negocio/erro.ts'
import { cortar, emTexto, vazio } from '../negocio/texto.ts'
import type { Acao, Contexto } from './chamada.ts'

const FRASES = {
  semFluxos: 'Este app não tem fluxos instalados.',
  naoExiste: (id: string) => `Fluxo não existe: ${id}. Use fluxos_listar para ver os disponíveis.`,
  semReferencia: (id: string, referencia: string) => `O fluxo ${id} não tem a referência ${referencia}.`,
}

const MAIOR_NOME = 80

function exigirFluxos({ fluxos }: Contexto) {
  if (!fluxos) throw new ErroFerramenta(FRASES.semFluxos)
  return fluxos
}

const carregar: Acao = async (entrada, contexto) => {
  const fluxos = exigirFluxos(contexto)
  const { id, referencia } = entrada
  if (typeof id !== 'string' || !fluxos.existe(id))
    throw new ErroFerramenta(FRASES.naoExiste(cortar(emTexto(id), MAIOR_NOME)))
  if (!vazio(referencia)) {
    const conteudo = typeof referencia === 'string' ? fluxos.referencia(id, referencia) : null
    if (conteudo === null) throw new ErroFerramenta(FRASES.semReferencia(id, cortar(emTexto(referencia), MAIOR_NOME)))
    return { id, referencia, conteudo }
  }
  const empresa = await contexto.empresaDa(entrada)
  const autonomia = await contexto.autonomiaDe(empresa)
  return {
    ...fluxos.obter(id, autonomia.pausada ? { modo: 'rascunho' } : {}),
    ...contexto.deQual(empresa),
    autonomia,
  }
}

/** The working instructions of the person's own Claude. */
export const ACOES_DOS_FLUXOS: Record<string, Acao> = {
  fluxos_listar: (_entrada, contexto) => ({ fluxos: exigirFluxos(contexto).lista() }),
  fluxo_carregar: carregar,
}
