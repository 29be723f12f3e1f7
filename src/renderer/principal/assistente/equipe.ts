import type { NomeDeIcone } from '../../comum/icones.ts'
import type { EstadoDaIa, InterfaceDoCerebro } from '../globais.ts'

const MINUTO = 60_000
const CALADO = 10 * MINUTO
const CALADO_ESPERANDO = 120 * MINUTO

/** How an agent shows. */
export interface MetaDoAgente {
  /** A team member, or "especialista". */
  id: string
  label: string
  /** "#rrggbb" */
  color: string
  icon: NomeDeIcone
}

/** Something that an agent at work tells. */
export interface EventoDeAgente {
  t: 'event'
  missao: true
  kind: 'agent-start' | 'agent-note' | 'browser' | 'connector' | 'agent-waiting' | 'agent-stop'
  /** `id` tells apart the same member at work for two companies; `type` is the member. */
  agent: MetaDoAgente & { type: string }
  label: string
  action?: string
  resultado?: string
  motivo?: string
  pendencia?: string
  empresa?: string
  frente?: string
  onde?: string
  demo?: true
}

export interface MembroEmAcao extends MetaDoAgente {
  type: string
  doing: string
  missao: true
  /** It waits for the person. */
  espera: boolean
}

interface OpcoesDaEquipe {
  /** The brain's satellites, once there are any. */
  satelites(): InterfaceDoCerebro['agents'] | undefined
  aoMudar(equipe: MembroEmAcao[]): void
  setAiLook(olhar: EstadoDaIa): void
  /** Whether the in-app assistant does nothing now. */
  emRepouso(): boolean
}

export const metaDoAgente = ({ type, label, color, icon }: EventoDeAgente['agent']): MetaDoAgente => ({
  id: type,
  label,
  color,
  icon,
})

/** The agents that their own notices report at work. */
export function criarEquipe({ satelites, aoMudar, setAiLook, emRepouso }: OpcoesDaEquipe) {
  const emAcao = new Map<string, MembroEmAcao & { visto: number }>()

  const avisar = () => aoMudar([...emAcao.values()].map(({ visto: _, ...membro }) => membro))

  function remover(chave: string) {
    satelites()?.stop(chave)
    emAcao.delete(chave)
    avisar()
  }
  /** Once nobody works any more: whoever is left waits for the person. */
  function repousar() {
    const trabalha = [...emAcao.values()].some(({ espera }) => !espera)
    if (!trabalha && emRepouso()) setAiLook(emAcao.size ? 'waiting' : 'idle')
  }

  return {
    /** Tells who is at work, also when that is nobody. */
    avisar,
    applyAgentEvent({ agent, kind, label }: EventoDeAgente, agora = Date.now()) {
      const chave = agent.id
      if (kind === 'agent-stop') {
        remover(chave)
        repousar()
        return
      }
      const espera = kind === 'agent-waiting'
      const doing = espera ? 'esperando você' : label || 'trabalhando'
      if (!emAcao.has(chave)) satelites()?.start(chave, metaDoAgente(agent))
      emAcao.set(chave, { ...(emAcao.get(chave) ?? agent), doing, espera, missao: true, visto: agora })
      avisar()
      if (kind === 'browser' || kind === 'connector') satelites()?.ping(chave)
      setAiLook(espera ? 'waiting' : 'working')
    },
    /** The brain stands: those who were at work before it get their satellites. */
    mostrarNoCerebro() {
      for (const [chave, membro] of emAcao) satelites()?.start(chave, metaDoAgente(membro))
    },
    /** Lets go of agents that fell silent: one that waits for the person may do so for longer. */
    expirar(agora = Date.now()) {
      const calados = [...emAcao].filter(
        ([, { visto, espera }]) => agora - visto > (espera ? CALADO_ESPERANDO : CALADO),
      )
      for (const [chave] of calados) remover(chave)
      if (calados.length) repousar()
    },
  }
}
