import { motivoDe } from '../negocio/sistema.ts'
import type { Contexto } from './contexto.ts'
import { INTERVALO_ESTUDIO_MS, type LigacaoComEstudio } from './estudio.ts'

const MINUTO_MS = 60_000
/** A look that comes later than this was kept waiting by a computer that slept. */
const DORMIU_MS = 2 * MINUTO_MS

interface Opcoes {
  conferir(): Promise<unknown>
  estudio: LigacaoComEstudio
}

/** What the hub does by itself. */
export function criarRelogios({ disponivel, log, agora }: Contexto, { conferir, estudio }: Opcoes) {
  let relogios: NodeJS.Timeout[] = []
  const tentar = () => conferir().catch(erro => log(`avisos: a conferência falhou (${motivoDe(erro)})`))

  /** The person's Claude wakes with the computer, too, and makes up for what it missed before it counts as late. */
  function foraDoSono(espera: number) {
    const daqui = () => agora().getTime() + espera
    let esperada = daqui()
    return () => {
      const atraso = agora().getTime() - esperada
      esperada = daqui()
      if (atraso < DORMIU_MS) void tentar()
    }
  }

  return {
    /** Starts it once. None of it keeps the app running. */
    iniciar({ primeiraEm = 2 * MINUTO_MS, aCada = 10 * MINUTO_MS } = {}) {
      if (relogios.length) return
      relogios = [setTimeout(foraDoSono(primeiraEm), primeiraEm), setInterval(foraDoSono(aCada), aCada)]
      if (disponivel) {
        void estudio.sincronizarTodas()
        relogios.push(setInterval(estudio.sincronizarTodas, INTERVALO_ESTUDIO_MS))
      }
      for (const relogio of relogios) relogio.unref()
    },
    parar() {
      for (const relogio of relogios) clearTimeout(relogio)
      relogios = []
    },
  }
}
