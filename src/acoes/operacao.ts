import { ErroFerramenta } from '../negocio/erro.ts'
import type { Objeto } from '../negocio/texto.ts'
import type { Operacao } from '../operacao/operacao.ts'
import { type Acao, PAUSADA, SEM_FERRAMENTA } from './chamada.ts'

const naOperacao =
  (nome: keyof Operacao['ferramentas'], { grava = true } = {}): Acao =>
  async (entrada, { operacao, empresaDa, autonomiaDe, deQual }) => {
    if (!operacao) throw new ErroFerramenta(SEM_FERRAMENTA)
    const { empresa: _, ...pedido } = entrada
    const empresa = await empresaDa(entrada, { grava })
    const autonomia = await autonomiaDe(empresa)
    const resposta: Objeto = await operacao.ferramentas[nome](empresa, pedido)
    // the answer may bring a notice of its own
    const aviso = [resposta.aviso, PAUSADA].filter(Boolean).join(' ')
    return { ...deQual(empresa), ...resposta, ...(autonomia.pausada && { autonomia, aviso }) }
  }

/** The company's operation, in editions whose Claude acts on its own. */
export const ACOES_DA_OPERACAO: Record<string, Acao> = {
  equipe_avisar: naOperacao('equipe_avisar'),
  solucoes_plano: naOperacao('solucoes_plano', { grava: false }),
  solucao_marcar: naOperacao('solucao_marcar'),
  identidade_ler: naOperacao('identidade_ler', { grava: false }),
  agenda_registrar: naOperacao('agenda_registrar'),
}
