/** Runs the tasks of one key one after another, in the order of the calls; other keys don't wait. */
type Fila = <T>(chave: string, tarefa: () => T | Promise<T>) => Promise<T>

export function criarFila(): Fila {
  const ultimas = new Map<string, Promise<void>>()
  return (chave, tarefa) => {
    const vez = (ultimas.get(chave) ?? Promise.resolve()).then(tarefa)
    // a failed task belongs to its caller; the next one starts all the same
    const fim = vez.then(
      () => {},
      () => {},
    )
    ultimas.set(chave, fim)
    fim.then(() => {
      if (ultimas.get(chave) === fim) ultimas.delete(chave)
    })
    return vez
  }
}
