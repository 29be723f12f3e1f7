import { ErroComFrase } from '../../negocio/erro.ts'

/** A Google command that the app does not run, or whose run failed. */
export class ErroComando extends ErroComFrase {
  override name = 'ErroComando'
}

/** Services by the word that names them in a command, with the label that people see. */
export const SERVICOS = new Map([
  ['gmail', 'Gmail'],
  ['calendar', 'Agenda'],
  ['drive', 'Drive'],
  ['docs', 'Documentos'],
  ['sheets', 'Planilhas'],
  ['slides', 'Apresentações'],
  ['tasks', 'Tarefas'],
  ['people', 'Contatos'],
  ['chat', 'Chat'],
  ['forms', 'Formulários'],
  ['keep', 'Keep'],
  ['meet', 'Meet'],
  ['classroom', 'Sala de Aula'],
  ['script', 'Apps Script'],
  ['admin-reports', 'Relatórios do administrador'],
  ['events', 'Eventos do Workspace'],
  ['modelarmor', 'Model Armor'],
  ['workflow', 'Fluxos prontos'],
])

/** Other words for the same services. */
export const CANONICO = new Map([
  ['wf', 'workflow'],
  ['reports', 'admin-reports'],
])

export const rotuloDo = (servico: string) => SERVICOS.get(servico) ?? servico

export const PALAVRAS_DE_AJUDA = ['--help', '-h', 'help', '--version', '-V', 'version']

// shortcuts: "service +name"

export const AUX_LEITURA = [
  'gmail +triage',
  'gmail +read',
  'sheets +read',
  'calendar +agenda',
  'workflow +standup-report',
  'workflow +meeting-prep',
  'workflow +weekly-digest',
]

/** They listen until they are stopped; with "--once" they read once. */
export const AUX_CONTINUO = ['gmail +watch', 'events +subscribe']

/** With "--dry-run" these act all the same. */
export const AUX_SEM_SIMULACAO = [
  'workflow +email-to-task',
  'workflow +file-announce',
  'gmail +watch',
  'modelarmor +sanitize-prompt',
  'modelarmor +sanitize-response',
  'modelarmor +create-template',
]

export const TITULOS_AUX = new Map([
  ['gmail +send', 'Enviar e-mail'],
  ['gmail +reply', 'Responder e-mail'],
  ['gmail +reply-all', 'Responder a todos'],
  ['gmail +forward', 'Encaminhar e-mail'],
  ['chat +send', 'Enviar mensagem no Chat'],
  ['workflow +file-announce', 'Anunciar arquivo no Chat'],
  ['script +push', 'Substituir os arquivos de um projeto Apps Script'],
  ['sheets +append', 'Acrescentar linha na planilha'],
  ['docs +write', 'Escrever no documento'],
  ['drive +upload', 'Enviar arquivo para o Drive'],
  ['calendar +insert', 'Criar evento na Agenda'],
  ['workflow +email-to-task', 'Transformar e-mail em tarefa'],
  ['events +renew', 'Renovar assinatura de eventos'],
  ['modelarmor +create-template', 'Criar modelo do Model Armor'],
  ['gmail +watch', 'Vigiar novos e-mails'],
  ['events +subscribe', 'Assinar eventos do Workspace'],
])

// flags

const flags = (nomes: string) => nomes.split(' ').map(nome => `--${nome}`)

/** Every long flag that the pinned version of the tool has. */
export const FLAGS_DO_EXECUTAVEL = flags(
  'all attach attendee bcc body calendar cc cleanup days description dir document draft dry-run empty end event-types file-id flag format from full headers help html id json json-values label-ids labels location login max max-messages meet message message-id msg-format name no-ack no-original-attachments once output output-dir page-all page-delay page-limit params parent poll-interval preset project query range readonly remove resolve-refs sanitize scopes script services space spreadsheet start subject subscription summary target tasklist template template-id text timezone to today tomorrow topic unmasked upload upload-content-type values version week within ws',
)

/** Flags that change a command's class, what leaves the computer or who receives it. */
export const FLAGS_QUE_DECIDEM = flags(
  'upload attach dir output output-dir dry-run help draft sanitize params json to cc bcc attendee parent calendar meet once',
)

/** A flag's name and the value attached to it with "=". */
export function partesDaFlag(token: string): [nome: string, valor?: string] {
  const igual = token.indexOf('=')
  return igual < 0 ? [token] : [token.slice(0, igual), token.slice(igual + 1)]
}

export const nomeDaFlag = (token: string) => partesDaFlag(token)[0]

/** Whether a part of the command after its path holds a flag, with or without an attached value. */
export const temFlag = (resto: string[], nome: string) => resto.some(token => nomeDaFlag(token) === nome)

// methods

/** "batchGet" gives "batch" and "get". */
export const palavras = (nome: string) =>
  nome
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .split(/[\s_-]+/)
    .filter(Boolean)

const PREFIXO_LEITURA = [
  'get',
  'list',
  'search',
  'find',
  'query',
  'lookup',
  'export',
  'download',
  'batchget',
  'instances',
]

const PALAVRA_ESCRITA =
  'create delete update insert patch remove send modify trash import move copy clear stop watch run set add reset revoke accept decline submit archive empty'.split(
    ' ',
  )

const temVerboDeEscrita = (nomes: string[]) => nomes.some(nome => PALAVRA_ESCRITA.includes(nome))

/** Whether a method of this name only reads. What is not known to read counts as a change. */
export function eLeitura(metodo: string) {
  const [primeira, ...outras] = palavras(metodo)
  if (primeira === 'batch' && outras[0] === 'get') return !temVerboDeEscrita(outras.slice(1))
  return PREFIXO_LEITURA.includes(primeira ?? '') && !temVerboDeEscrita(outras)
}

const RECURSOS_COM_VERBO = ['sendAs', 'addOnAttachments']

/** Whether a path names a change before its last word, as in "files delete list". */
export const escondeEscrita = (caminho: string[]) =>
  caminho.slice(0, -1).some(nome => !RECURSOS_COM_VERBO.includes(nome) && temVerboDeEscrita(palavras(nome)))
