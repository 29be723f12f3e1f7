/** Keeps the last graph that was built. At most one build runs, and everyone who asks meanwhile waits for it. */
export function guardarGrafo<G>(construir: () => Promise<G>) {
  let guardado: G | null = null
  let pendente: Promise<G> | null = null
  let versao = Date.now()

  /** Starts again when the notes changed meanwhile: nobody gets a graph older than the last change. */
  async function montar(): Promise<G> {
    const antes = versao
    try {
      const grafo = await construir()
      if (versao === antes) return (guardado = grafo)
    } catch (erro) {
      if (versao === antes) throw erro
    }
    return montar()
  }

  return {
    /** Grows with every change of the notes. */
    versao: () => versao,
    invalidar() {
      guardado = null
      versao = Math.max(Date.now(), versao + 1)
    },
    async carregar({ denovo = false } = {}): Promise<G> {
      if (pendente) return pendente
      if (guardado && !denovo) return guardado
      guardado = null
      pendente = montar().finally(() => {
        pendente = null
      })
      return pendente
    },
  }
}
