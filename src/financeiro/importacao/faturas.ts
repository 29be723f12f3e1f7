import { DIA_MS } from '../../negocio/datas.ts'
import { ehEstorno, ehFaturaDoCartao, MOVIMENTO, temParcela } from '../../negocio/nome-de-linha.ts'
import { agrupar } from '../../negocio/registro/agrupar.ts'
import { emCentavos } from '../dinheiro-datas.ts'
import type { Campos, Livro } from '../livro/livro.ts'
import type { Leitura } from './candidatos.ts'
import { textosDe } from './ofx.ts'

/** An entry as the import leaves it. */
interface Linha {
  id: string
  campos: Campos
  /** The file that brought it: a correction by hand no longer names that one. */
  fonte: unknown
  /** When it came: the bills of a whole year may have had one name. */
  importacao: string
  deArquivo: boolean
  nova: boolean
  vale: boolean
}

/** What one import of a card's bill brought; days are counted from 1970 on. */
interface Fatura {
  fonte: unknown
  compras: number
  /** When something was bought, the first day first. */
  dias: number[]
  /** What no payment has covered yet, in cents. */
  aberto: number
  /** This import brings it, or a payment of it. */
  nova: boolean
}

/** An account's money out, and the bills that it paid. */
interface Saida extends Linha {
  dia: number
  centavos: number
  /** How much of its bills it may have left open, for each real that it paid. */
  folga: number
  faturas: Fatura[]
}

/** A card has the payment on the day on which it arrives. */
const DIAS_ATE_O_CARTAO = 5
/** A refund may be missing in the ledger. A part payment, 15% at least, is known for sure only by the card's next bill. */
const FOLGA = { daConta: 0.25, doCartao: 6 }
/** From a bill's first purchase: a month, the days until it is due, and a few more where it is paid late. */
const DIAS_ATE_PAGAR = 45

// most texts say neither, and a ledger has tens of thousands
const dizFatura = (descricao = '') => /fat|cart/i.test(descricao) && textosDe(descricao).some(ehFaturaDoCartao)

const diaDe = (data: string) => Date.parse(data) / DIA_MS

function linhasDepois({ porId }: Livro, { candidatos }: Leitura, fonte: string) {
  const linhas: Linha[] = candidatos.map(({ id, campos }) => {
    const vale = !porId.get(id)?.cancelado
    return { id, campos, fonte, importacao: '', deArquivo: true, nova: true, vale }
  })
  const doArquivo = new Set(candidatos.map(({ id }) => id))
  for (const [id, { atual, primeira, cancelado }] of porId) {
    if (doArquivo.has(id)) continue
    const { fonte, em: importacao, origem } = primeira
    const deArquivo = origem === 'importado'
    linhas.push({ id, campos: atual, fonte, importacao, deArquivo, nova: false, vale: !cancelado })
  }
  return linhas.filter(({ campos }) => campos.situacao === 'realizado')
}

/**
 * Of all files only a card's bill and a list of bills have nothing but money out, and what an account's statement adds to
 * the one before: that speaks of Pix and boletos.
 */
const soTemSaidas = (linhas: readonly Linha[]) =>
  linhas.every(
    ({ vale, deArquivo, campos: { tipo, descricao } }) =>
      !vale || (deArquivo && (tipo === 'saida' ? !dizFatura(descricao) : textosDe(descricao).some(ehEstorno))),
  ) && 4 * linhas.filter(({ campos }) => MOVIMENTO.test(campos.descricao ?? '')).length < linhas.length

/** The files of cards, and the entries of all others: what a list of bills has, an account has paid too. */
function separar(linhas: readonly Linha[]) {
  const porArquivo = [...agrupar(linhas, l => l.fonte).values()]
  const soSaidas = new Set(porArquivo.filter(soTemSaidas))
  const chaveDe = ({ campos: { data, tipo, valor } }: Linha) => `${data}|${tipo}|${valor}`
  const outras = porArquivo.filter(deles => !soSaidas.has(deles)).flat()
  const pagas = new Set(outras.map(chaveDe))
  const deCartao = [...soSaidas].filter(deles => 4 * deles.filter(l => pagas.has(chaveDe(l))).length < deles.length)
  return { deCartao, daConta: outras }
}

function faturaDe(linhas: readonly Linha[]): Fatura {
  // later instalments may keep the day of the purchase
  const aVista = linhas.filter(({ campos }) => !temParcela(campos.descricao ?? ''))
  const valorDe = ({ tipo, valor }: Campos) => emCentavos(tipo === 'saida' ? valor : -valor)
  return {
    fonte: linhas[0]!.fonte,
    compras: linhas.length,
    dias: (aVista.length ? aVista : linhas).map(({ campos }) => diaDe(campos.data)).sort((a, b) => a - b),
    aberto: linhas.reduce((soma, { campos }) => soma + valorDe(campos), 0),
    nova: linhas.some(({ nova }) => nova),
  }
}

/** What the accounts paid that may have been a card's bill: what says so, and what equals one. */
function acharSaidas(daConta: readonly Linha[], faturas: readonly Fatura[], { faturasPagas }: Leitura) {
  const totais = new Set([...faturas.map(f => f.aberto), ...faturasPagas.map(p => p.centavos)])
  const saidas = daConta.flatMap((linha): Saida | [] => {
    const { tipo, data, valor, descricao } = linha.campos
    const centavos = emCentavos(valor)
    const folga = dizFatura(descricao) ? FOLGA.daConta : 0
    const serve = tipo === 'saida' && (folga || totais.has(centavos))
    return serve ? { ...linha, dia: diaDe(data), centavos, folga, faturas: [] } : []
  })
  for (const { data, centavos } of faturasPagas) {
    const chegou = data ? diaDe(data) : 0
    const ehEla = (s: Saida) => s.dia <= chegou && s.dia >= chegou - DIAS_ATE_O_CARTAO
    const vista = saidas.find(s => s.vale && s.centavos === centavos && ehEla(s))
    if (vista) Object.assign(vista, { folga: FOLGA.doCartao, nova: true })
  }
  const chaveDe = ({ dia, centavos }: Saida) => `${dia}|${centavos}`
  const valem = new Set(saidas.filter(s => s.vale).map(chaveDe))
  const vez = ({ vale, folga }: Saida) => Number(vale) * 2 - Number(folga > 0)
  // one that was cancelled has paid its bill, unless another file brought the same one again
  return saidas.filter(s => s.vale || !valem.has(chaveDe(s))).sort((a, b) => vez(a) - vez(b) || a.dia - b.dia)
}

const vemDepois = ({ dias }: Fatura, { dia }: Saida) => dias[0]! >= dia - DIAS_ATE_PAGAR && dias.at(-1)! <= dia

function pagar(saida: Saida, faturas: Fatura[]) {
  saida.faturas = faturas
  let resto = saida.centavos
  for (const fatura of faturas) {
    const parte = Math.min(fatura.aberto, resto)
    fatura.aberto -= parte
    resto -= parte
    fatura.nova ||= saida.nova
  }
}

/** What a payment may have covered: one bill, or all of its days. */
function opcoesDe(saida: Saida, faturas: readonly Fatura[]) {
  const { centavos, folga } = saida
  const abertas = faturas.filter(f => f.aberto > 0 && vemDepois(f, saida))
  return [...abertas.map(f => [f]), abertas].flatMap(quais => {
    const resto = quais.reduce((soma, f) => soma + f.aberto, -centavos)
    // whatever the account calls it, money that equals the sum of several purchases has paid them
    const serve = folga > 0 || quais.some(f => f.compras > 1)
    return serve && resto >= 0 && resto <= folga * centavos ? { quais, resto } : []
  })
}

/** A payment says neither its card nor its month: the days tell, and the amount, from which a refund may be missing. */
function casar(saidas: readonly Saida[], faturas: readonly Fatura[]) {
  for (;;) {
    const livres = saidas.filter(s => !s.faturas.length)
    const restos = livres.flatMap(saida => opcoesDe(saida, faturas)).map(({ resto }) => resto)
    if (!restos.length) return
    const menor = Math.min(...restos)
    for (const saida of livres) {
      const opcao = opcoesDe(saida, faturas).find(({ resto }) => resto === menor)
      if (opcao) pagar(saida, opcao.quais)
    }
  }
}

/** The payments of cards' bills whose purchases are in the ledger too, each with the files that have these. */
export function acharPagamentos(livro: Livro, leitura: Leitura, fonte: string) {
  const { deCartao, daConta } = separar(linhasDepois(livro, leitura, fonte))
  const faturas = deCartao
    .flatMap(linhas => [...agrupar(linhas, l => l.importacao).values()])
    // what the person took out of a bill was paid all the same
    .flatMap(linhas => (linhas.some(l => l.vale) ? faturaDe(linhas) : []))
  if (!faturas.length) return []
  const saidas = acharSaidas(daConta, faturas, leitura)
  casar(saidas, faturas)
  return saidas
    .filter(({ vale, faturas }) => vale && faturas.some(f => f.nova))
    .map(({ id, faturas }) => ({ id, arquivos: [...new Set(faturas.map(f => String(f.fonte)))] }))
}
