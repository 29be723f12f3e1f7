import { ehFaturaDoCartao, NUMERO_DA_PARCELA } from '../../negocio/nome-de-linha.ts'
import { agrupar } from '../../negocio/registro/agrupar.ts'
import { emCentavos, somarDias } from '../dinheiro-datas.ts'
import { type Candidato, LIMITE_CANCELAR } from '../livro/lancamentos.ts'
import { type Campos, chaveTexto, type Historia, type Lancamento, type Livro } from '../livro/livro.ts'
import { type Leitura, totaisDoArquivo } from './candidatos.ts'
import { MOTIVO_DE_SALDO } from './sem-dinheiro.ts'

const MESMO_CODIGO =
  'Se outra planilha usa os mesmos códigos (1, 2, 3... ou os pedidos de outra loja), um lançamento toma o lugar do outro: use financeiro_cancelar com só estes "ids", importe os dois arquivos de novo sem "identificador" e siga os avisos'

/** How one and several are told, and what to do; the ids follow. */
const FRASES = {
  parecidos: [
    'lançamento novo tem a data, o tipo e o valor de outro que já estava',
    'lançamentos novos têm a data, o tipo e o valor de outros que já estavam',
    ' no livro. Se for o mesmo dinheiro (lançado à mão, vindo de outro arquivo ou lido com outro mapa), ele conta em dobro: confira com a pessoa e cancele o que já estava, com financeiro_cancelar e só estes "ids" (por "arquivo" sairia também o que não se repete)',
  ],
  sumidos: [
    'lançamento que veio deste arquivo não está mais nele e continua',
    'lançamentos que vieram deste arquivo não estão mais nele e continuam',
    ' contando no livro. Se a linha foi mudada ou apagada, confirme com a pessoa e use financeiro_cancelar; se o arquivo de antes era outro com o mesmo nome, está certo assim',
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
    'linha de saldo ficou de fora, mas tinha entrado antes como dinheiro e continua',
    'linhas de saldo ficaram de fora, mas tinham entrado antes como dinheiro e continuam',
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

/** What the records of one movement of money have in common, wherever they came from. */
const movimentoDe = ({ data, tipo, valor }: Campos) => `${data}|${tipo}|${emCentavos(valor)}`

/**
 * Knows an entry of which the file holds another instalment: "Restaurante 1/3" beside its "Restaurante 2/3", which a
 * card's bill dates and charges alike.
 */
function criarOutraParcela(candidatos: readonly Candidato[]) {
  const linhaDe = (campos: Campos) => `${movimentoDe(campos)}|${chaveTexto(campos.descricao)}`
  const compraDe = (linha: string) => linha.replace(NUMERO_DA_PARCELA, '')
  const temNumero = ({ descricao = '' }: Campos) => NUMERO_DA_PARCELA.test(descricao)
  const linhas = new Set(candidatos.flatMap(({ campos }) => (temNumero(campos) ? linhaDe(campos) : [])))
  const compras = new Set([...linhas].map(compraDe))
  return (l: Lancamento) => temNumero(l) && !linhas.has(linhaDe(l)) && compras.has(compraDe(linhaDe(l)))
}

/** A card has the payment on the day on which it arrives. */
const DIAS_ATE_O_CARTAO = 5

/** The payments of a card's bill among an account's money out, once the bill's purchases are in the ledger too. */
function acharFaturas({ lancamentos, porId }: Livro, { candidatos, faturasPagas }: Leitura, fonte: string) {
  const outros = lancamentos.filter(l => l.fonte !== fonte && l.situacao === 'realizado')
  const pagas = faturasPagas.flatMap(({ data, centavos }) => {
    const ehEla = (l: Lancamento) =>
      l.tipo === 'saida' &&
      emCentavos(l.valor) === centavos &&
      data !== null &&
      l.data <= data &&
      l.data >= somarDias(data, -DIAS_ATE_O_CARTAO)
    return outros.find(ehEla) ?? []
  })
  // of all files only a card's bill and a list of bills have nothing but money out
  const porArquivo = agrupar(
    outros.filter(l => l.origem === 'importado'),
    l => l.fonte,
  )
  const haFatura = [...porArquivo.values()].some(deles => deles.every(l => l.tipo === 'saida'))
  const novas = candidatos.filter(
    ({ id, campos }) => campos.tipo === 'saida' && !porId.has(id) && ehFaturaDoCartao(campos.descricao ?? ''),
  )
  return idsDe([...pagas, ...(haFatura ? novas : [])])
}

type Assunto = keyof typeof FRASES

const HA_MAIS = ` São os primeiros ${LIMITE_CANCELAR}: depois de cancelar os que for o caso, importe o arquivo de novo para ver os outros.`

function avisar(assunto: Assunto, ids: readonly string[]) {
  const [um, varios, resto] = FRASES[assunto]
  // what took another's place shows once both files are read without their codes
  const voltam = resto.includes('financeiro_cancelar') && !resto.endsWith(MESMO_CODIGO)
  const mais = voltam && ids.length > LIMITE_CANCELAR ? HA_MAIS : ''
  return `${ids.length} ${ids.length === 1 ? um : varios}${resto}: ${ids.slice(0, LIMITE_CANCELAR).join(', ')}.${mais}`
}

const idsDe = (lista: readonly { id: string }[]) => lista.map(({ id }) => id)

/** The entries that an earlier state of the same file gave and this one doesn't. */
function acharSumidos(deAntes: readonly Lancamento[], candidatos: readonly Candidato[], { porId }: Livro) {
  const linhaDe = ({ data, valor, descricao }: Campos) => `${data}|${emCentavos(valor)}|${chaveTexto(descricao)}`
  const tipos = new Set(candidatos.map(({ campos }) => campos.tipo))
  const linhas = new Set(candidatos.map(({ campos }) => linhaDe(campos)))
  // a sheet with a column for each type is imported once for each; one that was read with the wrong type comes back whole
  const trocouOTipo = deAntes.every(l => tipos.has(l.tipo) || linhas.has(linhaDe(l)))
  // whoever cancelled the new row chose the entry that stands
  const cancelados = agrupar(
    candidatos.filter(({ id }) => porId.get(id)?.cancelado),
    ({ campos }) => movimentoDe(campos),
  )
  return deAntes.filter(l => (trocouOTipo || tipos.has(l.tipo)) && !cancelados.get(movimentoDe(l))?.pop())
}

/**
 * The rows whose money may still stand in the ledger twice. A notice names only so many entries: once some of those were
 * cancelled, a long file imported again asks about the others.
 */
function aindaEmDobro({ porId }: Livro, { candidatos, puladas }: Leitura) {
  const jaEntraram = candidatos.filter(({ id }) => porId.get(id)?.cancelado === null)
  if (jaEntraram.length <= LIMITE_CANCELAR) return []
  const doArquivo = new Set([...candidatos, ...puladas].map(({ id }) => id))
  const cancelados = [...porId].flatMap(([id, { atual, cancelado }]) => (cancelado && !doArquivo.has(id) ? atual : []))
  const pares = agrupar(cancelados, movimentoDe)
  const resto = jaEntraram.filter(({ campos }) => !pares.get(movimentoDe(campos))?.pop())
  return resto.length < jaEntraram.length ? resto : []
}

/** Entries without a row in the file: the same money from elsewhere, and what the file itself has lost. */
function semLinha(livro: Livro, leitura: Leitura, fonte: string) {
  const { porId } = livro
  const { candidatos, puladas } = leitura
  const { periodo } = totaisDoArquivo(candidatos)
  const comLinha = new Set([...candidatos, ...puladas].map(({ id }) => id))
  const outros = livro.lancamentos.filter(({ id, data }) => periodo && data >= periodo.de && !comLinha.has(id))
  const noPeriodo = outros.filter(({ data }) => data <= periodo!.ate)
  // the last row is the one most often mended: a file that still has some of its entries has lost the later ones too
  const ehOMesmo = candidatos.some(({ id }) => porId.get(id)?.atual.fonte === fonte)
  // a bank mends none ("o"): its statement ends within its last day, and what came later had the same name
  const doBanco = candidatos.some(({ id }) => id.startsWith('o'))
  const perdeu = doBanco ? noPeriodo.filter(({ data }) => data < periodo!.ate) : ehOMesmo ? outros : noPeriodo
  const deAntes = perdeu.filter(l => l.origem === 'importado' && l.fonte === fonte)
  const ehOutraParcela = criarOutraParcela(candidatos)
  // the card's bill of another month under the same name has lost nothing
  const sumidos = deAntes.some(ehOutraParcela) ? [] : acharSumidos(deAntes, candidatos, livro)
  // one for each new row, and first of all what the file itself has replaced
  const iguais = new Set([...sumidos, ...noPeriodo])
  const livres = agrupar(
    [...iguais].filter(l => !ehOutraParcela(l)),
    movimentoDe,
  )
  const novos = [...candidatos.filter(({ id }) => !porId.has(id)), ...aindaEmDobro(livro, leitura)]
  const parecidos = new Set(novos.flatMap(({ campos }) => livres.get(movimentoDe(campos))?.shift() ?? []))
  const naoParecidos = (lista: readonly Lancamento[]) => lista.filter(l => !parecidos.has(l))
  return { parecidos: [...parecidos], faltam: naoParecidos(noPeriodo), sumidos: naoParecidos(sumidos) }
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

/**
 * What only the person can settle between a file and the ledger as it was before: money that may count twice, entries
 * that give way to others, and those whose row no longer counts.
 */
export function duvidasDoLivro(livro: Livro, leitura: Leitura, fonte: string) {
  const { porId } = livro
  const { candidatos, puladas, incertos, aplicacoes, soDe, malLida } = leitura
  const { parecidos, faltam, sumidos } = semLinha(livro, leitura, fonte)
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
  const puladosQue = (saldo: boolean, conta: (id: string) => boolean) =>
    [...motivos]
      .filter(([id, motivo]) => (motivo === MOTIVO_DE_SALDO) === saldo && !porId.get(id)?.cancelado && conta(id))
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
    parecidos: idsDe(parecidos),
    sumidos: idsDe(sumidos),
    trocados: idsDe(encontros.get('trocado') ?? []),
    tomados: idsDe(encontros.get('tomado') ?? []),
    coincidentes: coincidentes.flatMap(([, iguais]) => idsDe(iguais)),
    saldos: puladosQue(true, id => porId.has(id) && !doArquivo.has(id)),
    incertos: aPerguntar(incertos),
    aplicacoes: aPerguntar(aplicacoes),
    faturas: acharFaturas(livro, leitura, fonte),
    malLidos: malLida ? idsDe(candidatos).filter(valeImportado) : [],
    deFora: puladosQue(false, id => podeSerDaLinha(id) || doArquivo.has(id)),
  }
  return (Object.keys(achados) as Assunto[]).filter(a => achados[a].length).map(a => avisar(a, achados[a]))
}
