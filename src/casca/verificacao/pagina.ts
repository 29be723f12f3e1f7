import { writeFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import type { Janela } from '../../plataforma/contrato.ts'
import { ehDoApp } from '../janelas/janelas.ts'
import { FRASES, LIMITES } from './tabela.ts'

export type Pagina = ReturnType<typeof criarPagina>

// biome-ignore lint/performance/useDomNodeTextContent: what is hidden doesn't count
const lerTexto = (seletor: string) => document.querySelector<HTMLElement>(seletor)?.innerText ?? ''

/** A window under the run's eyes: its errors are told, and nothing waits for a page that has died or hangs. */
export function criarPagina(janela: Janela, aoErrar: (linha: string) => void) {
  const { webContents } = janela
  let viva = true
  let desistir = (_frase: string) => {}
  const queda = new Promise<never>((_, falhar) => {
    desistir = frase => {
      viva = false
      aoErrar(frase)
      falhar(new Error(frase))
    }
  })
  queda.catch(() => {}) // told above, also when nobody waits
  webContents.on('render-process-gone', (_evento, { reason }) => desistir(FRASES.renderCaiu(reason)))
  webContents.on('console-message', ({ level, message, sourceId }) => {
    // without a network the web's fonts don't come: the app has its own
    if (level === 'error' && (!sourceId || ehDoApp(sourceId))) aoErrar(message)
  })

  /** The page gets so long to answer; after that it is given up. */
  function noPrazo<T>(resposta: Promise<T>, frase: string) {
    const relogio = setTimeout(() => desistir(frase), LIMITES.resposta)
    return Promise.race([resposta, queda]).finally(() => clearTimeout(relogio))
  }

  /** Runs a function that stands alone inside the page, and gives its value. */
  async function executar<A extends unknown[], R>(funcao: (...dados: A) => R, ...dados: A): Promise<Awaited<R>> {
    if (!viva) return queda
    return noPrazo(webContents.executeJavaScript(`(${funcao})(...${JSON.stringify(dados)})`), FRASES.paginaParou)
  }

  /** That a page was given up is told already, and must not keep the report from being written. */
  const seViva = <T>(trabalho: Promise<T>) =>
    trabalho.catch(erro => {
      if (viva) throw erro
    })

  return {
    executar,
    seViva,

    /** Asks until the page says yes, as often as allowed; answers how often it said no. A dead page is not asked again. */
    async perguntarAte(condicao: () => boolean, { vezes, pausa }: { vezes: number; pausa: number }) {
      let naos = 0
      for (; viva && naos < vezes && !(await executar(condicao).catch(() => false)); naos++) await esperar(pausa)
      return naos
    },

    /** What a person reads there; nothing while the page can't tell. */
    texto: (seletor = 'body') => executar(lerTexto, seletor).catch(() => ''),

    /** A page that hangs never gets there: the next question to it finds out. */
    async carregada() {
      if (!webContents.isLoading()) return
      const carga = new Promise<void>(pronta => {
        webContents.once('did-finish-load', pronta)
        setTimeout(pronta, LIMITES.resposta)
      })
      await Promise.race([carga, queda])
    },

    async capturar(arquivo: string) {
      const imagem = await seViva(noPrazo(webContents.capturePage(), FRASES.capturaParou))
      if (imagem) await writeFile(resolve(arquivo), imagem.toPNG())
    },
  }
}
