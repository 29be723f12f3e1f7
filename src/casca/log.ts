import type { criarRegistro } from './registro.ts'

interface Opcoes {
  /** Lines also go to the console. */
  imprimir: boolean
  /** Takes out of a line what the console may not show. */
  limpar(linha: string): string
  /** Opens the log's file, at the first line. */
  abrir(): ReturnType<typeof criarRegistro>
}

/** Where every part of the main process notes what happens. Noting never fails. */
export function criarLog({ imprimir, limpar, abrir }: Opcoes) {
  let registro: ReturnType<Opcoes['abrir']> | null = null
  return {
    log(linha: string) {
      if (imprimir) console.log(`[app] ${limpar(linha)}`)
      try {
        registro ??= abrir()
        registro.anotar(linha)
      } catch {}
    },
    ultimasLinhas: (quantas: number) => registro?.ultimas(quantas) ?? [],
  }
}
