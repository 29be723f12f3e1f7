/** What a card shows besides its name and its figure. */
const PARTES =
  '.cartao-topo small, .tag, .variacao, .pn-spark, .pn-aviso, .pn-linhas > div, .numeros > div, .corrida, .papel, .pessoa > .abrir, .miudo'

/** A drawing by its name; a label and its value as one line. */
const dito = ({ ariaLabel, childNodes }: Element) =>
  ariaLabel ?? [...childNodes].map(({ textContent }) => textContent!.trim().replace(/\s+/g, ' ')).join(' ')

/** A button tells assistive technology only its name: what else a card shows becomes its description. */
export function descrever(cartao: HTMLElement, origem = '') {
  const ditos = [...cartao.querySelectorAll(PARTES)].map(parte => dito(parte).trim().replace(/\.$/, ''))
  cartao.setAttribute('aria-description', [...ditos, origem].filter(Boolean).join('. '))
}
