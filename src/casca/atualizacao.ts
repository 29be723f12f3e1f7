import type { Casca } from './casca.ts'
import type { Bandeja } from './janelas/bandeja.ts'
import { notificar } from './janelas/notificacoes.ts'

type EventoDeVersao = 'update-available' | 'update-not-available' | 'update-downloaded'

/** A new version that is on its way. */
interface Procura {
  downloadPromise?: Promise<unknown> | null
}

/** What the app asks of an update service: it downloads in the background and installs when the process ends. */
export interface Atualizador {
  /** It takes every orderly end of the process for the moment to install, unless this is false. */
  autoInstallOnAppQuit: boolean
  on(evento: EventoDeVersao, ouvir: (info: { version?: string }) => void): unknown
  on(evento: 'error', ouvir: (erro: unknown) => void): unknown
  checkForUpdates(): Promise<Procura | null>
  quitAndInstall(semPerguntas: boolean, abrirDepois: boolean): void
}

/** For so long nothing may have happened: an answer of minutes that is paid for would be lost with the process. */
const CALMA_MS = 10 * 60_000

const frasePronta = (versao: string, nome: string, naBandeja: boolean) =>
  `A versão ${versao} do ${nome} já foi baixada e entra quando você encerrar o app${naBandeja ? ': botão direito no ícone ao lado do relógio e "Encerrar".' : '.'}`

const motivo = (erro: unknown) => String((erro as Error | null)?.message ?? erro).slice(0, 300)

/** Looks for a new version; never fails. */
export async function ligarAtualizacao(atualizador: Atualizador, casca: Casca, bandeja: Pick<Bandeja, 'ligada'>) {
  const { produto, partida, janelas, log } = casca
  const dizer = (evento: EventoDeVersao, frase: (versao: string) => string) =>
    atualizador.on(evento, info => log(`atualização: ${frase(info?.version ?? '?')}`))
  dizer('update-available', v => `versão ${v} encontrada, baixando`)
  dizer('update-not-available', v => `nenhuma versão nova (no ar: ${v})`)
  dizer('update-downloaded', v => `versão ${v} baixada; entra quando o app for fechado`)
  atualizador.on('error', erro => log(`atualização: falhou (${motivo(erro)})`))
  atualizador.on('update-downloaded', function receber(info) {
    if (!partida.oculto || janelas.abertas().length)
      return notificar(casca, frasePronta(info?.version ?? '?', produto.nome, bandeja.ligada()))
    // closing the windows leaves the app beside the clock, so it may not end for weeks; now only the person's Claude may
    // be using it
    const falta = janelas.ultimoAcontecimento() + CALMA_MS - Date.now()
    if (falta > 0) setTimeout(receber, falta, info).unref()
    else atualizador.quitAndInstall(true, true)
  })
  // the event above has told of a failure
  const procura = await atualizador.checkForUpdates().catch(() => null)
  await procura?.downloadPromise?.catch(() => {})
}
