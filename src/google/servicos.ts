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

export const ehDaTela = (id: unknown): id is string => SERVICOS_TELA.some(servico => servico.id === id)
