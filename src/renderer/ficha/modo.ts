export type Modo = 'carregando' | 'parada' | 'oferta' | 'passos' | 'final'

export const modoAtual = () => document.body.dataset.modo as Modo

/** Shows what belongs to a mode: each part of the page names its own. */
export function mostrarModo(modo: Modo) {
  document.body.dataset.modo = modo
  for (const parte of document.querySelectorAll<HTMLElement>('[data-em]'))
    parte.hidden = !parte.dataset.em!.split(' ').includes(modo)
}
