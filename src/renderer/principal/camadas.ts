import { porId } from '../comum/html.ts'

// Who lies over whom in the window, and where the focus goes.
//
// Whatever comes and goes over the stage (a sheet, the chat, a menu, a whole screen) registers here once and says when it
// opens and closes. How it shows is its own matter; what all have in common is decided here:
// - What the person opens lies on top and takes the focus. Closing it gives the focus back to where it came from.
// - What opens by itself lies beneath all that is open and leaves the focus alone.
// - For want of room nothing closes: what is covered waits beneath, out of reach, until what lies over it is gone. Only what
//   was there for a moment leaves: it would keep its keys.
// - Escape takes what lies on top one step back, unless only its own button or key may close it.

/** A piece that comes and goes over the stage. */
export interface Camada {
  /** What shows of it; its order among the others is set here. */
  elemento: HTMLElement
  /** Puts the focus where the person begins: on the element itself when not given. */
  focar?(): void
  /** One step back, for Escape. Without it, only the piece's own button or key closes it. */
  voltar?(): void
  /** Steps aside because the person wants to see the stage that it covers. */
  ceder?(): void
  /** Leaves when something else that the person opens covers it. */
  aoSerCoberta?(): void
  /** A whole screen: the window's frame is out of reach too. */
  tela?: true
}

const CHAO = 40
/** A screen that floats over the stage shows up to this much of it around itself, in px. */
const BEIRA = 20

/** By their elements: those of a piece that is gone for good go too. */
const registradas = new WeakMap<Element, Camada>()
/** From the bottom to the top. */
const abertas: Camada[] = []

/** The piece that an element is part of, open or not. */
function donaDe(elemento: Element | null): Camada | undefined {
  return elemento ? (registradas.get(elemento) ?? donaDe(elemento.parentElement)) : undefined
}

/** Whether a piece lies over the whole of an element, as laid out: what still slides in counts as being there. */
function cobre({ elemento: acima }: Camada, abaixo: HTMLElement) {
  return (
    abaixo.offsetWidth > 0 &&
    acima.offsetLeft - BEIRA <= abaixo.offsetLeft &&
    acima.offsetTop - BEIRA <= abaixo.offsetTop &&
    acima.offsetLeft + acima.offsetWidth + BEIRA >= abaixo.offsetLeft + abaixo.offsetWidth &&
    acima.offsetTop + acima.offsetHeight + BEIRA >= abaixo.offsetTop + abaixo.offsetHeight
  )
}

/** The status bar is as wide as the stage. */
const cobreOPalco = (camada: Camada) => cobre(camada, porId('statusbar'))

function arrumar() {
  for (const id of ['sidebar', 'topbar']) porId(id).inert = abertas.some(({ tela }) => tela)
  for (const [i, { elemento }] of abertas.entries()) {
    elemento.style.zIndex = String(CHAO + i)
    elemento.inert = abertas.slice(i + 1).some(acima => cobre(acima, elemento))
  }
  // the search stays in reach: it comes above whatever lies over it; the figures come into the page after the first screen
  for (const peca of document.querySelectorAll<HTMLElement>('#dock, #statusbar, #painel'))
    peca.inert = abertas.some(cobreOPalco)
}

const focarElemento = (elemento: HTMLElement) => elemento.focus({ preventScroll: true })
const focarCamada = (camada: Camada) => (camada.focar ? camada.focar() : focarElemento(camada.elemento))

let observador: ResizeObserver | undefined

/** Call `abrir` once the piece shows, and `fechar` before it hides. */
export function registrarCamada(camada: Camada) {
  const { elemento } = camada
  /** Where the focus came from, the last place at the end: one in each other piece, and one in the window's frame. */
  const voltas = new Map<Camada | undefined, HTMLElement>()

  const temOFoco = () => elemento.contains(document.activeElement)
  function lembrar(de: EventTarget | null) {
    if (!(de instanceof HTMLElement) || de === document.body || elemento.contains(de)) return
    const dona = donaDe(de)
    voltas.delete(dona)
    voltas.set(dona, de)
  }
  /** Pieces, and parts of them, may be gone meanwhile: then the place before counts. */
  function devolverFoco() {
    const focado = document.activeElement as HTMLElement
    for (const [dona, de] of [...voltas].reverse()) {
      focarElemento(de)
      if (!temOFoco()) return
      if (!dona || !abertas.includes(dona)) continue
      focado.blur()
      return focarCamada(dona)
    }
    focado.blur()
    // who sees nothing but one piece is in it
    const revelada = abertas.findLast(cobreOPalco)
    if (revelada) focarCamada(revelada)
  }

  registradas.set(elemento, camada)
  elemento.addEventListener('focusin', ({ relatedTarget }) => lembrar(relatedTarget))
  observador ??= new ResizeObserver(arrumar)
  for (const medido of [elemento, porId('statusbar')]) observador.observe(medido)

  return {
    abrir({ porSi = false } = {}) {
      const lugar = abertas.indexOf(camada)
      if (porSi) {
        if (lugar < 0) abertas.unshift(camada)
        return arrumar()
      }
      if (lugar >= 0) abertas.splice(lugar, 1)
      // what leaves gives the focus back while its place can still take it
      for (const coberta of abertas.filter(({ elemento }) => cobre(camada, elemento))) coberta.aoSerCoberta?.()
      lembrar(document.activeElement)
      abertas.push(camada)
      arrumar()
      focarCamada(camada)
    },
    fechar() {
      const lugar = abertas.indexOf(camada)
      if (lugar < 0) return
      abertas.splice(lugar, 1)
      elemento.style.zIndex = ''
      elemento.inert = false
      arrumar()
      if (temOFoco()) devolverFoco()
      voltas.clear()
    },
    /** Whether it is open and in the person's reach. */
    naFrente: () => abertas.includes(camada) && !elemento.inert,
  }
}

/** Takes what lies on top one step back. */
export function voltarUmPasso() {
  abertas.findLast(({ elemento, voltar }) => voltar && !elemento.inert)?.voltar?.()
}

/** Shows the person the stage: whatever covers it steps aside. */
export function revelarPalco() {
  for (const camada of abertas.filter(cobreOPalco)) camada.ceder?.()
}
