import { contar, numeroBr } from '../../comum/texto.ts'
import { estado } from './estado.ts'

/** A text that stands already is left alone: what is read out when it changes must not be read at every refresh. */
export function escrever(id: string, texto: string) {
  const elemento = document.getElementById(id)
  if (elemento && elemento.textContent !== texto) elemento.textContent = texto
}

/** The numbers that follow every change of the notes. */
export function escreverTotais() {
  const { nodes, links } = estado.grafo
  escrever('brand-meta', `${numeroBr(nodes.length)} notas · ${numeroBr(links.length)} conexões`)
  escrever('total-notes', numeroBr(nodes.length))
  escrever('total-links', numeroBr(links.length))
}

/** How many notes the person sees now. */
export const escreverEmVista = (quantas: number) => escrever('visible-status', `${numeroBr(quantas)} em vista`)

/** Names and numbers that the window takes once, when it first reads its notes. */
export function escreverApresentacao() {
  const { brain, nodes, links, sources, warnings = [] } = estado.grafo
  document.title = brain.name
  for (const titulo of document.querySelectorAll('.splash-title, .sb-brand b')) titulo.textContent = brain.name
  escrever(
    'visible-status',
    warnings.length ? `${contar(warnings.length, 'aviso', 'avisos')} no inventário` : 'todas em vista',
  )
  const [notas, conexoes, fontes] = [nodes, links, sources].map(({ length }) => numeroBr(length))
  escrever('splash-stats', `${notas} notas · ${conexoes} conexões · ${fontes} fontes`)
  escrever('total-sources', fontes!)
  escreverTotais()
}
