import { rotuloDo } from './comando/vocabulario.ts'

/** Each asks Google for one permission. */
export const BASICOS = ['gmail', 'calendar', 'drive', 'docs', 'sheets', 'slides', 'tasks']
/** Each asks for several. */
const OUTROS = ['people', 'forms', 'meet', 'chat', 'keep', 'classroom', 'script', 'admin-reports', 'events']

/** What the person can tick at sign-in, in the order of the window. */
export const SERVICOS_TELA = [...BASICOS, ...OUTROS].map(id => ({
  id,
  nome: rotuloDo(id),
  ...(BASICOS.includes(id) && { basico: true as const }),
}))

/** Documents, sheets and presentations open with the Drive's permission, too. */
const LE_ARQUIVOS = /\/auth\/drive(?:\.readonly)?$/
/** Which of Google's permissions opens a service. The others ask for several, which a box each may give or not. */
const PERMISSOES: Partial<Record<string, RegExp[]>> = {
  gmail: [/\/auth\/gmail\./, /^https:\/\/mail\.google\.com\//],
  calendar: [/\/auth\/calendar/],
  drive: [LE_ARQUIVOS],
  docs: [/\/auth\/documents/, LE_ARQUIVOS],
  sheets: [/\/auth\/spreadsheets/, LE_ARQUIVOS],
  slides: [/\/auth\/presentations/, LE_ARQUIVOS],
  tasks: [/\/auth\/tasks/],
}
const SO_QUEM_E = /^(?:openid|email|profile)$|\/auth\/userinfo\./

/** Of the services asked for, those that the person's ticks on Google's page have opened. */
export const abertosPor = (permissoes: string[], servicos: string[]) =>
  permissoes.every(permissao => SO_QUEM_E.test(permissao))
    ? []
    : servicos.filter(id => PERMISSOES[id]?.some(sinal => permissoes.some(texto => sinal.test(texto))) ?? true)

export const ehDaTela = (id: unknown): id is string => SERVICOS_TELA.some(servico => servico.id === id)
