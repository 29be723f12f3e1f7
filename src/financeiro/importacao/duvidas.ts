import { falaDeAplicacao } from '../../negocio/nome-de-linha.ts'
import { agrupar } from '../../negocio/registro/agrupar.ts'
import { cortar } from '../../negocio/texto.ts'
import { type Candidato, LIMITE_CANCELAR } from '../livro/lancamentos.ts'
import { type Campos, chaveTexto, type Historia, type Livro } from '../livro/livro.ts'
import { acharMesmoDinheiro } from '../livro/mesmo-dinheiro.ts'
import type { Leitura } from './candidatos.ts'
import { acharPagamentos } from './faturas.ts'
import { ehSemDinheiro } from './sem-dinheiro.ts'
import { acharSemLinha, movimentoDe, type Par } from './sem-linha.ts'

const MESMO_CODIGO =
  'Se outra planilha usa os mesmos códigos (1, 2, 3... ou os pedidos de outra loja), um lançamento toma o lugar do outro: use financeiro_cancelar com só estes "ids", importe os dois arquivos de novo sem "identificador" e siga os avisos'

/** How one and several are told, and what to do; the ids follow. */
const FRASES = {
  parecidos: [
    'lançamento deste arquivo tem a data, o tipo e o valor de outro que já estava',
    'lançamentos deste arquivo têm a data, o tipo e o valor de outros que já estavam',
    ' no livro. Se for o mesmo dinheiro (lançado à mão, vindo de outro arquivo ou lido com outro mapa), ele conta em dobro: confira com a pessoa e cancele o que já estava, com financeiro_cancelar e só estes "ids" (por "arquivo" sairia também o que não se repete)',
  ],
  deOutroDia: [
    'lançamento feito à mão ou conta em aberto tem o tipo e o valor de um novo, de outro dia',
    'lançamentos feitos à mão ou contas em aberto têm o tipo e o valor de novos, de outros dias',
    '. Se for o mesmo dinheiro (pago noutro dia, ou que o banco datou depois), ele conta em dobro, ou a conta paga continua em aberto: confirme com a pessoa e use financeiro_cancelar',
  ],
  sumidos: [
    'lançamento que veio deste arquivo não está mais nele e continua',
    'lançamentos que vieram deste arquivo não estão mais nele e continuam',
    ' contando no livro. Se a linha foi mudada, apagada ou lida antes com outro mapa, confirme com a pessoa e use financeiro_cancelar; se o arquivo de antes era outro com o mesmo nome, está certo assim',
  ],
  trocados: [
    'lançamento já pago ou recebido muda de data, de tipo ou de valor, ou volta',
    'lançamentos já pagos ou recebidos mudam de data, de tipo ou de valor, ou voltam',
    ` a ficar em aberto com este arquivo. Se ele é mais antigo que outro já importado, importe de novo o mais novo. ${MESMO_CODIGO}`,
  ],
  tomados: [
    'lançamento que veio de outro arquivo tem um código deste, mas outra descrição',
    'lançamentos que vieram de outro arquivo têm códigos deste, mas outra descrição',
    `. ${MESMO_CODIGO}`,
  ],
  coincidentes: [
    'linha é igual a um lançamento que veio de outro arquivo e não entrou',
    'linhas são iguais a lançamentos que vieram de outro arquivo e não entraram',
    ' de novo, mas a maior parte daquele arquivo não está neste. Se são vendas ou contas diferentes (de outra loja, por exemplo), lance à mão as que faltam, com outra descrição',
  ],
  saldos: [
    'linha de saldo ou de pagamento de fatura ficou de fora, mas tinha entrado antes como dinheiro e continua',
    'linhas de saldo ou de pagamento de fatura ficaram de fora, mas tinham entrado antes como dinheiro e continuam',
    ' contando no livro. Use financeiro_cancelar',
  ],
  incertos: [
    'lançamento novo tem nome de saldo ou de total',
    'lançamentos novos têm nome de saldo ou de total',
    '. Se for o que havia na conta ou a soma de outras linhas, e não dinheiro que entrou ou saiu, confirme com a pessoa e use financeiro_cancelar',
  ],
  aplicacoes: [
    'lançamento novo parece aplicação ou resgate',
    'lançamentos novos parecem aplicação ou resgate',
    ', dinheiro que só mudou de lugar e não é ganho nem gasto. Confirme com a pessoa e use financeiro_cancelar',
  ],
  faturas: [
    'lançamento parece o pagamento de uma fatura de cartão que também está no livro, compra por compra',
    'lançamentos parecem pagamentos de faturas de cartão que também estão no livro, compra por compra',
    '. Se for, o mesmo dinheiro conta duas vezes: confirme com a pessoa e use financeiro_cancelar',
  ],
  malLidos: [
    'lançamento é desta importação',
    'lançamentos são desta importação',
    '. Se um aviso acima manda cancelá-la, use financeiro_cancelar e só estes "ids" (por "arquivo" sairia também o que entrou antes com o mesmo nome)',
  ],
  deFora: [
    'linha ficou de fora, mas o lançamento dela continua',
    'linhas ficaram de fora, mas os lançamentos delas continuam',
    ' contando no livro. Se a venda ou a conta foi cancelada ou estornada, confirme com a pessoa e use financeiro_cancelar',
  ],
} as const

type Assunto = keyof typeof FRASES

const HA_MAIS = ` São os primeiros ${LIMITE_CANCELAR}: depois de cancelar os que for o caso, importe o arquivo de novo para ver os outros.`

function avisar(assunto: Assunto, itens: readonly string[]) {
  const [um, varios, resto] = FRASES[assunto]
  // what took another's place shows once both files are read without their codes
  const voltam = resto.includes('financeiro_cancelar') && !resto.endsWith(MESMO_CODIGO)
  const mais = voltam && itens.length > LIMITE_CANCELAR ? HA_MAIS : ''
  return `${itens.length} ${itens.length === 1 ? um : varios}${resto}: ${itens.slice(0, LIMITE_CANCELAR).join(', ')}.${mais}`
}

const idsDe = (lista: readonly { id: string }[]) => lista.map(({ id }) => id)

/**
 * One way alone of money that goes into an investment and comes back would leave a gain or a loss that never was: where
 * the file has the other under a name that nobody knows yet, neither is asked about.
 */
function idaEVolta(aplicacoes: readonly string[], candidatos: readonly Candidato[]) {
  const conhecidas = new Set(aplicacoes)
  const tipos = new Set(candidatos.flatMap(({ id, campos }) => (conhecidas.has(id) ? campos.tipo : [])))
  const falta = ({ campos }: Candidato) => !tipos.has(campos.tipo) && falaDeAplicacao(campos.descricao ?? '')
  return tipos.size === 1 && candidatos.some(falta) ? [] : aplicacoes
}

/** What a row does to the entry that an earlier import made of it. */
function encontro({ id, campos }: Candidato, historia: Historia | undefined, fonte: string) {
  if (!historia || historia.cancelado || historia.atual.origem !== 'importado') return null
  const { atual } = historia
  const mudou = campos.situacao !== atual.situacao || movimentoDe(campos) !== movimentoDe(atual)
  if (atual.situacao === 'realizado' && mudou) return 'trocado'
  if (atual.fonte === fonte) return null
  const descricoes = new Set([atual, campos].map(({ descricao }) => chaveTexto(descricao)).filter(Boolean))
  // "x": known by the code that the file gives it, which another shop may give too
  if (id.startsWith('x') && descricoes.size > 1) return 'tomado'
  return atual.situacao === 'realizado' ? 'coincidente' : null
}

/** What the person told, and open bills, whose money this file may bring with another day. */
function acharDeOutroDia(livro: Livro, { candidatos }: Leitura, fonte: string, parecidos: readonly Par[]) {
  const achados = new Set(parecidos.flatMap(({ antigo, novo }): Campos[] => [antigo, novo]))
  const novos = candidatos.flatMap(({ id, campos }) => (livro.porId.has(id) || achados.has(campos) ? [] : campos))
  const ditos = livro.lancamentos.filter(l => l.id.startsWith('m') || (l.situacao === 'aberto' && l.fonte !== fonte))
  return acharMesmoDinheiro(
    ditos.filter(l => !achados.has(l)),
    novos,
  )
}

/**
 * What only the person can settle between a file and the ledger as it was before: money that may count twice, entries
 * that give way to others, and those whose row no longer counts.
 */
export function duvidasDoLivro(livro: Livro, leitura: Leitura, fonte: string) {
  const { porId } = livro
  const { candidatos, puladas, incertos, aplicacoes, soDe, malLida } = leitura
  const { parecidos, faltam, sumidos } = acharSemLinha(livro, leitura, fonte)
  const encontros = agrupar(candidatos, candidato => encontro(candidato, porId.get(candidato.id), fonte))
  const deOutros = agrupar(encontros.get('coincidente') ?? [], ({ id }) => porId.get(id)!.atual.fonte)
  // a file with most of the other one's entries of these days is the same account again, also where it writes them
  // differently; read for one type, it lacks those of the other
  const tipos = new Set(candidatos.map(({ campos }) => campos.tipo))
  const coincidentes = [...deOutros].filter(
    ([outra, iguais]) => faltam.filter(l => l.fonte === outra && tipos.has(l.tipo)).length > iguais.length,
  )
  const doArquivo = new Set(idsDe(candidatos))
  const motivos = new Map(puladas.flatMap(({ id, motivo }) => (id ? [[id, motivo] as const] : [])))
  const puladosQue = (semDinheiro: boolean, conta: (id: string) => boolean) =>
    [...motivos]
      .filter(([id, motivo]) => ehSemDinheiro(motivo) === semDinheiro && !porId.get(id)?.cancelado && conta(id))
      .map(([id]) => id)
  const valeImportado = (id: string) => {
    const { atual, cancelado } = porId.get(id) ?? {}
    return !atual || (!cancelado && atual.origem === 'importado')
  }
  /** Those that are new; of more than a notice names also the ones left over once the first were cancelled. */
  const aPerguntar = (ids: readonly string[]) => {
    const haResto = ids.length > LIMITE_CANCELAR && ids.some(id => porId.get(id)?.cancelado)
    return ids.filter(id => !porId.has(id) || (haResto && valeImportado(id)))
  }
  const podeSerDaLinha = (id: string) => porId.has(id) && (!soDe || porId.get(id)!.atual.tipo === soDe)
  const achados: Record<Assunto, readonly string[]> = {
    parecidos: parecidos.map(({ antigo, novo }) =>
      novo.descricao ? `${antigo.id} (neste arquivo é "${cortar(novo.descricao, 40)}")` : antigo.id,
    ),
    deOutroDia: acharDeOutroDia(livro, leitura, fonte, parecidos),
    // a reading that is to be cancelled takes no other's place
    sumidos: malLida ? [] : idsDe(sumidos),
    trocados: idsDe(encontros.get('trocado') ?? []),
    tomados: idsDe(encontros.get('tomado') ?? []),
    coincidentes: coincidentes.flatMap(([, iguais]) => idsDe(iguais)),
    saldos: puladosQue(true, id => porId.has(id) && !doArquivo.has(id)),
    incertos: aPerguntar(incertos),
    aplicacoes: aPerguntar(idaEVolta(aplicacoes, candidatos)),
    faturas: acharPagamentos(livro, leitura, fonte).map(
      ({ id, arquivos }) => `${id} (compras em ${arquivos.join(' e ')})`,
    ),
    malLidos: malLida ? idsDe(candidatos).filter(valeImportado) : [],
    deFora: puladosQue(false, id => podeSerDaLinha(id) || doArquivo.has(id)),
  }
  return (Object.keys(achados) as Assunto[]).filter(a => achados[a].length).map(a => avisar(a, achados[a]))
}
