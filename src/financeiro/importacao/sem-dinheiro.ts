import { MOVIMENTO, type Nome, nomeDe } from '../../negocio/nome-de-linha.ts'
import { criarPausa } from '../../negocio/pausa.ts'

export const MOTIVO_DE_SALDO =
  'linha de saldo do extrato (é o que havia na conta ou ficou em aberto no cartão, não dinheiro que entrou ou saiu)'

export const MOTIVO_DE_FATURA =
  'pagamento da fatura anterior (não é compra nem receita: quem o traz é o extrato da conta que pagou)'
/** Few refunds have another name than "Estorno", and a payment taken for one would be revenue. */
export const MOTIVO_DE_CREDITO =
  'dinheiro que entrou no cartão (se é o pagamento da fatura, não é receita). Se é um estorno que vale, lance à mão'

/** What no ledger should have. */
export const ehSemDinheiro = (motivo: string) => [MOTIVO_DE_SALDO, MOTIVO_DE_FATURA].includes(motivo)

const PALAVRA = /[a-zà-ú]{3}/i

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
