import { redesenhar } from './redesenhar.ts'
import { escaparHtml } from './texto.ts'

/** Markup that may go into a page as it is. */
export class Marcacao {
  constructor(readonly texto: string) {}
}

/** What stands before a value that says how a control is: there false is an answer, not nothing. */
const ATRIBUTO_ARIA = /\saria-[a-z]+="$/

/** Whether a value that follows stands in the middle of a style. */
function noEstilo(texto: string) {
  const aspa = texto.lastIndexOf('"')
  return aspa < texto.length - 1 && texto.endsWith('style=', aspa)
}

/**
 * Markup from a template. Values are escaped, all but other markup; an element gives a drawing of itself, a list its items,
 * false and null nothing.
 */
export function html(partes: TemplateStringsArray, ...valores: unknown[]) {
  const textoDe = (valor: unknown): string => {
    if (Array.isArray(valor)) return valor.map(textoDe).join('')
    if (valor instanceof Marcacao) return valor.texto
    // what came as data may have any property; without a page there are no elements
    if (globalThis.Element && valor instanceof Element) return valor.outerHTML
    return valor === false ? '' : escaparHtml(valor)
  }
  function escrever(valor: unknown, antes: string, texto: string) {
    if (valor === false && ATRIBUTO_ARIA.test(antes)) return 'false'
    const escrito = textoDe(valor)
    // a colour that came as data sets nothing else, such as a place over the whole window
    return noEstilo(texto) ? escrito.replace(/;.*/s, '') : escrito
  }
  return new Marcacao(
    partes.reduce((texto, parte, i) => texto + escrever(valores[i - 1], partes[i - 1]!, texto) + parte),
  )
}

/** The element that a template describes. */
export function montar<E extends Element = HTMLElement>(marcacao: Marcacao) {
  const molde = document.createElement('template')
  molde.innerHTML = marcacao.texto
  return molde.content.firstElementChild as E
}

/** What a list showed before and still shows keeps its elements: see `redesenhar`. */
export const preencher = (elemento: Element, conteudo: Marcacao | Marcacao[]) =>
  redesenhar(elemento, html`${conteudo}`.texto)

/** An element that the page has for certain. */
export const porId = <E extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as E

/** A new element with its class and what stands in it; text stays text. */
export function elemento<M extends keyof HTMLElementTagNameMap>(marca: M, classe = '', ...dentro: (Node | string)[]) {
  const novo = document.createElement(marca)
  if (classe) novo.className = classe
  novo.append(...dentro)
  return novo
}
