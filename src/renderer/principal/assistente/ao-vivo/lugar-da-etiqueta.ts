/** A place in the window. */
export interface Ponto {
  x: number
  y: number
}

/** What the pieces around the brain leave free. */
export interface AreaLivre {
  topo: number
  pe: number
  esquerda: number
  direita: number
}

/** Where the label of a region stands, and its leader line: beside the brain, on the region's own side. */
export function lugarDaEtiqueta(centro: Ponto, ancora: Ponto, raio: number, largura: number, area: AreaLivre) {
  const longe = Math.hypot(ancora.x - centro.x, ancora.y - centro.y) || 1
  const [dx, dy] = [(ancora.x - centro.x) / longe, (ancora.y - centro.y) / longe]
  const lado = dx >= 0 ? 'r' : 'l'
  const x = centro.x + dx * (raio + 34)
  const y = Math.max(area.topo, Math.min(area.pe, centro.y + dy * (0.92 * raio + 16)))
  // the left bound wins where there is no room for it
  const esquerda = Math.max(area.esquerda, Math.min(area.direita - largura, lado === 'r' ? x : x - largura))
  const [fim, curva] = lado === 'r' ? [esquerda - 3, -16] : [esquerda + largura + 3, 16]
  const traco = [ancora, { x: fim + curva, y }, { x: fim, y }].map(p => `${p.x.toFixed(1)} ${p.y.toFixed(1)}`)
  return { lado, esquerda, y, linha: `M${traco.join('L')}` }
}
