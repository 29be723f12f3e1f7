// What is asked of the person's account, and what comes of it.

export interface PedidoDeExecucao {
  /** The command as the person's Claude gave it. */
  args: unknown
  /** "ler" refuses every change. */
  modo?: 'ler' | 'agir'
  motivo?: string
  /** Business folder that the command's files belong to; without it, the open company's. */
  pasta?: string
  /** Name of that company. */
  empresa?: string | null
  /**
   * Whether the company's Claude acts on its own now: changes go unasked, and are recorded. Asked again right before a
   * change starts.
   */
  semJanela?(): Promise<boolean>
  /** Fires when nobody wants this done any more, with the sentence that says why. */
  sinal?: AbortSignal
}

export interface RespostaDaExecucao {
  /** Only for changes. */
  executado?: boolean
  /** Why a change was not made. */
  motivo?: string
  resultado?: unknown
  aviso?: string
  arquivos?: string[]
}

/** A change in the account, as the person reads of it: never what it holds. */
export interface AcaoNaConta {
  pasta: string
  acao: string
  servico: string
  chaveDoServico: string
  sensivel: boolean
  pessoas: number
  /** Made without asking the person. */
  semJanela: boolean
}
