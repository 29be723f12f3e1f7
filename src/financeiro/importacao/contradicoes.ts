import { ehPagamentoNaFatura, MOVIMENTO } from '../../negocio/nome-de-linha.ts'
import { agrupar } from '../../negocio/registro/agrupar.ts'
import type { Campos, Tipo } from '../livro/livro.ts'
import type { Mapa } from './mapa.ts'
import type { Linha } from './tabela.ts'

const MOEDA = /\b(moeda|currency)\b/i
/** No figure: "Valor Moeda Local" is a column of amounts. */
const OUTRA_MOEDA = /^(?!brl$|r\$|rea(l|is)\b)\D+$/i
/** "Receita estimada (USD)"; one that names reais too tells what they were converted from. */
const EM_OUTRA_MOEDA = /^(?!.*(\bbrl\b|r\$|\breais\b)).*(\b(usd|eur|gbp|euros?)\b|\bd[oó]lar|us\$|€|£)/i
const DEBITO = /^(d|d[eé]b(itos?)?|debit|sa[ií]das?|despesas?|(pix|ted|transfer[eê]ncia) enviad[oa])$/i
/** Only an account has a balance beside each row: "Pagamento efetuado" is an expense there. */
export const pagouAFatura = (colunas: readonly string[]) =>
  colunas.some(coluna => /^saldo/i.test(coluna)) ? () => false : ehPagamentoNaFatura
const DE_SITUACAO = /\b(status|situa[cç][aã]o)/i
/** What a sale was paid with and whether it was: "Saldo em conta" is no balance there. */
export const COMO_PAGOU = /\b(forma|meio|m[eé]todo)\b|pagamento$|payment|status|situa[cç][aã]o/i
/** Card machines name the kind of card: "Débito" is a sale there. */
const QUAL_CARTAO = /produto|modalidade|bandeira|cart[aã]o/i
/** Each shop has words of its own for a sale that was undone or never paid, and few for one that counts. */
const PAGA =
  /^(pag[oa]s?|paid|aprovad[oa]s?|approved|complet[oa]s?|completed?|conclu[ií]d[oa]s?|confirmad[oa]s?|recebid[oa]s?|received|liquidad[oa]s?|quitad[oa]s?|finalizad[oa]s?|entregues?|delivered|succeeded|dispon[ií]vel|available)$/i

const linhas = (n: number) => (n === 1 ? '1 linha conta' : `${n} linhas contam`)
/** Whatever keeps its identifier in the right reading would stay out, had it been cancelled. */
const SEM_CANCELAR = 'sem cancelar antes (lançamento cancelado não volta), e siga os avisos'
const FRASES = {
  moeda: (n: number, coluna: string, moeda: string) =>
    `${linhas(n)} em reais, mas a coluna "${coluna}" diz "${moeda}". Se a coluna do valor não está em reais, importe de novo com uma que esteja, ${SEM_CANCELAR}.`,
  debito: (n: number, coluna: string, debito: string) =>
    `${linhas(n)} como dinheiro recebido, porque o valor não tem sinal, mas a coluna "${coluna}" diz "${debito}". Importe de novo com "tipo": "coluna", ${SEM_CANCELAR}.`,
  valorEmOutraMoeda: (n: number, coluna: string) =>
    `${linhas(n)} em reais, mas a coluna do valor se chama "${coluna}". Se ela não está em reais, cancele esta importação e lance em reais o que a pessoa confirmar.`,
  fatura: (n: number, coluna: string, pagamento: string) =>
    `${linhas(n)} como despesa, porque o valor é negativo, mas a coluna "${coluna}" diz "${pagamento}". Se a planilha é a fatura de um cartão, as compras entraram como dinheiro recebido: cancele esta importação e faça outra com "tipo": "saida", sem "identificador".`,
  situacao: (n: number, coluna: string, situacao: string) =>
    `${linhas(n)} como dinheiro já recebido ou pago, mas a coluna "${coluna}" diz "${situacao}". Se é a situação da venda ou da conta, importe de novo com essa coluna em "situacao", ${SEM_CANCELAR}.`,
}

interface Lida {
  linha: Linha
  campos: Campos
}

/** The cells that serve, by their column. */
function achar(lidas: readonly Lida[], serve: (celula: string, coluna: number) => boolean) {
  const achadas: { coluna: number; celula: string }[] = []
  for (const { linha } of lidas)
    for (const [coluna, celula] of linha.celulas.entries()) if (serve(celula, coluna)) achadas.push({ coluna, celula })
  return [...agrupar(achadas, ({ coluna }) => coluna)]
}

/** What a sheet says beside its amounts against the way in which the map had them read. */
export function contradicoes(lidas: readonly Lida[], colunas: readonly string[], { tipo, valor, situacao }: Mapa) {
  const deMoeda = colunas.map(coluna => MOEDA.test(coluna))
  const peloSinal = (sentido: Tipo) => (tipo === 'sinal' ? lidas.filter(({ campos }) => campos.tipo === sentido) : [])
  const deVenda = colunas.map(coluna => COMO_PAGOU.test(coluna) || QUAL_CARTAO.test(coluna))
  const deSituacao = colunas.map(coluna => situacao === 'realizado' && DE_SITUACAO.test(coluna))
  const contar = (achadas: ReturnType<typeof achar>, frase: typeof FRASES.moeda) =>
    achadas.map(([coluna, celulas]) => frase(celulas.length, colunas[coluna]!, celulas[0]!.celula))
  const emOutraMoeda = contar(
    achar(lidas, (_, coluna) => coluna === valor && EM_OUTRA_MOEDA.test(colunas[coluna]!)),
    FRASES.valorEmOutraMoeda,
  )
  const pagou = pagouAFatura(colunas)
  // among Pix and transfers "Pagamento efetuado" is an account's expense
  const deConta = lidas.filter(({ linha }) => linha.celulas.some(celula => MOVIMENTO.test(celula) && !pagou(celula)))
  const deFatura = 4 * deConta.length > lidas.length ? [] : contar(achar(peloSinal('saida'), pagou), FRASES.fatura)
  const avisos = [
    ...contar(
      achar(lidas, (celula, coluna) => deMoeda[coluna]! && OUTRA_MOEDA.test(celula)),
      FRASES.moeda,
    ),
    ...emOutraMoeda,
    ...contar(
      achar(peloSinal('entrada'), (celula, coluna) => !deVenda[coluna] && DEBITO.test(celula)),
      FRASES.debito,
    ),
    ...deFatura,
    ...contar(
      achar(lidas, (celula, coluna) => deSituacao[coluna]! && celula !== '' && !PAGA.test(celula)),
      FRASES.situacao,
    ),
  ]
  return { avisos, malLida: emOutraMoeda.length + deFatura.length > 0 }
}
