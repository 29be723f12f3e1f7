import { dataValida, dm, somarDias } from '../dinheiro-datas.ts'
import { SE_NAO_FALTA } from '../livro/dias-que-faltam.ts'
import type { Livro } from '../livro/livro.ts'
import { costumeEm, type Dias, pausasEntre, umDia } from '../livro/pausas.ts'
import type { Leitura } from './candidatos.ts'

/** Of a long weekend no bank has anything to tell. */
const FERIADO = 5

const faltam = ({ inicio, fim }: Dias, quais: string) =>
  `De ${dm(inicio)} a ${dm(fim)} nenhum arquivo importado${quais} traz lançamento. Se houve movimento nesses dias, falta o extrato deles, e os totais e o caixa ficam errados: peça à pessoa um que comece em ${dm(inicio)}. ${SE_NAO_FALTA}`

/** A day that a bank names at the head of its statement: it may have begun, or gone on, without any movement. */
function diaDito(texto: string, campo: 'DTSTART' | 'DTEND') {
  const dia = new RegExp(`<${campo}>\\s*(\\d{4})(\\d\\d)(\\d\\d)`, 'i').exec(texto)?.slice(1).join('-')
  return dataValida(dia) ? dia : null
}

/**
 * Of which days a file tells all, and a notice for each row of days between it and the others of the same account, when
 * they are more than usual: banks give the last 7, 15 or 30, and nobody sees what moved in a longer absence.
 */
export function diasSemExtrato(livro: Livro, { candidatos, conta }: Leitura, texto: string, hoje: string) {
  const doArquivo = candidatos.flatMap(({ campos }) => (campos.situacao === 'realizado' ? campos.data : [])).sort()
  const [primeiro, ultimo] = [doArquivo[0], doArquivo.at(-1)]
  if (!primeiro || !ultimo) return { periodo: null, avisos: [] }
  // "m": told by the person
  const importados = livro.lancamentos.filter(l => l.situacao === 'realizado' && !l.id.startsWith('m'))
  // those of earlier versions don't say whose they are
  const daConta = importados.filter(l => (l.conta ?? conta) === conta)

  // no statement can cover days of which it leaves out what another one tells
  const inteiro = (de: string, ate: string) => !daConta.some(({ data }) => data >= de && data <= ate)
  const [de, ate] = [diaDito(texto, 'DTSTART'), diaDito(texto, 'DTEND')]
  const periodo = {
    inicio: de && de < primeiro && inteiro(de, somarDias(primeiro, -1)) ? de : primeiro,
    // today isn't over
    fim: ate && ate > ultimo && ate < hoje && inteiro(somarDias(ultimo, 1), ate) ? ate : ultimo,
  }

  const deles = (daConta.length ? daConta : importados).map(l => l.data)
  const dias = [...new Set([...deles, ...doArquivo])].sort()
  const cobertos = livro.cobertos.filter(coberto => (coberto.conta ?? conta) === conta)
  const faltas = pausasEntre([...dias.map(umDia), ...cobertos, periodo]).filter(pausa => {
    const aoLado = pausa.fim === somarDias(periodo.inicio, -1) || pausa.inicio === somarDias(periodo.fim, 1)
    return aoLado && pausa.dias > Math.max(FERIADO, costumeEm(dias, pausa, candidatos[0]!.id) ?? 0)
  })
  const haDeOutra = ({ inicio, fim }: Dias) => importados.some(({ data }) => data >= inicio && data <= fim)
  return { periodo, avisos: faltas.map(falta => faltam(falta, haDeOutra(falta) ? ' desta conta' : '')) }
}
