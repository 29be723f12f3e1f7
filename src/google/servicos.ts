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

/** Documents, sheets, presentations and forms open with the Drive's permission, too. */
const LE_ARQUIVOS = /\/auth\/drive(?:\.readonly)?$/
/** Which of Google's permissions opens a service: one of them will do. Keep gets none, and says so when it is called. */
const PERMISSOES: Partial<Record<string, RegExp[]>> = {
  gmail: [/\/auth\/gmail\./, /^https:\/\/mail\.google\.com\//],
  calendar: [/\/auth\/calendar/],
  drive: [LE_ARQUIVOS],
  docs: [/\/auth\/documents/, LE_ARQUIVOS],
  sheets: [/\/auth\/spreadsheets/, LE_ARQUIVOS],
  slides: [/\/auth\/presentations/, LE_ARQUIVOS],
  tasks: [/\/auth\/tasks/],
  people: [/\/auth\/(?:contacts|directory|user)\b/],
  forms: [/\/auth\/forms\./, LE_ARQUIVOS],
  meet: [/\/auth\/meetings\./],
  chat: [/\/auth\/chat\./],
  classroom: [/\/auth\/classroom\./],
  script: [/\/auth\/script\./],
  'admin-reports': [/\/auth\/admin\.reports\./],
}
const SO_QUEM_E = /^(?:openid|email|profile)$|\/auth\/userinfo\./

/** Of the services asked for, those that the person's ticks on Google's page have opened. */
export function abertosPor(permissoes: string[], servicos: string[]) {
  if (permissoes.every(permissao => SO_QUEM_E.test(permissao))) return []
  const abertos = servicos.filter(
    id => PERMISSOES[id]?.some(sinal => permissoes.some(texto => sinal.test(texto))) ?? true,
  )
  // permissions in words that nobody knows here say nothing
  return abertos.length ? abertos : servicos
}

export const ehDaTela = (id: unknown): id is string => SERVICOS_TELA.some(servico => servico.id === id)
