import { emCentavos, emReais } from './dinheiro-datas.ts'
import type { Candidato } from './lancamentos.ts'
import type { Situacao, Tipo } from './livro.ts'

interface Pulada {
  linha: number
  motivo: string
  /** The entry that the row would have been, when its code tells. */
  id?: string
}

/** What reading a file gives, whatever its format. */
export interface Leitura {
  candidatos: Candidato[]
  puladas: Pulada[]
  avisos: string[]
  linhasLidas: number
}

const LIMITE_MOTIVOS = 30
const EXEMPLOS = 5

/** Counts equal texts as they come: 1 for the first. */
export function criarContagem() {
  const vezes = new Map<string, number>()
  return (texto: string) => {
    const n = (vezes.get(texto) ?? 0) + 1
    vezes.set(texto, n)
    return n
  }
}

/** The reasons for which rows stayed out, the most frequent first. */
export function porMotivo(puladas: readonly Pulada[]) {
  const grupos = new Map<string, number[]>()
  for (const { motivo, linha } of puladas) {
    const grupo = grupos.get(motivo)
    if (grupo) grupo.push(linha)
    else grupos.set(motivo, [linha])
  }
  return [...grupos]
    .map(([motivo, linhas]) => ({ motivo, linhas: linhas.length, exemplos: linhas.slice(0, EXEMPLOS) }))
    .sort((a, b) => b.linhas - a.linhas)
    .slice(0, LIMITE_MOTIVOS)
}

/** What the file itself adds up to, for comparing with what the person knows. */
export function totaisDoArquivo(candidatos: readonly Candidato[]) {
  const somar = (tipo: Tipo, situacao: Situacao) => {
    const valores = candidatos.flatMap(({ campos: c }) => (c.tipo === tipo && c.situacao === situacao ? [c.valor] : []))
    const centavos = valores.reduce((soma, valor) => soma + emCentavos(valor), 0)
    return { valor: valores.length ? emReais(centavos) : null, lancamentos: valores.length }
  }
  const datas = candidatos.map(({ campos }) => campos.data).sort()
  return {
    entradas: somar('entrada', 'realizado'),
    saidas: somar('saida', 'realizado'),
    aReceber: somar('entrada', 'aberto'),
    aPagar: somar('saida', 'aberto'),
    periodo: datas.length ? { de: datas[0], ate: datas.at(-1) } : null,
  }
}
