type EventoDeVersao = 'update-available' | 'update-not-available' | 'update-downloaded'

/** A new version that is on its way. */
interface Procura {
  downloadPromise?: Promise<unknown> | null
}

/** What the app asks of an update service: it downloads in the background and installs when the app is closed. */
export interface Atualizador {
  /** It takes every orderly end of the process for the moment to install, unless this is false. */
  autoInstallOnAppQuit: boolean
  on(evento: EventoDeVersao, ouvir: (info: { version?: string }) => void): unknown
  on(evento: 'error', ouvir: (erro: unknown) => void): unknown
  /** The notice comes once the new version is ready; the service fills in what stands in braces. */
  checkForUpdatesAndNotify(aviso: { title: string; body: string }): Promise<Procura | null>
}

const AVISO = {
  title: 'Atualização pronta',
  body: 'A versão {version} do {appName} já foi baixada e entra quando o app for fechado.',
}

const motivo = (erro: unknown) => String((erro as Error | null)?.message ?? erro).slice(0, 300)

/** Looks for a new version; never fails. */
export async function ligarAtualizacao(atualizador: Atualizador, log: (linha: string) => void) {
  const dizer = (evento: EventoDeVersao, frase: (versao: string) => string) =>
    atualizador.on(evento, info => log(`atualização: ${frase(info?.version ?? '?')}`))
  dizer('update-available', v => `versão ${v} encontrada, baixando`)
  dizer('update-not-available', v => `nenhuma versão nova (no ar: ${v})`)
  dizer('update-downloaded', v => `versão ${v} baixada; entra quando o app for fechado`)
  atualizador.on('error', erro => log(`atualização: falhou (${motivo(erro)})`))
  // the event above has told of a failure
  const procura = await atualizador.checkForUpdatesAndNotify(AVISO).catch(() => null)
  await procura?.downloadPromise?.catch(() => {})
}
