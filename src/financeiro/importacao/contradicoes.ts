import { agrupar } from '../../negocio/agrupar.ts'
import type { Campos } from '../livro/livro.ts'
import type { Linha } from './tabela.ts'

const MOEDA = /\b(moeda|currency)\b/i
const OUTRA_MOEDA = /^(?!brl$|r\$|rea(l|is)\b)./i
const DEBITO = /^(d|d[eé]b(ito)?|debit|sa[ií]da|despesa)$/i

const linhas = (n: number) => (n === 1 ? '1 linha conta' : `${n} linhas contam`)
const FRASES = {
  moeda: (n: number, coluna: string, moeda: string) =>
    `${linhas(n)} em reais, mas a coluna "${coluna}" diz "${moeda}". Se a coluna do valor não está em reais, cancele o que já entrou deste arquivo e importe com uma que esteja.`,
  debito: (n: number, coluna: string, debito: string) =>
    `${linhas(n)} como dinheiro recebido, porque o valor não tem sinal, mas a coluna "${coluna}" diz "${debito}". Cancele o que já entrou deste arquivo e importe com "tipo": "coluna".`,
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
export function contradicoes(lidas: readonly Lida[], colunas: readonly string[], peloSinal: boolean) {
  const deMoeda = colunas.map(coluna => MOEDA.test(coluna))
  const recebidas = peloSinal ? lidas.filter(({ campos }) => campos.tipo === 'entrada') : []
  const contar = (achadas: ReturnType<typeof achar>, frase: typeof FRASES.moeda) =>
    achadas.map(([coluna, celulas]) => frase(celulas.length, colunas[coluna]!, celulas[0]!.celula))
  return [
    ...contar(
      achar(lidas, (celula, coluna) => deMoeda[coluna]! && OUTRA_MOEDA.test(celula)),
      FRASES.moeda,
    ),
    ...contar(
      achar(recebidas, celula => DEBITO.test(celula)),
      FRASES.debito,
    ),
  ]
}
