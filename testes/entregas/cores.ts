const BRANCO = 1.05

/** How much a colour stands out from white: 1 for white itself, 21 for black. */
function contraste(canais: number[]) {
  const [r, g, b] = canais.map(canal => (canal / 255) ** 2.2)
  return BRANCO / (0.2126 * r! + 0.7152 * g! + 0.0722 * b! + 0.05)
}

/** The colour as it is, or as dark as it takes to stand out from white that much. */
function noPapel(canais: number[], minimo: number) {
  let tom = canais
  for (let luz = 1; contraste(tom) < minimo; luz -= 0.01) tom = canais.map(canal => Math.round(canal * luz))
  return `rgb(${tom})`
}

/** A company's colour, "#rrggbb", in its four uses: any may be chosen, white too. */
export function coresDe(cor: string) {
  const canais = [1, 3, 5].map(i => Number.parseInt(cor.slice(i, i + 2), 16))
  return `:root {
  --marca: ${cor};
  --sobre-a-marca: ${contraste(canais) < 3 ? '#14171f' : '#ffffff'};
  --marca-em-traco: ${noPapel(canais, 2)};
  --marca-em-letra: ${noPapel(canais, 4.5)};
}`
}
