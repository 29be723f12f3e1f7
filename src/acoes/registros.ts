import type * as rotina from '../equipe/agenda/rotina.ts'
import { registrarAcao } from '../negocio/atividade.ts'
import { ErroFerramenta } from '../negocio/erro.ts'
import { type Acao, PAUSADA, quemE, SEM_FERRAMENTA } from './chamada.ts'

/** What the team's room does for these tools. */
export type Rotina = Pick<typeof rotina, 'registrarRotina' | 'lerRotina'>

const ROTINA_PAUSADA =
  'As ações desta empresa estão pausadas pela pessoa. A rotina segue só com os números e os rascunhos, sem executar nada nela, até a pausa sair.'

const daAcao: Acao = async (entrada, { empresaDa, autonomiaDe }) => {
  const { empresa: _, ...feita } = entrada
  const empresa = await empresaDa(entrada, { grava: true })
  const autonomia = await autonomiaDe(empresa)
  const { pausada } = autonomia
  const acao = await registrarAcao(empresa.pasta, feita, { comPausa: pausada })
  return { registrado: true, ...quemE(empresa), acao, autonomia, ...(pausada && { aviso: PAUSADA }) }
}

const daRotina: Acao = async (entrada, { rotina, empresaDa, autonomiaDe }) => {
  if (!rotina) throw new ErroFerramenta(SEM_FERRAMENTA)
  const { empresa: _, ...feita } = entrada
  const empresa = await empresaDa(entrada, { grava: true })
  const rodada = await rotina.registrarRotina(empresa.pasta, feita)
  const autonomia = await autonomiaDe(empresa)
  const { frase } = await rotina.lerRotina(empresa.pasta)
  return {
    registrado: true,
    ...quemE(empresa),
    rodada,
    autonomia,
    o_que_a_pessoa_ve: frase,
    ...(autonomia.pausada && { aviso: ROTINA_PAUSADA }),
  }
}

/** What the person's own Claude tells of its work, for the person to follow it. */
export const ACOES_DOS_REGISTROS: Record<string, Acao> = {
  acao_registrar: daAcao,
  rotina_registrar: daRotina,
}
