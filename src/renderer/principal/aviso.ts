let apagar: ReturnType<typeof setTimeout> | undefined

/** The window's one toast: a new text replaces the one that shows. */
export function avisoNaTela(texto: string, duracao = 2200) {
  const aviso = document.getElementById('toast')
  if (!aviso) return
  aviso.textContent = texto
  aviso.hidden = false
  clearTimeout(apagar)
  apagar = setTimeout(() => {
    aviso.hidden = true
  }, duracao)
}
