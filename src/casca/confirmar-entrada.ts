import type { Especialistas } from '../motor/especialistas/especialistas.ts'
import type { Operacao } from '../operacao/operacao.ts'
import type { Casca } from './casca.ts'
import { perguntar } from './janelas/pergunta.ts'

export interface QuemTrabalha {
  operacao: Pick<Operacao, 'fichasPelaMetade'>
  especialistas: Pick<Especialistas, 'emAndamento'>
}

const FICHA = {
  message: 'A ficha da empresa está pela metade',
  detail: 'Para entrar em outra empresa, o app reabre, e o que você escreveu na ficha e ainda não salvou se perde.',
  voltar: 'Voltar à ficha',
}
const ESPECIALISTA = {
  message: 'Um especialista ainda está trabalhando',
  detail:
    'Ele está fazendo um pedido do seu Claude. Para entrar em outra empresa, o app reabre, e esse trabalho se perde, com a cota de IA que já gastou.',
  voltar: 'Esperar ele terminar',
}

/** The app is about to start again: asks once about all that would be lost. */
export async function confirmarEntrada(casca: Casca, { operacao, especialistas }: QuemTrabalha) {
  const fichas = await operacao.fichasPelaMetade()
  const perdas = [...(fichas.length ? [FICHA] : []), ...(especialistas.emAndamento() ? [ESPECIALISTA] : [])]
  const [primeira] = perdas
  if (!primeira) return true
  const detalhes = [fichas.map(({ nome }) => nome).join('\n'), ...perdas.map(({ detail }) => detail)]
  const resposta = await perguntar(casca, {
    type: 'question',
    message: primeira.message,
    detail: detalhes.filter(Boolean).join('\n\n'),
    buttons: [primeira.voltar, 'Entrar mesmo assim'],
    defaultId: 0,
    cancelId: 0,
  })
  if (resposta === 1) return true
  if (fichas[0]) casca.pecas.abrirFicha?.(fichas[0].id)
  return false
}
