/** A refusal of a room. Its message is a whole Portuguese sentence that people and their Claude see unchanged. */
export abstract class ErroComFrase extends Error {}

/** What a window's request answers when nobody foresaw its failure. */
export const NAO_DEU_CERTO = 'Não deu certo. Tente de novo; se continuar, fale com o suporte.'

/** A refused request to the app. */
export class ErroOperacao extends ErroComFrase {
  override name = 'ErroOperacao'
}

/** A tool call that the AI can mend. */
export class ErroFerramenta extends ErroComFrase {
  override name = 'ErroFerramenta'
}
