import type { MensagemDeConsole } from '../contrato.ts'
import type { Dados, Sessao } from './canal.ts'
import { paraFora } from './enderecos.ts'

const NIVEIS: Record<string, MensagemDeConsole['level']> = {
  verbose: 'debug',
  debug: 'debug',
  warning: 'warning',
  error: 'error',
  assert: 'error',
}

/** Tells what the page's console shows: its own messages, uncaught errors, and what the browser says of its requests. */
export function ouvirConsole(sessao: Sessao, aoOuvir: (mensagem: MensagemDeConsole) => void) {
  const dizer = (tipo: string, message: string, { url = '' }: Dados = {}) =>
    aoOuvir({ level: NIVEIS[tipo] ?? 'info', message, sourceId: paraFora(url) })

  sessao.em('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    const texto = args.map((valor: Dados) => valor.description ?? String(valor.value)).join(' ')
    dizer(type, texto, stackTrace?.callFrames[0])
  })
  sessao.em('Runtime.exceptionThrown', ({ exceptionDetails: falha }) => {
    const { url, text, exception, stackTrace } = falha
    const texto = [text, exception?.description ?? exception?.value].join(' ')
    dizer('error', texto, url ? { url } : stackTrace?.callFrames[0])
  })
  sessao.em('Log.entryAdded', ({ entry }) => dizer(entry.level, entry.text, entry))
}
