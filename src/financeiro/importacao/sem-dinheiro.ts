import { criarPausa } from '../../negocio/pausa.ts'
import { chaveTexto } from '../livro/livro.ts'

export const MOTIVO_DE_SALDO = 'linha de saldo do extrato (é o que havia na conta, não dinheiro que entrou ou saiu)'

/** A longer text says more than such a name. */
const MAIOR_NOME = 60
const COMECO = /^[^a-z]*(s ?a ?l ?d ?o|sdo|total|totais|subtotal|soma)\b/i

const LIGACOES = 'a|ao|bb|c|da|das|de|digital|do|dos|e|em|fim|mais|na|no|p|para|pf|pj|r|vel|\\d+h?'
/** With one of these words the balance is an account's. */
const DA_CONTA =
  'ant|anterior|apl|aplic|aplicac\\w+|aut|automatic\\w+|bloq|bloquead\\w+|caixa|cdb|consolidado|conta|contabil|contamax|corrente|cta|data|dia|diario|disp|dispon\\w*|garantida|invest|investimentos|judicial|liberar|limite|livre|poupanca|rdb|rende|saque|transportado|transportar'
/** These are also written of a payment: "Saldo final" is what a client pays last. */
const DE_QUALQUER_UM =
  'abertura|atual|credor|devedor|facil|fechamento|final|geral|inicial|mes|parcial|periodo|semana|total'
const SALDO = new RegExp(`^(s a l d o|saldo|sdo)( (${LIGACOES}|${DA_CONTA}|${DE_QUALQUER_UM}))*$`)
const SALDO_DA_CONTA = new RegExp(`^s a l d o| (${DA_CONTA}|c c)( |$)| em \\d| \\d+ \\d+ \\d{4}$`)
const TOTAL = new RegExp(
  `^(total|totais|subtotal|soma)( (${LIGACOES}|${DE_QUALQUER_UM}|dia|entradas?|saidas?|creditos?|debitos?|receitas?|despesas?|vendas?|bruto|liquido|pago|recebido|pix|cartao))*$`,
)

const PALAVRA = /[a-zà-ú]{3}/i
const MOVIMENTO = /\b(pix|ted|transf\w*|boleto)\b/i

/** What a text that sounds like no money calls itself; "saldo de" something is most often a payment. */
type Nome = 'saldo da conta' | 'saldo inicial' | 'saldo final' | 'saldo' | 'saldo de' | 'total'

function nomeDe(texto: string): Nome | null {
  if (texto.length > MAIOR_NOME || !COMECO.test(texto)) return null
  const nome = chaveTexto(texto)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
  if (TOTAL.test(nome)) return 'total'
  if (!SALDO.test(nome)) return /^(saldo|sdo) /.test(nome) ? 'saldo de' : null
  if (SALDO_DA_CONTA.test(nome)) return 'saldo da conta'
  if (/ (inicial|abertura)$/.test(nome)) return 'saldo inicial'
  return / (final|fechamento|atual)$/.test(nome) ? 'saldo final' : 'saldo'
}

/** "Total do mês", and not the sale of a "Total Fit" or to a "Soma Engenharia". */
export const ehNomeDeTotal = (texto: string) => nomeDe(texto) === 'total'

/**
 * Banks list balances among the transactions, in the same column of amounts. Gives the rows that are one, and those whose
 * name leaves it open: "Saldo final" is a balance only in a file that lists others.
 */
export async function acharSaldos<T>(linhas: readonly T[], textosDe: (linha: T) => readonly string[]) {
  const pausa = criarPausa()
  const achadas: { linha: T; nome: Nome; outrosTextos: number }[] = []
  for (const linha of linhas) {
    await pausa()
    const textos = textosDe(linha)
    const nomes = textos.map(nomeDe)
    const nome = nomes.find(n => n === 'saldo da conta') ?? nomes.find(Boolean)
    if (!nome) continue
    const outros = textos.filter((texto, i) => !nomes[i] && PALAVRA.test(texto))
    const pagamento = nome === 'saldo da conta' && outros.some(texto => MOVIMENTO.test(texto))
    achadas.push({ linha, nome: pagamento ? 'saldo' : nome, outrosTextos: outros.length })
  }

  const com = (...nomes: Nome[]) => achadas.filter(({ nome }) => nomes.includes(nome))
  const daConta = com('saldo da conta')
  const certos = daConta.length || !com('saldo final').length ? daConta : com('saldo inicial')
  // a payment with such a name also says who paid
  const cabem = certos.reduce((maior, { outrosTextos }) => Math.max(maior, outrosTextos), -1)
  const vagos = com('saldo inicial', 'saldo final', 'saldo').filter(({ outrosTextos }) => outrosTextos <= cabem)
  const saldos = new Set([...daConta, ...vagos].map(({ linha }) => linha))
  const duvidas = com('saldo inicial', 'saldo final', 'saldo', 'total', ...(certos.length ? ['saldo de' as const] : []))
  return { saldos, incertas: new Set(duvidas.map(({ linha }) => linha).filter(linha => !saldos.has(linha))) }
}
