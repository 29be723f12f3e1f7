import { ehObjeto, type Objeto } from '../negocio/texto.ts'
import type { AlvoDoComando } from './comando/comuns.ts'
import { rotuloDo } from './comando/vocabulario.ts'

/** How long the person's "do not ask again" lasts. */
const LEMBRAR_MS = 600_000
const MAIS_CRIADOS = 500

interface Liberacao {
  ate: number
  servico: string
  /** Name of the company. */
  empresa: string | null
}

interface Opcoes {
  agora(): number
  /** Runs a read of the app's own; null when there is no answer. */
  consultar(args: string[]): Promise<Objeto | null>
}

export type Liberacoes = ReturnType<typeof criarLiberacoes>

/**
 * The common changes that the person has freed for ten minutes, each for one service in one company, and which files are
 * known to be theirs. It lives in memory only.
 */
export function criarLiberacoes({ agora, consultar }: Opcoes) {
  const liberadas = new Map<string, Liberacao>()
  /** Files that the Drive has confirmed as the account's own, until when. */
  let donos = new Map<string, number>()
  /** Files that the app's own commands have made. */
  const criados = new Set<string>()

  const chave = (raiz: string, servico: string) => `${raiz}\n${servico}`
  // one that ends later than it can has been given by a clock that was set back since
  const vale = (ate: number) => ate > agora() && ate <= agora() + LEMBRAR_MS
  const valendo = () => [...liberadas.values()].filter(({ ate }) => vale(ate))

  async function arquivoDaPessoa(id: string, ate: number) {
    if (criados.has(id) || vale(donos.get(id) ?? 0)) return true
    // an answer that comes after all was forgotten is about another account
    const destaConta = donos
    destaConta.delete(id)
    const params = JSON.stringify({ fileId: id, fields: 'ownedByMe' })
    const resposta = await consultar(['drive', 'files', 'get', '--params', params])
    if (resposta?.ownedByMe !== true) return false
    destaConta.set(id, ate)
    return true
  }

  async function eventoSoDaPessoa(id: string) {
    const params = JSON.stringify({ calendarId: 'primary', eventId: id, fields: 'organizer,attendees' })
    const resposta = await consultar(['calendar', 'events', 'get', '--params', params])
    const { organizer, attendees = [] } = resposta ?? {}
    return ehObjeto(organizer) && organizer.self === true && Array.isArray(attendees) && !attendees.length
  }

  return {
    /** When the freedom of a service in a company ends, or null when none runs. */
    ate(raiz: string, servico: string) {
      const { ate = 0 } = liberadas.get(chave(raiz, servico)) ?? {}
      return vale(ate) ? ate : null
    },
    liberar(raiz: string, servico: string, empresa: string | null) {
      liberadas.set(chave(raiz, servico), { ate: agora() + LEMBRAR_MS, servico, empresa })
    },
    /** Whether what a command changes is confirmed as the person's own: a file of another's would hand it the content. */
    ehDaPessoa: ({ tipo, id }: AlvoDoComando, ate: number) =>
      tipo === 'arquivo' ? arquivoDaPessoa(id, ate) : eventoSoDaPessoa(id),
    criou(id: string) {
      if (criados.size === MAIS_CRIADOS) criados.clear()
      criados.add(id)
    },
    listar: () => valendo().map(({ servico, empresa, ate }) => ({ servico: rotuloDo(servico), empresa, ate })),
    /** The person ends them; answers whether any was running. */
    encerrar() {
      const havia = valendo().length > 0
      liberadas.clear()
      donos = new Map()
      return havia
    },
    /** Nothing that held for one account holds for the next. */
    esquecer() {
      liberadas.clear()
      donos = new Map()
      criados.clear()
    },
  }
}
