const PERTO_DO_FIM = 48
const AINDA_DA_PESSOA_MS = 800

interface OpcoesDaRolagem {
  rolo: HTMLElement
  conteudo: HTMLElement
  /** Shows while the end is out of sight. */
  botao: HTMLElement
}

/** Keeps the end of a growing conversation in sight, for as long as the person wants it there. */
export function acompanharFim({ rolo, conteudo, botao }: OpcoesDaRolagem) {
  let noFim = true
  let altura = 0
  let tocadoEm = -Infinity
  let clicou = false
  /** The person marks a passage, to copy it or to keep the line: it must not move from under the pointer. */
  let marcando = false

  /** Until then a welcome stands in its place, which is read from the beginning. */
  const temConversa = () => conteudo.childElementCount > 0

  function seguir(sim: boolean) {
    noFim = sim
    botao.hidden = sim
  }
  function irAoFim(behavior: ScrollBehavior = 'instant') {
    seguir(true)
    // what the person did before that asks for no other place
    clicou = false
    marcando = false
    if (temConversa()) rolo.scrollTo({ top: rolo.scrollHeight, behavior })
  }

  for (const gesto of ['wheel', 'touchmove', 'pointerdown', 'keydown'])
    rolo.addEventListener(gesto, () => void (tocadoEm = performance.now()), { passive: true })

  rolo.addEventListener('click', () => void (clicou = true))

  const perto = () => rolo.scrollHeight - rolo.scrollTop - rolo.clientHeight < PERTO_DO_FIM

  rolo.addEventListener('scroll', () => {
    const andou = rolo.scrollTop - altura
    if (!andou) return
    altura = rolo.scrollTop
    // only the way down leads back to the end: on a slow way up the next word must not pull the person back. It never leads
    // away from there: that is how a growing answer is followed
    if (andou > 0) {
      if (perto()) seguir(true)
    } else if (temConversa() && performance.now() - tocadoEm < AINDA_DA_PESSOA_MS) seguir(false)
  })

  document.addEventListener('selectionchange', () => {
    const marcado = getSelection()
    marcando = marcado?.type === 'Range' && rolo.contains(marcado.anchorNode)
  })
  // what is marked or was clicked stays so for long after: who scrolls on wants it no longer under the pointer
  for (const gesto of ['wheel', 'touchmove'])
    rolo.addEventListener(gesto, () => void (clicou = marcando = false), { passive: true })

  const observador = new ResizeObserver(() => {
    // what the person opens with a click stays where it is
    if (clicou || (noFim && marcando)) seguir(perto())
    else if (noFim) irAoFim()
    clicou = false
  })
  observador.observe(conteudo)
  // the thread itself shrinks while the text below it grows
  observador.observe(rolo)

  botao.addEventListener('click', () =>
    irAoFim(document.documentElement.dataset.motion === 'reduced' ? 'instant' : 'smooth'),
  )

  return { irAoFim }
}
