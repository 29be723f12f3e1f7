/** Runs at most so many tasks at once; the others wait for their turn in the order of the calls. */
export function criarVagas(quantas: number) {
  const esperam: (() => void)[] = []
  let ocupadas = 0
  return async <T>(tarefa: () => Promise<T>): Promise<T> => {
    if (ocupadas === quantas) await new Promise<void>(vez => esperam.push(vez))
    else ocupadas++
    try {
      return await tarefa()
    } finally {
      // whoever waits takes the place over
      const proxima = esperam.shift()
      if (proxima) proxima()
      else ocupadas--
    }
  }
}
