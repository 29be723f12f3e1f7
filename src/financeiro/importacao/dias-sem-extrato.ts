import { dm, somarDias } from '../dinheiro-datas.ts'
import { SE_NAO_FALTA } from '../livro/dias-que-faltam.ts'
import type { Livro } from '../livro/livro.ts'
import { costumeEm, type Dias, pausasEntre, umDia } from '../livro/pausas.ts'
import type { Leitura } from './candidatos.ts'

/** Of a long weekend no bank has anything to tell. */
const FERIADO = 5
/** Some pause is longer than the usual one every few months, and nobody likes to be asked for a file that is there. */
const FOLGA = 1.5

const faltam = ({ inicio, fim }: Dias, quais: string) =>
  `De ${dm(inicio)} a ${dm(fim)} nenhum arquivo importado${quais} traz lançamento. Se houve movimento nesses dias, falta o extrato deles, e os totais e o caixa ficam errados: peça à pessoa um que comece em ${dm(inicio)}. ${SE_NAO_FALTA}`

/**
 * Of which days a file tells all, and a notice for each row of days between it and the others of the same account, when
 * they are more than usual: banks give the last 7, 15 or 30, and nobody sees what moved in a longer absence.
 */
export function diasSemExtrato(livro: Livro, { candidatos, conta, periodo: dito }: Leitura, hoje: string) {
  const doArquivo = candidatos.flatMap(({ campos }) => (campos.situacao === 'realizado' ? campos.data : [])).sort()
  const [primeiro, ultimo] = [doArquivo[0], doArquivo.at(-1)]
  if (!primeiro || !ultimo || !dito) return { periodo: null, avisos: [] }
  // "m": told by the person
  const importados = livro.lancamentos.filter(l => l.situacao === 'realizado' && !l.id.startsWith('m'))
  // those of earlier versions don't say whose they are
  const daConta = importados.filter(l => (l.conta ?? conta) === conta)

  // no statement can cover days of which it leaves out what another one tells
  const inteiro = (de: string, ate: string) => !daConta.some(({ data }) => data >= de && data <= ate)
  const { inicio: de, fim: ate } = dito
  const periodo = {
    inicio: de && de < primeiro && inteiro(de, somarDias(primeiro, -1)) ? de : primeiro,
    // today isn't over
    fim: ate && ate > ultimo && ate < hoje && inteiro(somarDias(ultimo, 1), ate) ? ate : ultimo,
  }

  const deles = (daConta.length ? daConta : importados).map(l => l.data)
  const dias = [...new Set([...deles, ...doArquivo])].sort()
  const cobertos = livro.cobertos.filter(coberto => (coberto.conta ?? conta) === conta)
  const aoLado = ({ inicio, fim }: Dias) =>
    fim === somarDias(periodo.inicio, -1) || inicio === somarDias(periodo.fim, 1)
  const faltas = pausasEntre([...dias.map(umDia), ...cobertos, periodo])
    .filter(aoLado)
    .filter(pausa => {
      const costume = costumeEm(dias, pausa, candidatos[0]!.id)
      return costume !== null && pausa.dias > Math.max(FERIADO, FOLGA * costume)
    })
  const haDeOutra = ({ inicio, fim }: Dias) => importados.some(({ data }) => data >= inicio && data <= fim)
  return { periodo, avisos: faltas.map(falta => faltam(falta, haDeOutra(falta) ? ' desta conta' : '')) }
}
