/** A refused request. The message is a whole Portuguese sentence that people and their Claude see unchanged. */
export class ErroOperacao extends Error {
  override name = 'ErroOperacao'
}
