import { porId } from '../comum/html.ts'
import { dizer } from '../comum/janela.ts'

/** The fields that have an error line of their own, and the words by which a refusal of the app names them. */
const PALAVRAS = { nome: 'nome da empresa', teto: 'teto', horario: 'horário' }
type Campo = keyof typeof PALAVRAS
const CAMPOS = Object.keys(PALAVRAS) as Campo[]

/** The field that a refusal of the app speaks of, if it has an error line. */
export const campoDoErro = (mensagem: string) =>
  CAMPOS.find(campo => mensagem.toLowerCase().includes(PALAVRAS[campo])) ?? ''

const controleDe = (campo: Campo) => document.querySelector<HTMLElement>(`[aria-describedby="erro-${campo}"]`)!

/** The first answer of the work front that the error is about: a sentence names it by its title. */
const respostaDaFrente = (campo: string, mensagem: string) =>
  [...document.querySelectorAll<HTMLElement>('.frente')]
    .find(frente => frente.dataset.frente === campo || mensagem.includes(`"${frente.querySelector('b')!.textContent}"`))
    ?.querySelector('button')

function marcar(campo: Campo, mensagem: string) {
  const controle = controleDe(campo)
  controle.ariaInvalid = mensagem ? 'true' : null
  porId(`erro-${campo}`).textContent = mensagem
  return controle
}

/** Shows what the person has to mend at the foot of the window and, where it has one, beside its field. */
export function mostrarErro({ campo, mensagem }: { campo: string; mensagem: string }) {
  dizer(porId('resposta'), mensagem)
  const marcado = CAMPOS.find(outro => outro === campo)
  const alvo = marcado ? marcar(marcado, mensagem) : respostaDaFrente(campo, mensagem)
  // the message has made the foot higher: only now is it known what it covers
  alvo?.scrollIntoView({ block: 'center' })
  alvo?.focus({ preventScroll: true })
}

/** The person is at it again: the foot falls silent, and so does the field that was changed, or all of them. */
export function esquecerErros(mudou?: HTMLElement) {
  dizer(porId('resposta'))
  for (const campo of CAMPOS) if (!mudou || mudou.dataset.erro === campo) marcar(campo, '')
}
