import { emCentavos } from '../dinheiro-datas.ts'
import type { Campos, Livro } from '../livro/livro.ts'
import type { Leitura } from './candidatos.ts'

const IDS_POR_AVISO = 50

const FRASES = {
  parecidos: (n: number) =>
    `${n} ${n === 1 ? 'lançamento novo tem a data, o tipo e o valor de outro que já estava' : 'lançamentos novos têm a data, o tipo e o valor de outros que já estavam'} no livro. Se for o mesmo dinheiro (lançado à mão, vindo de outro arquivo ou lido com outro mapa), ele conta em dobro: confira com a pessoa e cancele o repetido.`,
  trocados: (n: number) =>
    `${n} ${n === 1 ? 'lançamento já pago ou recebido muda de data ou volta' : 'lançamentos já pagos ou recebidos mudam de data ou voltam'} a ficar em aberto com este arquivo. Se ele é mais antigo que outro já importado, importe de novo o mais novo. Se o código da coluna de "identificador" recomeça em cada planilha (1, 2, 3...), ele toma o lugar de outro: cancele o que veio dos dois arquivos e importe cada um sem "identificador".`,
  deFora: (ids: string[]) =>
    `${ids.length} ${ids.length === 1 ? 'linha ficou de fora, mas o lançamento dela continua' : 'linhas ficaram de fora, mas os lançamentos delas continuam'} contando no livro. Se a venda ou a conta foi cancelada ou estornada, confirme com a pessoa e use financeiro_cancelar: ${ids.slice(0, IDS_POR_AVISO).join(', ')}.`,
}

/** What the records of one movement of money have in common, wherever they came from. */
const movimentoDe = ({ data, tipo, valor }: Campos) => `${data}|${tipo}|${emCentavos(valor)}`

/**
 * What only the person can settle between a file and the ledger as it was before: money that may count twice, entries
 * that give way to others, and those whose row no longer counts.
 */
export function duvidasDoLivro({ lancamentos, porId }: Livro, { candidatos, puladas }: Leitura) {
  const doArquivo = new Set(candidatos.map(({ id }) => id))
  const outros = new Set(lancamentos.filter(({ id }) => !doArquivo.has(id)).map(movimentoDe))
  const parecidos = candidatos.filter(({ id, campos }) => !porId.has(id) && outros.has(movimentoDe(campos)))
  const trocados = candidatos.filter(({ id, campos }) => {
    const { atual, cancelado } = porId.get(id) ?? {}
    if (cancelado || atual?.origem !== 'importado' || atual.situacao !== 'realizado') return false
    return campos.situacao === 'aberto' || campos.data !== atual.data
  })
  const conta = (id: string) => !porId.get(id)?.cancelado && (porId.has(id) || doArquivo.has(id))
  const deFora = [...new Set(puladas.flatMap(({ id }) => (id && conta(id) ? [id] : [])))]
  return [
    parecidos.length > 0 && FRASES.parecidos(parecidos.length),
    trocados.length > 0 && FRASES.trocados(trocados.length),
    deFora.length > 0 && FRASES.deFora(deFora),
  ].filter(aviso => aviso !== false)
}
