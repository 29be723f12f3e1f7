import { ehAplicacao } from '../../negocio/nome-de-linha.ts'
import { criarPausa } from '../../negocio/pausa.ts'
import { cortar } from '../../negocio/texto.ts'
import { dma, emReais, somarDias } from '../dinheiro-datas.ts'
import { type Campos, chaveTexto, criarContagem, idDe } from '../livro/livro.ts'
import { contaDe, type Leitura } from './candidatos.ts'
import { categoriaDe, conferirMapaDoExtrato } from './mapa.ts'
import { type ExtratoOfx, lerOfx, type TransacaoOfx } from './ofx.ts'
import { acharSaldos, MOTIVO_DE_SALDO } from './sem-dinheiro.ts'

export type LeituraDeOfx = Leitura & Pick<ExtratoOfx, 'saldo'>

/** The bank's types that say by themselves whether the money came in or went out. */
const DE_ENTRADA = ['CREDIT', 'DEP']
const DE_SAIDA = ['DEBIT', 'PAYMENT', 'CHECK', 'FEE', 'SRVCHG']

const MOTIVOS = {
  valor: (bruto: string) => `o valor "${cortar(bruto, 30)}" não foi entendido`,
  zero: 'valor zero',
  data: (bruta: string) => `a data "${cortar(bruta, 30)}" não foi entendida`,
  futuro: (data: string) => `a data ${dma(data)} está no futuro`,
  sinal: (tipo: string, negativo: boolean) =>
    `o banco marcou ${tipo} e o valor veio ${negativo ? 'negativo' : 'positivo'}: não dá para saber se entrou ou saiu. Se vale, lance à mão`,
}

const FRASES = {
  cartao:
    'Este extrato é de cartão de crédito. O pagamento da fatura conta aqui como dinheiro recebido, e no extrato da conta como uma despesa que repete as compras daqui: confirme com a pessoa e cancele os dois. O saldo dele é o que se deve ao cartão, não dinheiro em caixa.',
  moeda: (moeda: string) =>
    `Este extrato está em ${moeda}, mas os valores contam como reais. Cancele esta importação e lance em reais o que a pessoa confirmar.`,
}

/** What makes a whole statement count for something else than it says. */
function avisosDoExtrato(texto: string) {
  // some banks still write the real's older code
  const [, moeda] = /<CURDEF>\s*(?!BR[LC])([A-Z]{3})/i.exec(texto) ?? []
  const avisos = [...(/<CCSTMTRS>/i.test(texto) ? [FRASES.cartao] : []), ...(moeda ? [FRASES.moeda(moeda)] : [])]
  return { avisos, malLida: Boolean(moeda) }
}

/** The transaction's parts that enter the ledger, or the reason why it stays out. */
function lerTransacao({ valor, valorBruto, data, dataBruta, tipoDoBanco }: TransacaoOfx, hoje: string) {
  if (!valor) return MOTIVOS.valor(valorBruto)
  const { centavos, negativo } = valor
  if (!centavos) return MOTIVOS.zero
  if (!data) return MOTIVOS.data(dataBruta)
  if (data > somarDias(hoje, 1)) return MOTIVOS.futuro(data)
  if ((negativo ? DE_ENTRADA : DE_SAIDA).includes(tipoDoBanco)) return MOTIVOS.sinal(tipoDoBanco, negativo)
  return { centavos, data, tipo: negativo ? ('saida' as const) : ('entrada' as const) }
}

/** Turns a bank statement's transactions into candidates for the ledger. */
export async function lancamentosDeOfx(
  texto: string,
  mapa: unknown,
  { hoje }: { hoje: string },
): Promise<LeituraDeOfx> {
  const categorias = conferirMapaDoExtrato(mapa)
  const { transacoes, conta, saldo } = await lerOfx(texto)
  const textosDe = ({ descricao }: TransacaoOfx) => descricao.split(' · ')
  const { saldos, incertas } = await acharSaldos(transacoes, textosDe)
  const contar = criarContagem()
  const pausa = criarPausa()
  const leitura: Leitura = {
    conta: contaDe(conta),
    candidatos: [],
    puladas: [],
    incertos: [],
    aplicacoes: [],
    faturasPagas: [],
    ...avisosDoExtrato(texto),
    linhasLidas: transacoes.length,
  }
  for (const transacao of transacoes) {
    await pausa()
    const { descricao, fitid, n } = transacao
    const lida = lerTransacao(transacao, hoje)
    if (typeof lida === 'string') {
      leitura.puladas.push({ linha: n, motivo: saldos.has(transacao) ? MOTIVO_DE_SALDO : lida })
      continue
    }
    const { data, tipo, centavos } = lida
    // date and amount count even beside the bank's code: some banks give one code to several transactions
    const partes = fitid ? [fitid, data, tipo, centavos] : [data, tipo, centavos, chaveTexto(descricao)]
    const base = ['ofx', conta, ...partes].join('|')
    const id = idDe('o', base, contar(base))
    if (saldos.has(transacao)) {
      leitura.puladas.push({ linha: n, motivo: MOTIVO_DE_SALDO, id })
      continue
    }
    const campos: Campos = {
      data,
      tipo,
      valor: emReais(centavos),
      categoria: categoriaDe(descricao, categorias),
      descricao,
      situacao: 'realizado',
    }
    leitura.candidatos.push({ id, campos })
    if (incertas.has(transacao)) leitura.incertos.push(id)
    if (textosDe(transacao).some(ehAplicacao)) leitura.aplicacoes.push(id)
  }
  return { ...leitura, saldo }
}
