import { writeFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import { setTimeout as esperar } from 'node:timers/promises'
import type { Janela } from '../../plataforma/contrato.ts'
import { ehDoApp } from '../janelas/janelas.ts'
import { FRASES } from './tabela.ts'

export type Pagina = ReturnType<typeof criarPagina>

// biome-ignore lint/performance/useDomNodeTextContent: what is hidden doesn't count
const lerTexto = (seletor: string) => document.querySelector<HTMLElement>(seletor)?.innerText ?? ''

/** A window under the run's eyes: its errors are told, and nothing waits for a page that has died. */
export function criarPagina(janela: Janela, aoErrar: (linha: string) => void) {
  const { webContents } = janela
  let viva = true
  const queda = new Promise<never>((_, falhar) => {
    webContents.on('render-process-gone', (_evento, { reason }) => {
      viva = false
      const frase = FRASES.renderCaiu(reason)
      aoErrar(frase)
      falhar(new Error(frase))
    })
  })
  queda.catch(() => {}) // told above, also when nobody waits
  const enquantoViva = <T>(resposta: Promise<T>) => Promise.race([resposta, queda])
  webContents.on('console-message', ({ level, message, sourceId }) => {
    // without a network the web's fonts don't come: the app has its own
    if (level === 'error' && (!sourceId || ehDoApp(sourceId))) aoErrar(message)
  })

  /** Runs a function that stands alone inside the page, and gives its value. */
  const executar = <A extends unknown[], R>(funcao: (...dados: A) => R, ...dados: A): Promise<Awaited<R>> =>
    enquantoViva(webContents.executeJavaScript(`(${funcao})(...${JSON.stringify(dados)})`))

  return {
    executar,

    /** Asks until the page says yes, as often as allowed; answers how often it said no. A dead page is not asked again. */
    async perguntarAte(condicao: () => boolean, { vezes, pausa }: { vezes: number; pausa: number }) {
      let naos = 0
      for (; viva && naos < vezes && !(await executar(condicao).catch(() => false)); naos++) await esperar(pausa)
      return naos
    },

    /** What a person reads there; nothing while the page can't tell. */
    texto: (seletor = 'body') => executar(lerTexto, seletor).catch(() => ''),

    async carregada() {
      if (webContents.isLoading())
        await enquantoViva(new Promise<void>(pronta => webContents.once('did-finish-load', pronta)))
    },

    async capturar(arquivo: string) {
      const imagem = await enquantoViva(webContents.capturePage())
      await writeFile(resolve(arquivo), imagem.toPNG())
    },
  }
}
