import type * as importacao from '../financeiro/importacao/importar.ts'
import type * as lancamentos from '../financeiro/livro/lancamentos.ts'
import type * as livros from '../financeiro/livro/livro.ts'
import type * as resumos from '../financeiro/livro/resumo.ts'
import type * as painel from '../financeiro/painel/atualizar.ts'
import { hojeEmBrasilia } from '../negocio/datas.ts'
import { ErroFerramenta } from '../negocio/erro.ts'
import { cortar, type Objeto, vazio } from '../negocio/texto.ts'
import { type Acao, type Contexto, SEM_FERRAMENTA } from './chamada.ts'

/** What the ledger and the dashboard's record do for these tools. */
export type Financeiro = Pick<typeof painel, 'atualizarPainel'> &
  Pick<typeof importacao, 'importarArquivo'> &
  Pick<typeof lancamentos, 'lancar' | 'cancelar'> &
  Pick<typeof livros, 'lerLivro' | 'livroVale'> &
  Pick<typeof resumos, 'realizados' | 'janelaDoLivro' | 'resumir' | 'contasEmAberto' | 'listar'>

const SO_CONFERIR = '"so_conferir" precisa ser true ou false.'
const VER = '"ver" precisa ser "resumo", "em_aberto" ou "lancamentos".'
const JUNTOS = 'Mande "inicio" e "fim" juntos, ou nenhum dos dois.'
const ONDE_APARECE = 'Na Visão Empresa (aba Caixa) e nos totais do grupo de empresas, em até 20 segundos.'
const SO_SAIDAS =
  'O livro só tem saídas: na tela, a receita e o resultado ficam sem leitura até as entradas também serem lançadas (o que foi gravado por painel_atualizar não aparece no lugar).'
const SO_ENTRADAS =
  'O livro só tem entradas: na tela, as saídas e o resultado ficam sem leitura até as saídas também serem lançadas (o que foi gravado por painel_atualizar não aparece no lugar).'
const SEM_SALDO =
  'Sem saldo de partida, o caixa fica sem leitura. Pergunte à pessoa quanto havia em caixa e em que dia, e grave com financeiro_lancar ("saldo").'
const COM_GOOGLE =
  'Há lançamentos feitos com a conta Google conectada ao app (ou vindos da pasta google/): o chat com IA incluída do app não lê os números financeiros desta empresa, porque ele conversa pelo servidor do app. A tela e você continuam lendo.'
const COMO_LER =
  'Todas as somas foram feitas pelo app: repita os números como estão, sem refazer conta nem arredondar. "valor": null é "sem lançamento", nunca zero, e vem com o motivo. Entradas e saídas contam só o que já foi pago ou recebido; o que está em aberto fica em "contas". Cada número diz quantos lançamentos entraram nele ("lancamentos") e a data do mais recente ("ultimo").'
const COMO_USAR =
  'Para corrigir um lançamento, use financeiro_lancar com o "id" dele e só os campos que mudam. Para tirar um lançamento das contas, financeiro_cancelar.'
const JANELA_DA_TELA =
  'Sem "inicio" e "fim", a janela é a mesma da tela: 30 dias até o dia do último lançamento já pago ou recebido.'
const REPETIDOS =
  'Estes itens são iguais a lançamentos que já estavam no livro (mesma data, tipo, valor, categoria e descrição) e não foram repetidos. Se for mesmo outro lançamento igual, mude a descrição (ex.: "2ª compra do dia"). Item marcado "cancelado" é igual a um lançamento cancelado antes.'
const NADA_APAGADO =
  'Nada foi apagado: os lançamentos continuam no arquivo, marcados como cancelados, e saíram de todas as contas. Lançamento cancelado não volta numa nova importação do mesmo arquivo.'
const SEM_LANCAMENTOS =
  'Esta empresa ainda não tem lançamentos financeiros no app: não há o que somar. Não é zero: é "sem leitura". Para começar, siga o fluxo financeiro (ou use financeiro_importar e financeiro_lancar).'

const VISTAS = ['resumo', 'em_aberto', 'lancamentos'] as const
const CONTAS_POR_RESPOSTA = 200
const CANCELADOS_POR_RESPOSTA = 60

export function exigirFinanceiro({ financeiro }: Contexto) {
  if (!financeiro) throw new ErroFerramenta(SEM_FERRAMENTA)
  return financeiro
}

const avisar = ({ aoEvento }: Contexto, acao: string) =>
  aoEvento({ kind: 'search', pattern: `Financeiro · ${acao}`, status: 'working' })

/** What the person now sees of the ledger, and what keeps a figure from showing. */
function situacaoDoLivro(livro: livros.Livro, { livroVale, realizados }: Financeiro) {
  const pagos = realizados(livro)
  const entradas = pagos.some(l => l.tipo === 'entrada')
  const saidas = pagos.some(l => l.tipo === 'saida')
  return {
    no_livro: {
      lancamentos: livro.lancamentos.length,
      cancelados: livro.cancelados,
      ultimo_lancamento: pagos.at(-1)?.data ?? null,
    },
    onde_aparece: ONDE_APARECE,
    avisos: [
      ...(saidas && !entradas ? [SO_SAIDAS] : []),
      ...(entradas && !saidas ? [SO_ENTRADAS] : []),
      ...(livroVale(livro) && !livro.saldos.length ? [SEM_SALDO] : []),
      ...(livro.comGoogle ? [COM_GOOGLE] : []),
    ],
  }
}

/** The answer of a tool that wrote: what it did, then the ledger as it stands after it. */
async function comOLivro(pasta: string, financeiro: Financeiro, feito: Objeto & { avisos?: string[] }) {
  // what was written stands, also when another program holds the ledger right after
  const livro = await financeiro.lerLivro(pasta).catch(() => null)
  if (!livro) return feito
  const { avisos: doLivro, ...situacao } = situacaoDoLivro(livro, financeiro)
  const { avisos: deles = [], ...resto } = feito
  const avisos = [...deles, ...doLivro]
  return { ...resto, ...situacao, ...(avisos.length && { avisos }) }
}

const importar: Acao = async (entrada, contexto) => {
  const { arquivo, mapa, so_conferir: soConferir } = entrada
  if (soConferir != null && typeof soConferir !== 'boolean') throw new ErroFerramenta(SO_CONFERIR)
  const financeiro = exigirFinanceiro(contexto)
  const empresa = await contexto.empresaDa(entrada, { grava: true })
  avisar(contexto, `importar ${cortar(String(arquivo ?? ''), 100)}`)
  const feito = await financeiro.importarArquivo(empresa.pasta, {
    arquivo,
    mapa,
    soConferir: soConferir === true,
    hoje: hojeEmBrasilia(),
    google: contexto.googleConectado(),
  })
  const resposta = { ...contexto.deQual(empresa), ...feito }
  return feito.importado ? comOLivro(empresa.pasta, financeiro, resposta) : resposta
}

const lancar: Acao = async (entrada, contexto) => {
  const financeiro = exigirFinanceiro(contexto)
  const empresa = await contexto.empresaDa(entrada, { grava: true })
  const { empresa: _, ...pedido } = entrada
  avisar(contexto, 'lançar')
  const { lancados, corrigidos, jaExistiam, saldo } = await financeiro.lancar(empresa.pasta, pedido, {
    hoje: hojeEmBrasilia(),
    google: contexto.googleConectado(),
  })
  return comOLivro(empresa.pasta, financeiro, {
    salvo: lancados.length + corrigidos.length > 0 || (saldo !== null && !saldo.jaEstava),
    ...contexto.deQual(empresa),
    lancados,
    ...(corrigidos.length && { corrigidos }),
    ...(jaExistiam.length && { ja_existiam: jaExistiam, aviso_repetidos: REPETIDOS }),
    ...(saldo && { saldo }),
  })
}

const cancelar: Acao = async (entrada, contexto) => {
  const financeiro = exigirFinanceiro(contexto)
  const empresa = await contexto.empresaDa(entrada, { grava: true })
  const { empresa: _, ...pedido } = entrada
  avisar(contexto, 'cancelar')
  const { cancelados, jaCancelados } = await financeiro.cancelar(empresa.pasta, pedido)
  return comOLivro(empresa.pasta, financeiro, {
    cancelado: cancelados.length > 0,
    ...contexto.deQual(empresa),
    cancelados: cancelados.length,
    lancamentos: cancelados.slice(0, CANCELADOS_POR_RESPOSTA),
    ...(jaCancelados.length && { ja_estavam_cancelados: jaCancelados }),
    aviso: NADA_APAGADO,
  })
}

const ler: Acao = async (entrada, contexto) => {
  const { inicio, fim, limite } = entrada
  const ver = vazio(entrada.ver) ? 'resumo' : VISTAS.find(vista => vista === entrada.ver)
  if (!ver) throw new ErroFerramenta(VER)
  if (vazio(inicio) !== vazio(fim)) throw new ErroFerramenta(JUNTOS)
  const { lerLivro, livroVale, janelaDoLivro, resumir, contasEmAberto, listar } = exigirFinanceiro(contexto)
  const empresa = await contexto.empresaDa(entrada)
  const hoje = hojeEmBrasilia()
  const livro = await lerLivro(empresa.pasta)
  const { cancelados } = livro
  const resposta = { ...contexto.deQual(empresa), hoje }
  if (!livroVale(livro))
    return { ...resposta, sem_lancamentos: true, motivo: SEM_LANCAMENTOS, ...(cancelados && { cancelados }) }
  if (ver === 'em_aberto') {
    const { itens, ...contas } = contasEmAberto(livro, hoje)
    return {
      ...resposta,
      contas: { ...contas, itens: itens.slice(0, CONTAS_POR_RESPOSTA), itens_no_total: itens.length },
      como_ler: COMO_LER,
    }
  }
  const janela = vazio(inicio) ? janelaDoLivro(livro, hoje) : { inicio, fim }
  if (ver === 'lancamentos')
    return {
      ...resposta,
      janela: { inicio: janela.inicio, fim: janela.fim },
      ...listar(livro, { ...janela, limite }),
      como_usar: COMO_USAR,
    }
  return {
    ...resposta,
    resumo: resumir(livro, { ...janela, hoje }),
    ...(vazio(inicio) && { janela_da_tela: JANELA_DA_TELA }),
    como_ler: COMO_LER,
  }
}

/** The finance ledger, which only the person's own Claude fills. */
export const ACOES_DO_FINANCEIRO: Record<string, Acao> = {
  financeiro_importar: importar,
  financeiro_lancar: lancar,
  financeiro_ler: ler,
  financeiro_cancelar: cancelar,
}
