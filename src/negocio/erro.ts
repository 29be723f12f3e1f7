/** A refusal of a room. Its message is a whole Portuguese sentence that people and their Claude see unchanged. */
export abstract class ErroComFrase extends Error {}

/** A refused request to the app. */
export class ErroOperacao extends ErroComFrase {
  override name = 'ErroOperacao'
}

/** A tool call that the AI can mend. */
export class ErroFerramenta extends ErroComFrase {
  override name = 'ErroFerramenta'
}
