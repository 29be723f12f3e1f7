import { semParcela, temParcela } from '../../negocio/nome-de-linha.ts'
import { agrupar } from '../../negocio/registro/agrupar.ts'
import { emCentavos } from '../dinheiro-datas.ts'
import type { Candidato } from '../livro/lancamentos.ts'
import { type Campos, chaveTexto, type Historia, type Lancamento, type Livro } from '../livro/livro.ts'
import { type Leitura, totaisDoArquivo } from './candidatos.ts'

/** What the records of one movement of money have in common, wherever they came from. */
export const movimentoDe = ({ data, tipo, valor }: Campos) => `${data}|${tipo}|${emCentavos(valor)}`

const textoDe = ({ valor, descricao }: Campos) => `${emCentavos(valor)}|${chaveTexto(descricao)}`
const linhaDe = (campos: Campos) => `${campos.data}|${textoDe(campos)}`

/**
 * Knows an entry of which the file holds another instalment: "Restaurante 1/3" beside its "Restaurante 2/3", which a
 * card's bill dates and charges alike.
 */
function criarOutraParcela(candidatos: readonly Candidato[]) {
  const linhaDe = (campos: Campos) => `${movimentoDe(campos)}|${chaveTexto(campos.descricao)}`
  const temNumero = ({ descricao = '' }: Campos) => temParcela(descricao)
  const linhas = new Set(candidatos.flatMap(({ campos }) => (temNumero(campos) ? linhaDe(campos) : [])))
  const compras = new Set([...linhas].map(semParcela))
  return (l: Lancamento) => temNumero(l) && !linhas.has(linhaDe(l)) && compras.has(semParcela(linhaDe(l)))
}

/** The entries that an earlier state of the same file gave and this one doesn't. */
function acharSumidos(deAntes: readonly Lancamento[], candidatos: readonly Candidato[], { porId }: Livro) {
  const tipos = new Set(candidatos.map(({ campos }) => campos.tipo))
  const linhas = new Set(candidatos.map(({ campos }) => linhaDe(campos)))
  // a sheet with a column for each type is imported once for each; one that was read with the wrong type comes back whole
  const trocouOTipo = deAntes.every(l => tipos.has(l.tipo) || linhas.has(linhaDe(l)))
  // whoever cancelled the new row chose the entry that stands
  const cancelados = agrupar(
    candidatos.filter(({ id }) => porId.get(id)?.cancelado),
    ({ campos }) => movimentoDe(campos),
  )
  return deAntes.filter(l => (trocouOTipo || tipos.has(l.tipo)) && !cancelados.get(movimentoDe(l))?.pop())
}

/** By chance two accounts may pay the same on one day or two. */
const POUCAS = 2

/**
 * The rows that came before and whose money another file has, too. While most of what it tells of these days has a row here
 * it is the same account, and whatever nobody has cancelled yet counts twice.
 */
function aindaEmDobro({ porId }: Livro, { candidatos, puladas }: Leitura, periodo: { de: string; ate: string } | null) {
  const doArquivo = new Set([...candidatos, ...puladas].map(({ id }) => id))
  const deOutros = [...porId.values()].filter(
    ({ atual: { id, data }, primeira }) =>
      primeira.origem === 'importado' && !doArquivo.has(id) && periodo && data >= periodo.de && data <= periodo.ate,
  )
  // what still counts comes last, and is taken first
  const livres = agrupar(
    deOutros.sort((a, b) => Number(!a.cancelado) - Number(!b.cancelado)),
    ({ atual }) => movimentoDe(atual),
  )
  const pares = candidatos.flatMap(linha => {
    const outro = porId.get(linha.id)?.cancelado === null && livres.get(movimentoDe(linha.campos))?.pop()
    return outro ? { linha, outro } : []
  })
  const semLinha = agrupar(
    [...livres.values()].flat().filter(({ cancelado }) => !cancelado),
    ({ primeira }) => primeira.fonte,
  )
  return [...agrupar(pares, ({ outro }) => outro.primeira.fonte)]
    .filter(([fonte, deles]) => deles.length > Math.max(POUCAS, semLinha.get(fonte)?.length ?? 0))
    .flatMap(([, deles]) => deles.flatMap(({ linha, outro }) => (outro.cancelado ? [] : linha)))
}

/** Read with another column for the day or the amount, a file has no entry that an import gave, but the rest of each. */
const temOutraColuna = (deles: readonly Historia[], candidatos: readonly Candidato[]) =>
  (['data', 'valor'] as const).some(igual => {
    const chaveDe = (campos: Campos) => `${campos.tipo}|${campos[igual]}|${chaveTexto(campos.descricao)}`
    const livres = agrupar(deles, ({ atual }) => chaveDe(atual))
    return candidatos.every(({ campos }) => livres.get(chaveDe(campos))?.pop())
  })

/** When the file itself came, first and last: the bill or statement of another month may have had its name. */
function quandoVeio({ porId }: Livro, candidatos: readonly Candidato[], doNome: (l: Lancamento) => boolean) {
  const doMesmoNome = [...porId.values()].filter(({ atual }) => doNome(atual))
  const importacoes = [...agrupar(doMesmoNome, ({ primeira }) => primeira.em)].map(([em, deles]) => ({ em, deles }))
  const ids = new Set(candidatos.map(({ id }) => id))
  const linhas = new Set(candidatos.map(({ campos }) => linhaDe(campos)))
  // read as another type, a row has another entry
  const temLinha = ({ atual }: Historia) => ids.has(atual.id) || linhas.has(linhaDe(atual))
  const comLinha = importacoes.filter(({ deles }) => deles.some(temLinha))
  const primeira = importacoes.find(
    importacao => comLinha.includes(importacao) || temOutraColuna(importacao.deles, candidatos),
  )
  return { desde: primeira?.em, ultima: comLinha.at(-1)?.em ?? '' }
}

/** An entry of the ledger and the row that may be the same money. */
export interface Par {
  antigo: Lancamento
  novo: Campos
}

/** Entries without a row in the file: the same money from elsewhere, and what the file itself has lost. */
export function acharSemLinha(livro: Livro, leitura: Leitura, fonte: string) {
  const { porId } = livro
  const { candidatos, puladas } = leitura
  const { periodo } = totaisDoArquivo(candidatos)
  const comLinha = new Set([...candidatos, ...puladas].map(({ id }) => id))
  const outros = livro.lancamentos.filter(({ id, data }) => periodo && data >= periodo.de && !comLinha.has(id))
  const noPeriodo = outros.filter(({ data }) => data <= periodo!.ate)
  const veioDe = ({ id }: Lancamento) => porId.get(id)!.primeira
  const doNome = (l: Lancamento) => l.origem === 'importado' && l.fonte === fonte
  // only what came with rows that are still there was lost
  const { desde, ultima } = quandoVeio(livro, candidatos, doNome)
  // a bank mends none ("o"): its statement ends within its last day, and what came later had the same name
  const doBanco = candidatos.some(({ id }) => id.startsWith('o'))
  // the last row is the one most often mended: a file that still has some of its entries has lost the later ones too
  const perdeu = doBanco
    ? noPeriodo.filter(({ data }) => data < periodo!.ate)
    : outros.filter(l => l.data <= periodo!.ate || veioDe(l).em <= ultima)
  const ehOutraParcela = criarOutraParcela(candidatos)
  const deAntes = perdeu.filter(l => doNome(l) && desde && veioDe(l).em >= desde && !ehOutraParcela(l))
  const sumidos = acharSumidos(deAntes, candidatos, livro)
  // one for each new row, and first of all what the file itself has replaced
  const iguais = new Set([...sumidos, ...noPeriodo])
  const livres = agrupar(
    [...iguais].filter(l => !ehOutraParcela(l)),
    movimentoDe,
  )
  const novos = [...candidatos.filter(({ id }) => !porId.has(id)), ...aindaEmDobro(livro, leitura, periodo)]
  const pares = novos.flatMap(({ campos }): Par[] => {
    const antigo = livres.get(movimentoDe(campos))?.shift()
    return antigo ? [{ antigo, novo: campos }] : []
  })
  // a card's purchase may cost what an account paid that day: files with the same money share more than a few rows
  const porAcaso = ([outra, deles]: [unknown, Par[]]) =>
    outra !== fonte &&
    veioDe(deles[0]!.antigo).origem === 'importado' &&
    4 * deles.length < Math.min(novos.length, noPeriodo.filter(l => veioDe(l).fonte === outra).length)
  const porArquivo = [...agrupar(pares, ({ antigo }) => veioDe(antigo).fonte)]
  const parecidos = porArquivo.flatMap(grupo => (porAcaso(grupo) ? [] : grupo[1]))
  const repetidos = new Set(parecidos.map(({ antigo }) => antigo))
  const naoRepetidos = (lista: readonly Lancamento[]) => lista.filter(l => !repetidos.has(l))
  return { parecidos, faltam: naoRepetidos(noPeriodo), sumidos: naoRepetidos(sumidos) }
}
