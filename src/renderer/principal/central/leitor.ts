const ENTRE_LEITURAS_MS = 30_000
const DEPOIS_DE_OUTRA_MS = 2000

interface Opcoes<R> {
  /** The company that the answer is wanted for. */
  empresa(): string
  pedir(empresa: string): Promise<R>
  /** Gets each answer, null when there was none, and says whether it served. */
  aoLer(resposta: R | null): boolean
}

/** The Central's one reader. However many ask, one reading runs, and at most one more follows it. */
export function criarLeitor<R>({ empresa, pedir, aoLer }: Opcoes<R>) {
  let emCurso: Promise<void> | null = null
  let maisUma = false
  let terminou = 0
  let adiada: ReturnType<typeof setTimeout> | undefined
  let repeticao: ReturnType<typeof setInterval> | undefined
  let outraVez: ReturnType<typeof setTimeout> | undefined

  async function lerUmaVez() {
    let pedida: string
    let resposta: R | null
    do {
      pedida = empresa()
      resposta = await pedir(pedida).catch(() => null)
      terminou = Date.now()
      // what comes late for a company that has gone from the screen is nobody's answer
    } while (pedida !== empresa())
    // also when nobody repeats it: the dock would go on saying that nothing waits
    if (!aoLer(resposta)) outraVez = setTimeout(ler, ENTRE_LEITURAS_MS)
  }

  function ler(): Promise<void> {
    maisUma = emCurso !== null
    if (emCurso) return emCurso
    cancelarAdiada()
    clearTimeout(outraVez)
    emCurso = lerUmaVez().finally(() => {
      emCurso = null
      if (maisUma) ler()
    })
    return emCurso
  }

  function cancelarAdiada() {
    clearTimeout(adiada)
    adiada = undefined
  }

  return {
    ler,
    /** For news that come in a row: they share one reading. */
    lerLogo() {
      adiada ??= setTimeout(ler, Math.max(0, DEPOIS_DE_OUTRA_MS - (Date.now() - terminou)))
    },
    /** Reads again and again while somebody can see it. */
    repetir() {
      clearInterval(repeticao)
      repeticao = setInterval(() => {
        if (!document.hidden) ler()
      }, ENTRE_LEITURAS_MS)
    },
    parar() {
      clearInterval(repeticao)
      cancelarAdiada()
    },
  }
}
