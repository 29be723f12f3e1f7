import { algumMembro, chaveDoMembro, ligado, palavraFixa } from './json.ts'

// Commands that name an e-mail, a draft or an event, but not what goes out by them or who receives it.

const RASCUNHO_SEM_CONTEUDO =
  'O app não consegue mostrar aqui o conteúdo nem os destinatários deste rascunho: só o Gmail sabe. Abra o rascunho no Gmail e confira para quem ele vai antes de permitir.'
const RESPOSTA_SEM_NOMES =
  'O app não consegue mostrar aqui todos que recebem esta resposta: ela vai para quem o e-mail original indica. Abra esse e-mail no Gmail e confira quem é antes de permitir.'
const ENCAMINHADO_SEM_CONTEUDO =
  'O app não consegue mostrar aqui o e-mail que vai ser encaminhado, nem os anexos dele. Abra esse e-mail no Gmail e confira o que ele traz antes de permitir.'
const CONVIDADOS_SEM_NOMES =
  'Se este evento já tem convidados, o Google avisa cada um deles, e o app não consegue mostrar aqui quem são. Confira o evento na Agenda antes de permitir.'

const EVENTO_QUE_JA_EXISTE = /^calendar events (?:delete|move|patch|update)$/

/** `sendNotifications` is the older name, for all of them. */
const avisaConvidados = (json: object) =>
  algumMembro(
    json,
    ({ nome, valor }) => {
      const chave = chaveDoMembro(nome)
      if (chave === 'sendnotifications') return ligado(valor)
      return chave === 'sendupdates' && ['all', 'externalonly'].includes(palavraFixa(valor))
    },
    false,
  )

/** What the question says in place of what it can't show. `acao`: the service and the words after it. */
export function avisosSemNomes(acao: string, jsons: object[]) {
  if (acao === 'gmail users drafts send') return [RASCUNHO_SEM_CONTEUDO]
  if (/^gmail \+reply(?:-all)?$/.test(acao)) return [RESPOSTA_SEM_NOMES]
  if (acao === 'gmail +forward') return [ENCAMINHADO_SEM_CONTEUDO]
  return EVENTO_QUE_JA_EXISTE.test(acao) && jsons.some(avisaConvidados) ? [CONVIDADOS_SEM_NOMES] : []
}
