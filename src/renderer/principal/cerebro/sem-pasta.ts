import { elemento } from '../../comum/html.ts'
import { type NomeDeIcone, svgDoIcone } from '../../comum/icones.ts'

const TITULO = 'As notas não abriram'

/** Stands where the brain would be, and is read aloud. */
export function avisoNoLugarDoCerebro(icone: NomeDeIcone, titulo: string, texto: string) {
  const partes = [svgDoIcone(icone, 26), elemento('b', '', titulo), elemento('p', '', texto)]
  const aviso = elemento('div', 'sem-globo-aviso vazio', ...partes)
  aviso.role = 'status'
  return aviso
}

/** Says why the brain has no notes while nothing of the company can be read; an empty reason takes that away again. */
export function dizerSemPasta(motivo = '') {
  const antes = document.querySelector('.sem-pasta')
  if ((antes?.querySelector('p')?.textContent ?? '') === motivo) return
  antes?.remove()
  if (!motivo) return
  const aviso = avisoNoLugarDoCerebro('folder-open', TITULO, motivo)
  aviso.classList.add('sem-pasta')
  document.getElementById('graph')?.append(aviso)
}
