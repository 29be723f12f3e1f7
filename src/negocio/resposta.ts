/** `mensagem` is a whole sentence for the person. */
export interface Resposta {
  ok: boolean
  mensagem: string
}
