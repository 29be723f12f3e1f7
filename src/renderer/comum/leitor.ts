const DEPOIS_DE_OUTRA_MS = 2000

interface Opcoes<R> {
  /** From one reading to the next while somebody can see the screen, in ms. */
  cada: number
  pedir(): Promise<R>
  /** Draws an answer; undefined when none came. */
  aoLer(resposta: R | undefined): void
  /** Whether the screen is to be kept up to date: a closed one isn't. */
  vale?(): boolean
  /** What is asked about. An answer that comes after the person went on to something else is nobody's. */
  assunto?(): unknown
}

/**
 * Keeps a screen up to date: it reads again and again while it can be seen, and at once when the window comes back, whose
 * figures may be hours old by then. However many ask, one reading runs and one more follows it, so that no older answer
 * is drawn over a newer one.
 */
export function criarLeitor<R>({ cada, pedir, aoLer, vale = () => true, assunto = () => 0 }: Opcoes<R>) {
  let emCurso: Promise<void> | null = null
  let pedidas = 0
  let terminou = 0
  let adiada: ReturnType<typeof setTimeout> | undefined

  async function lerAteValer() {
    let vez: number
    let sobre: unknown
    do {
      clearTimeout(adiada)
      adiada = undefined
      vez = pedidas
      sobre = assunto()
      const resposta = await pedir().catch(() => undefined)
      terminou = Date.now()
      if (sobre === assunto()) aoLer(resposta)
    } while (vez !== pedidas || sobre !== assunto())
  }

  /** Settles once an answer has been drawn that was asked for after this call. */
  function ler(): Promise<void> {
    pedidas++
    emCurso ??= lerAteValer().finally(() => {
      emCurso = null
    })
    return emCurso
  }

  function lerSeValer() {
    if (!document.hidden && vale()) void ler()
  }
  setInterval(lerSeValer, cada)
  document.addEventListener('visibilitychange', lerSeValer)

  return {
    ler,
    /** For news that come in a row: they share one reading. */
    lerLogo() {
      adiada ??= setTimeout(lerSeValer, Math.max(0, DEPOIS_DE_OUTRA_MS - (Date.now() - terminou)))
    },
  }
}
