import { agrupar } from '../../negocio/registro/agrupar.ts'
import { cortar } from '../../negocio/texto.ts'
import { diasEntre, dm, emCentavos } from '../dinheiro-datas.ts'
import type { Campos } from './livro.ts'

/** Banks date what is paid on a weekend by their next working day, and people tell of it from memory. */
const DIAS_DO_BANCO = 3
/** A bill is paid early or late; a month after its day the next one is due. */
const CONTA = { antes: 10, depois: 20 }

const tipoEValor = ({ tipo, valor }: Campos) => `${tipo}|${emCentavos(valor)}`

function podeSer({ situacao, data, vencimento }: Campos, doArquivo: Campos) {
  const depois = diasEntre(vencimento ?? data, doArquivo.data) - 1
  return situacao === 'aberto' ? depois >= -CONTA.antes && depois <= CONTA.depois : Math.abs(depois) <= DIAS_DO_BANCO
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
  return ditos.flatMap(dito => {
    const [doArquivo, outro] = (iguais.get(tipoEValor(dito)) ?? []).filter(campos => podeSer(dito, campos))
    if (!doArquivo || outro) return []
    const { data, descricao } = doArquivo
    return `${dito.id} (no arquivo é ${descricao ? `"${cortar(descricao, 40)}", de ` : ''}${dm(data)})`
  })
}
