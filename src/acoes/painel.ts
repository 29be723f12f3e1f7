import { hojeEmBrasilia } from '../negocio/datas.ts'
import { ehObjeto, type Objeto } from '../negocio/texto.ts'
import { type Acao, quemE } from './chamada.ts'
import { exigirFinanceiro } from './financeiro.ts'

const AVISO_FINANCEIRO =
  'Esta empresa tem lançamentos financeiros no app: na tela, entradas, saídas, resultado, caixa, contas em aberto e o cartão da receita são calculados deles. O que você gravou agora em "financeiro" (ou no cartão "receita") ficou guardado, mas não aparece enquanto houver lançamentos. Para mudar esses números, use financeiro_importar ou financeiro_lancar.'

/** Whether an update holds figures that the screen takes from the ledger as soon as that has entries. */
const tocaNoFinanceiro = ({ financeiro, cartoes }: Objeto) =>
  financeiro != null || (Array.isArray(cartoes) && cartoes.some(cartao => ehObjeto(cartao) && cartao.id === 'receita'))

const atualizar: Acao = async (entrada, contexto) => {
  const { atualizarPainel, lerLivro, livroVale } = exigirFinanceiro(contexto)
  const alvo = await contexto.empresaDa(entrada, { grava: true })
  const { empresa: _, ...atualizacao } = entrada
  const { resumo } = await atualizarPainel(alvo.pasta, atualizacao, { hoje: hojeEmBrasilia() })
  const livro = tocaNoFinanceiro(atualizacao) ? await lerLivro(alvo.pasta).catch(() => null) : null
  return {
    salvo: true,
    ...quemE(alvo),
    ...resumo,
    ...(livroVale(livro) && { aviso_financeiro: AVISO_FINANCEIRO }),
  }
}

export const ACOES_DO_PAINEL: Record<string, Acao> = { painel_atualizar: atualizar }
