import { emPalavras } from './texto.ts'

// What banks, cards and shops call the rows of their files, whoever reads them. Most stand one a line, over the plain
// words of a text (`emPalavras`): a name that nobody knew yet is one more line.

const algumDe = (nomes: readonly RegExp[]) => {
  const todos = new RegExp(`^(?:${nomes.map(nome => nome.source).join('|')})$`)
  return (texto: string) => todos.test(emPalavras(texto))
}

/** How money moves between accounts: a card's purchases seldom say so. */
export const MOVIMENTO = /\b(pix|ted|transf\w*|boleto)\b/i

/** Money that the bank puts into an investment or takes back from it, and not what that earned or cost. */
const APLICACAO = algumDe([
  /bb rende facil/,
  /dinheiro (reservado|retirado)\b.*/,
  // one list of investments for both ways: what goes there is known wherever what comes back is
  /(?!(?:apl|res)$)(apl|aplic|aplicacao|res|resg|resgate)( (aplic|aut|autom|automatic[ao]|de|em|vencto))*( (cdb|cofrinhos?|contamax|fin|financ|fundos?|invest|investimentos?|lc[ai]|mais|poupanca|rd[bc]|tesouro)\b.*)?/,
])

/** What comes back is money in: "Dinheiro retirado" is also what an owner took for herself. */
const VOLTA = /^(dinheiro retirado|res|resg|resgate)\b/

export const ehAplicacao = (texto: string, tipo: 'entrada' | 'saida') =>
  APLICACAO(texto) && (tipo === 'entrada' || !VOLTA.test(emPalavras(texto)))

/** A text about an investment, whatever its bank calls it, and not about what that earns or costs. */
export function falaDeAplicacao(texto: string) {
  const palavras = emPalavras(texto)
  return (
    /\b(apl|aplic|aplicac\w+|cdb|cofrinhos?|poupanca|rd[bc]|resg|resgate)\b/.test(palavras) &&
    !/\b(imposto|iof|ir|irrf|juros|rend\w*|rentab\w*|tarifa|taxa)\b/.test(palavras)
  )
}

/** The payment of a card's bill, in the statement of the account that paid it. */
export const ehFaturaDoCartao = algumDe([
  /.*\bfat(ura)? (d[eo] )?cartao\b.*/,
  /(pagamento|pagto|pgto|pag) d[ae] fatura/,
  /fatura paga\b.*/,
  /(gastos|pagamento|pagto|pgto|pag) (d[eo] )?cartao (de )?credito\b.*/,
])

/** The same payment in the card's bill, where it stands with a minus: its purchases have none. */
export const ehPagamentoNaFatura = algumDe([
  /pagamento (recebido|on line|efetuado)/,
  /pagamentos validos normais/,
  /inclusao de pagamento( ciclo corrente)?/,
  /pag fatura boleto/,
  /pag fat deb cc/,
  /pagto debito automatico/,
  /pagto por deb em c c/,
  /deb autom de fatura em c( c)?/,
  /pgto (cash ag|debito conta)\b.*/,
])

/** Money that a card gives back. */
export const ehEstorno = algumDe([/(est|estorno|cancelamento|desconto|devolucao|reembolso)\b.*/])

/** What a card's bill calls that which the one before left open: its purchases count already. */
const ehDaFaturaAnterior = algumDe([
  /(saldo|total|valor)\b.* fatura anterior/,
  /valor pendente do mes anterior( rotativo)?/,
  /saldo em atraso/,
])

/** "Parcela 3/10", looked for behind its column's name: a bare "3/10" is a date where that is no "Parcela". */
export const PARCELA =
  /(?:^(?:n\S{0,5} )?(?:da )?parc(?:elas?|elamento)?\.?: \(?|\bparc(?:ela)?\.? )(\d{1,3})(?:\/| de )(?!0*1\b)(\d{1,3})(?![\d/])/i

const NUMERO_DA_PARCELA = /\d+(?=(?:\/| de )\d)/i

export const temParcela = (texto: string) => NUMERO_DA_PARCELA.test(texto)

/** A purchase whatever its instalment: what "Restaurante 1/3" and "Restaurante 2/3" have in common. */
export const semParcela = (texto: string) => texto.replace(NUMERO_DA_PARCELA, '')

// \b counts ASCII letters only, which is what "Total:" and "Totalizador" need
export const LINHA_DE_TOTAL = /^(total|totais|soma|subtotal)\b/i

/** A longer text says more than the name of a balance or a total. */
const MAIOR_NOME = 60
const COMECO = /^[^a-z]*(s ?a ?l ?d ?o|sdo|total|totais|subtotal|soma|valor)\b/i

const LIGACOES = 'a|ao|bb|c|da|das|de|digital|do|dos|e|em|fim|mais|na|no|p|para|pf|pj|r|vel|\\d+h?'
/** With one of these words the balance is an account's. */
const DA_CONTA =
  'ant|anterior|apl|aplic|aplicac\\w+|aut|automatic\\w+|bloq|bloquead\\w+|caixa|cdb|consolidado|conta|contabil|contamax|corrente|cta|data|dia|diario|disp|dispon\\w*|garantida|invest|investimentos|judicial|liberar|limite|livre|poupanca|rdb|rende|saque|transportado|transportar'
/** These are also written of a payment: "Saldo final" is what a client pays last. */
const DE_QUALQUER_UM =
  'abertura|atual|credor|devedor|facil|fechamento|final|geral|inicial|mes|parcial|periodo|semana|total'
const SALDO = new RegExp(`^(s a l d o|saldo|sdo)( (${LIGACOES}|${DA_CONTA}|${DE_QUALQUER_UM}))*$`)
const SALDO_DA_CONTA = new RegExp(`^s a l d o| (${DA_CONTA}|c c)( |$)| em \\d| \\d+ \\d+ \\d{4}$`)
const MESES =
  'jan|fev|mar|abr|mai|jun|jul|ago|set|out|nov|dez|janeiro|fevereiro|marco|abril|maio|junho|julho|agosto|setembro|outubro|novembro|dezembro'
/** What an ads manager calls them: "Total: Conta". */
const TOTAL_DE_ALGO = /^\W*(total|totais|subtotal)\s*:/i
const TOTAL = new RegExp(
  `^(total|totais|subtotal|soma)( (${LIGACOES}|${DE_QUALQUER_UM}|${MESES}|dia|entradas?|saidas?|creditos?|debitos?|receitas?|despesas?|vendas?|bruto|liquido|pago|recebido|pix|cartao))*$`,
)

/** What a text that sounds like no money calls itself; "saldo de" something is most often a payment. */
export type Nome = 'saldo da conta' | 'saldo inicial' | 'saldo final' | 'saldo' | 'saldo de' | 'total'

export function nomeDe(texto: string): Nome | null {
  if (texto.length > MAIOR_NOME || !COMECO.test(texto)) return null
  if (ehDaFaturaAnterior(texto)) return 'saldo da conta'
  const nome = emPalavras(texto)
  if (TOTAL.test(nome) || TOTAL_DE_ALGO.test(texto)) return 'total'
  if (!SALDO.test(nome)) return /^(saldo|sdo) /.test(nome) ? 'saldo de' : null
  if (SALDO_DA_CONTA.test(nome)) return 'saldo da conta'
  if (/ (inicial|abertura)$/.test(nome)) return 'saldo inicial'
  return / (final|fechamento|atual)$/.test(nome) ? 'saldo final' : 'saldo'
}

/** "Total do mês", and not the sale of a "Total Fit" or to a "Soma Engenharia". */
export const ehNomeDeTotal = (texto: string) => nomeDe(texto) === 'total'
