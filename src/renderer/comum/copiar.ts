const MAIOR_TEXTO_DA_PONTE = 4000

/** Copies a text; false when it did not reach the clipboard. Call it from a click or a key press. */
export async function copiarTexto(texto: string) {
  const pelaPonte =
    texto.length <= MAIOR_TEXTO_DA_PONTE && (await window.produto?.claude.copiar(texto).catch(() => false))
  return pelaPonte || copiarPelaPagina(texto)
}

/** The page's own copy command: the app denies pages the clipboard of the newer kind. */
function copiarPelaPagina(texto: string) {
  const entregar = (copia: ClipboardEvent) => {
    copia.preventDefault()
    copia.stopImmediatePropagation()
    copia.clipboardData?.setData('text/plain', texto)
  }
  document.addEventListener('copy', entregar, true)
  try {
    return document.execCommand('copy')
  } finally {
    document.removeEventListener('copy', entregar, true)
  }
}
