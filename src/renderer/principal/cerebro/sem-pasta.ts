import { elemento } from '../../comum/html.ts'
import { svgDoIcone } from '../../comum/icones.ts'

const TITULO = 'As notas não abriram'

/** Says why the brain has no notes while nothing of the company can be read; an empty reason takes that away again. */
export function dizerSemPasta(motivo = '') {
  const antes = document.querySelector('.sem-pasta')
  if ((antes?.querySelector('p')?.textContent ?? '') === motivo) return
  antes?.remove()
  if (!motivo) return
  const aviso = elemento(
    'div',
    'sem-globo-aviso sem-pasta vazio',
    svgDoIcone('folder-open', 26),
    elemento('b', '', TITULO),
    elemento('p', '', motivo),
  )
  aviso.role = 'status'
  document.getElementById('graph')?.append(aviso)
}
