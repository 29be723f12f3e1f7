/** Where the product's support is; nothing when the product names no address. */
export const ondeFicaOSuporte = (endereco: string) => endereco && `O suporte do app atende em ${endereco}.`

/** A text on its way to the person: the sentence that sends them to support is followed by where that is. */
export function comSuporte(texto: string, endereco: string) {
  if (!endereco || texto.includes(endereco)) return texto
  return texto.replace(/com o suporte[^.]*\./, frase => `${frase} ${ondeFicaOSuporte(endereco)}`)
}
