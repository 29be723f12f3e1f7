import { agrupar } from '../../negocio/registro/agrupar.ts'
import { cortar } from '../../negocio/texto.ts'
import { diasEntre, dm, emCentavos } from '../dinheiro-datas.ts'
import type { Campos } from './livro.ts'

/** Banks date what is paid on a weekend by their next working day, and people tell of it from memory. */
const DIAS_DO_BANCO = 3
/** So long before its day a bill may be paid, and so long after. */
const CONTA = { antes: 10, depois: 90 }

const tipoEValor = ({ tipo, valor }: Campos) => `${tipo}|${emCentavos(valor)}`

/** The days between what was told and a file's money that may be it; null when they are too many. */
function distancia({ situacao, data, vencimento }: Campos, doArquivo: Campos) {
  const dias = diasEntre(vencimento ?? data, doArquivo.data) - 1
  const { antes, depois } = situacao === 'aberto' ? CONTA : { antes: DIAS_DO_BANCO, depois: DIAS_DO_BANCO }
  return dias >= -antes && dias <= depois ? Math.abs(dias) : null
}

/**
 * What the person told, or what is still open, beside the money of a file that may be the same though its day is another.
 * Of several with one amount nobody can tell which: a class that costs the same for all is no sign.
 */
export function acharMesmoDinheiro(ditos: readonly ({ id: string } & Campos)[], dosArquivos: readonly Campos[]) {
  const iguais = agrupar(
    dosArquivos.filter(({ situacao }) => situacao === 'realizado'),
    tipoEValor,
  )
  const pares = ditos.flatMap(dito => {
    const [doArquivo, outro] = (iguais.get(tipoEValor(dito)) ?? []).filter(campos => distancia(dito, campos) !== null)
    return doArquivo && !outro ? { dito, doArquivo, dias: distancia(dito, doArquivo)! } : []
  })
  // of the bills of several months it is the one whose day is nearest
  const maisPerto = [...agrupar(pares, ({ doArquivo }) => doArquivo).values()].map(
    deles => deles.sort((a, b) => a.dias - b.dias)[0]!,
  )
  return maisPerto.map(({ dito, doArquivo: { data, descricao } }) => {
    const nome = descricao ? `"${cortar(descricao, 40)}", de ` : ''
    return `${dito.id} (no arquivo é ${nome}${dm(data)})`
  })
}
