/** The brain rests while at least one reason holds: another screen covers it. */
export function criarRegistroDePausa(aoMudar: (pausado: boolean) => void) {
  const motivos = new Set<string>()
  const pausado = () => motivos.size > 0
  return {
    definir(ligado: boolean, motivo: string) {
      if (ligado) motivos.add(motivo)
      else motivos.delete(motivo)
      aoMudar(pausado())
    },
    pausado,
  }
}

/** Tells whether any of the classes is on the page body, now and at every change. */
export function observarClasses(
  classes: string[],
  aoMudar: (coberto: boolean) => void,
  { corpo = document.body, Observador = MutationObserver } = {},
) {
  const ler = () => classes.some(classe => corpo.classList.contains(classe))
  let coberto = ler()
  const observador = new Observador(() => {
    const agora = ler()
    if (agora === coberto) return
    coberto = agora
    aoMudar(coberto)
  })
  observador.observe(corpo, { attributes: true, attributeFilter: ['class'] })
  aoMudar(coberto)
  return { coberto: () => coberto, parar: () => observador.disconnect() }
}
