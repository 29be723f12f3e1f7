interface Retangulo {
  left: number
  top: number
  width: number
  height: number
}

/** The place of a window, frame included, that lies wholly on the screen: smaller only where it has to be. */
export function caberNaTela(janela: Retangulo, tela: Retangulo): Retangulo {
  const width = Math.min(janela.width, tela.width)
  const height = Math.min(janela.height, tela.height)
  const entre = (lugar: number, inicio: number, folga: number) => Math.max(inicio, Math.min(lugar, inicio + folga))
  return {
    left: entre(janela.left, tela.left, tela.width - width),
    top: entre(janela.top, tela.top, tela.height - height),
    width,
    height,
  }
}
