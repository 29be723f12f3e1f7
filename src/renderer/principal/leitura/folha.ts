import { porId } from '../../comum/html.ts'

const FOLHAS = ['drawer', 'inventory'] as const

/** The drawer and the inventory share one place: at most one of them shows. */
export function mostrarFolha(qual: (typeof FOLHAS)[number] | null) {
  // what had the focus is about to go: without this the next Tab would start from the top of the window
  const segueOFoco = document.activeElement?.closest('.folha, #search')
  for (const id of FOLHAS) porId(id).hidden = id !== qual
  document.body.classList.toggle('folha-aberta', qual !== null)
  if (qual && segueOFoco) porId(qual).focus({ preventScroll: true })
}
