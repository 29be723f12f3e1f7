/** One result for everyone who asks, also while it is on its way. A failure is told but not kept: the next call tries again. */
export function umaVez<T>(obter: () => Promise<T>): () => Promise<T> {
  let resultado: Promise<T> | null = null
  return () => {
    resultado ??= obter().catch(erro => {
      resultado = null
      throw erro
    })
    return resultado
  }
}
