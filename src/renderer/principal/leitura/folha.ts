import { porId } from '../../comum/html.ts'

const FOLHAS = ['drawer', 'inventory'] as const

/** The drawer and the inventory share one place: at most one of them shows. */
export function mostrarFolha(qual: (typeof FOLHAS)[number] | null) {
  // what had the focus is about to go, or led here: the next Tab must not start from the top of the window
  const segueOFoco = document.activeElement?.closest('.folha, #search, .wikilink')
  // in a narrow window the assistant would lie over it
  if (qual && innerWidth <= 900 && document.body.classList.contains('claude-open')) window.__claude?.toggle?.(false)
  for (const id of FOLHAS) porId(id).hidden = id !== qual
  document.body.classList.toggle('folha-aberta', qual !== null)
  if (qual && segueOFoco) porId(qual).focus({ preventScroll: true })
}

/** Where there is no room for both, an open sheet hides the brain. */
export const cobreOPalco = () => porId('drawer').offsetLeft <= porId('statusbar').offsetLeft
