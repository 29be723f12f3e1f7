/** A refused request. The message is a whole Portuguese sentence that people and their Claude see unchanged. */
export class ErroOperacao extends Error {
  override name = 'ErroOperacao'
}

/** A tool call that the AI can mend: it receives the sentence unchanged. */
export class ErroFerramenta extends Error {
  override name = 'ErroFerramenta'
}
