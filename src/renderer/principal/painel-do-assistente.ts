/** The panel is a script of its own, so that neither it nor the brain waits for the other. */
export async function carregarPainelDoAssistente() {
  try {
    await import(new URL('dist/terminal.js', document.baseURI).href)
  } catch (erro) {
    console.warn('Terminal do Claude indisponível:', (erro as Error).message)
  }
}
