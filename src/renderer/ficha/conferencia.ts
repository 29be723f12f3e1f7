import { elemento, porId } from '../comum/html.ts'
import { NOMES_DOS_PASSOS } from './regras.ts'
import type { LinhaDoResumo } from './resumo.ts'

/** What the person checks before saving, one line for each step. */
export function criarConferencia(aoCorrigir: (passo: number) => void) {
  // the lines stay and only their texts change: a click that also ends the typing in a field must find its button
  const textos = NOMES_DOS_PASSOS.map((nome, passo) => {
    const texto = elemento('p')
    const corrigir = elemento('button', 'elo', 'Corrigir')
    corrigir.type = 'button'
    corrigir.ariaLabel = `Corrigir: ${nome}`
    corrigir.addEventListener('click', () => aoCorrigir(passo))
    const numero = elemento('span', 'numero', String(passo + 1))
    const linha = elemento('li', 'item', numero, elemento('div', '', elemento('b', '', nome), texto), corrigir)
    porId('resumo').lastElementChild!.append(linha)
    return texto
  })
  return (linhas: LinhaDoResumo[]) => {
    for (const { passo, texto, falta } of linhas) {
      textos[passo]!.textContent = texto
      textos[passo]!.className = falta ? 'erro' : ''
    }
  }
}
