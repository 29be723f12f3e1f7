import type { Janela } from '../../negocio/datas.ts'
import { agrupar } from '../../negocio/registro/agrupar.ts'
import { textoDe } from '../../negocio/texto.ts'
import { diasEntre, dma, periodoDe, somarDias } from '../dinheiro-datas.ts'
import { type Lancamento, type Livro, TIPOS } from './livro.ts'
import { costumeEm, type Dias, pausasEntre, umDia } from './pausas.ts'
import { doTipo, realizados, ultimoRealizado, umaVezPorLivro } from './resumo.ts'

const SEMANA = 7
/** After the last entry more may still come: a weekly statement is some days late at times. */
const SEMANA_COM_ATRASO = 10
/** So long ago a day and its month don't say which year is meant. */
const QUASE_UM_ANO = 300

export const SE_NAO_FALTA = 'Se ela disser que não falta nada neles, anote com financeiro_lancar ("dias_completos").'
const SE_HOUVE =
  'Se houve movimento nesses dias, os totais e o caixa estão errados: peça à pessoa o extrato deles, ou que ela conte o que entrou e o que saiu.'

/** What is known of the whole company, then of each account whose files are imported. */
const relatosDe = umaVezPorLivro(livro => {
  const todos = realizados(livro)
  const contas = agrupar(todos, ({ conta }) => conta)
  contas.delete(undefined)
  const relato = (lista: readonly Lancamento[], quais: readonly unknown[]) => ({
    lista,
    dias: [...new Set(lista.map(l => l.data))],
    cobertos: livro.cobertos.filter(({ conta }) => conta === undefined || quais.includes(conta)),
  })
  // a sheet of sales, or a card's bill, speaks for no other money; a bank's statement ("o") does
  const dizTudo = (lista: readonly Lancamento[]) =>
    lista[0]!.id.startsWith('o') || TIPOS.every(tipo => doTipo(lista, tipo).length)
  const deTudo = [...contas].flatMap(([conta, lista]) => (dizTudo(lista) ? [conta] : []))
  return [relato(todos, deTudo), ...[...contas].map(([conta, lista]) => relato(lista, [conta]))]
})

interface Falta extends Janela {
  /** The latest file of the account that lacks these days; others may have entries then. */
  arquivo?: string
}

/** The rows of days in a window of which nobody has told: a week at least, and twice as long as is usual there. */
function faltasEm({ inicio, fim }: Dias, livro: Livro) {
  return relatosDe(livro).flatMap(({ lista, dias, cobertos }, i) => {
    const daEmpresa = i === 0
    const ultimo = dias.at(-1)!
    // an account of which nothing more comes may have been closed
    const depois = daEmpresa && ultimo < fim ? [umDia(somarDias(fim, 1))] : []
    return pausasEntre([...dias.map(umDia), ...cobertos, ...depois]).flatMap((pausa): Falta[] => {
      if (pausa.fim < inicio || pausa.inicio > fim) return []
      const antes = lista.findLast(l => l.data < pausa.inicio)
      const costume = antes ? costumeEm(dias, pausa, antes.id) : null
      const minimo = pausa.inicio > ultimo ? SEMANA_COM_ATRASO : SEMANA
      if (costume === null || pausa.dias < Math.max(minimo, 2 * costume)) return []
      if (daEmpresa) return [pausa]
      const doArquivo = lista.findLast(l => l.data < pausa.inicio && l.origem === 'importado')
      return [{ ...pausa, arquivo: textoDe(doArquivo?.fonte) }]
    })
  })
}

/**
 * Tells of the longest row of days in a window that nobody has recorded yet, in a sentence for the screens and a notice for
 * the person's Claude: the window's figures pass them off as days without money.
 */
export function semLancamentos(livro: Livro, janela: Dias) {
  const [falta] = faltasEm(janela, livro).sort((a, b) => b.dias - a.dias)
  if (!falta) return null
  const { arquivo } = falta
  const haMuito = diasEntre(falta.inicio, ultimoRealizado(livro)!) > QUASE_UM_ANO
  const periodo = haMuito ? `${dma(falta.inicio)} a ${dma(falta.fim)}` : periodoDe(falta)
  const frase = `Sem lançamentos de ${periodo}${arquivo === undefined ? '' : ' no extrato de uma conta'}.`
  const qual = arquivo ? ` É a conta de "${arquivo}".` : ''
  return { frase, aviso: `${frase}${qual} ${SE_HOUVE} ${SE_NAO_FALTA}` }
}

/**
 * Tells the person's Claude of a window that reaches back to before the ledger begins: next to another one, its totals
 * would pass for a month of poor sales.
 */
export function antesDoLivro(livro: Livro, { inicio }: Dias) {
  const [primeiro] = [realizados(livro)[0]?.data, ...livro.cobertos.map(dias => dias.inicio)].sort()
  if (!primeiro || diasEntre(inicio, primeiro) <= SEMANA) return null
  return `O livro começa em ${dma(primeiro)}: o que entrou e saiu antes não está nestes totais. Diga isso à pessoa, e não os compare com os de outro período. ${SE_NAO_FALTA}`
}
