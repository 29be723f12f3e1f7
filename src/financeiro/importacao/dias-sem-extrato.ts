import { diasEntre, dm } from '../dinheiro-datas.ts'
import type { Livro } from '../livro/livro.ts'
import { maisLonga, pausasEntre } from '../livro/pausas.ts'
import type { Leitura } from './candidatos.ts'

/** Of a long weekend no bank has anything to tell. */
const FERIADO = 5
const DIAS_DO_COSTUME = 90

const faltam = (de: string, ate: string, quais: string) =>
  `De ${dm(de)} a ${dm(ate)} nenhum arquivo importado${quais} traz lançamento. Se houve movimento nesses dias, falta o extrato deles, e os totais e o caixa ficam errados: peça à pessoa um que comece em ${dm(de)}.`

/** Where a bank says that its statement begins, also when the first days had no movement. */
function inicioDito(texto: string) {
  const [, ...partes] = /<DTSTART>\s*(\d{4})(\d\d)(\d\d)/i.exec(texto) ?? []
  return partes.join('-')
}

/**
 * Asks for the days between a file and the one before it of the same account, when they are more than usual: banks give the
 * last 7, 15 or 30 days, and nobody sees what moved in a longer absence.
 */
export function diasSemExtrato(livro: Livro, { candidatos, conta }: Leitura, texto: string) {
  const doArquivo = candidatos.flatMap(({ campos }) => (campos.situacao === 'realizado' ? campos.data : [])).sort()
  const [primeiro = ''] = doArquivo
  // "m": told by the person
  const importados = livro.lancamentos.filter(l => l.situacao === 'realizado' && !l.id.startsWith('m'))
  // those of earlier versions don't say whose they are
  const daConta = importados.filter(l => (l.conta ?? conta) === conta)
  const antes = (daConta.length ? daConta : importados).map(l => l.data).filter(data => data < primeiro)
  const ultimo = antes.sort().at(-1)
  if (!ultimo) return []

  const dito = inicioDito(texto)
  const [vazio] = pausasEntre([ultimo, dito > ultimo && dito < primeiro ? dito : primeiro])
  const recentes = antes.filter(data => diasEntre(data, ultimo) <= DIAS_DO_COSTUME)
  const costume = Math.max(...[recentes, doArquivo].map(dias => maisLonga(pausasEntre(dias))))
  if (!vazio || vazio.dias <= Math.max(FERIADO, costume)) return []
  const haDeOutra = importados.some(({ data }) => data >= vazio.inicio && data <= vazio.fim)
  return [faltam(vazio.inicio, vazio.fim, haDeOutra ? ' desta conta' : '')]
}
