/** A refused request: the JSON-RPC error that its sender gets. */
export class Recusa extends Error {
  constructor(
    readonly codigo: number,
    frase: string,
    /** 200: the request was heard, and its method refuses. */
    readonly status = 200,
    readonly cabecalhos: Record<string, string> = {},
  ) {
    super(frase)
  }
}
