import { efeitosReduzidos } from './efeitos.ts'
import { elemento as criar } from './html.ts'
import { mapaDoVidro } from './mapa-do-vidro.ts'

const PADRAO = {
  /** Width in px of the rim that bends what lies behind. */
  bevel: 22,
  /** How strongly it bends. */
  scale: 46,
  blur: 3,
  /** How far the three colours part. */
  chroma: 0.08,
  sat: 1.55,
  /** Of the corners: px, "circle", or null for what the element's style says. */
  radius: null as number | 'circle' | null,
  /** Style variable that gets the filter; without one the element itself becomes the glass. */
  cssVar: null as string | null,
  /** How much larger the inside shows what lies behind. */
  magnify: 0,
}

export type OpcoesDoVidro = Partial<typeof PADRAO>
export type Vidro = ReturnType<typeof vidroLiquido>

const MENOR_LADO = 6
const ESPERA_DO_TAMANHO_MS = 140
const ENTRE_LIMPEZAS_MS = 30_000
const ALCANCE_DO_REALCE = 260
/** A graphics engine of another family reads the filter and then draws nothing. */
const refrata = () => /Chrom(e|ium)\//.test(navigator.userAgent)

const vidros = new Map<HTMLElement, Vidro>()
const realcados = new Set<HTMLElement>()
let feitos = 0
let definicoes: SVGDefsElement | undefined

/** Where the filters of all glasses live. */
function defsDoVidro() {
  if (definicoes) return definicoes
  document.body.insertAdjacentHTML(
    'beforeend',
    '<svg aria-hidden="true" width="0" height="0" style="position:absolute;width:0;height:0;overflow:hidden;pointer-events:none"><defs></defs></svg>',
  )
  definicoes = document.body.lastElementChild!.firstElementChild as SVGDefsElement
  window.addEventListener('motion-change', () => {
    for (const vidro of vidros.values()) vidro.refresh()
  })
  setInterval(() => {
    for (const [elemento, vidro] of vidros) if (!elemento.isConnected) vidro.destroy()
  }, ENTRE_LIMPEZAS_MS)
  return definicoes
}

const CORES = [
  { cor: 'r', linhas: '1 0 0 0 0  0 0 0 0 0  0 0 0 0 0  0 0 0 1 0' },
  { cor: 'g', linhas: '0 0 0 0 0  0 1 0 0 0  0 0 0 0 0  0 0 0 1 0' },
  { cor: 'bb', linhas: '0 0 0 0 0  0 0 0 0 0  0 0 1 0 0  0 0 0 1 0' },
]

/** Each colour is shifted by a little more or less than the next, as at the edge of a lens. */
function criarFiltro(id: string, { blur, sat }: { blur: number; sat: number }) {
  const desvios = CORES.map(
    ({ cor }) =>
      `<feDisplacementMap in="b" in2="m" xChannelSelector="R" yChannelSelector="G" result="d${cor[0]}"></feDisplacementMap>`,
  )
  const separadas = CORES.map(
    ({ cor, linhas }) => `<feColorMatrix in="d${cor[0]}" values="${linhas}" result="${cor}"></feColorMatrix>`,
  )
  const definicoes = defsDoVidro()
  definicoes.insertAdjacentHTML(
    'beforeend',
    `<filter id="${id}" x="0" y="0" width="1" height="1" filterUnits="userSpaceOnUse" primitiveUnits="userSpaceOnUse" color-interpolation-filters="sRGB">
      <feGaussianBlur in="SourceGraphic" stdDeviation="${blur}" result="b"></feGaussianBlur>
      <feImage x="0" y="0" width="1" height="1" preserveAspectRatio="none" result="m"></feImage>
      ${desvios.join('')}${separadas.join('')}
      <feBlend in="r" in2="g" mode="screen" result="rg"></feBlend>
      <feBlend in="rg" in2="bb" mode="screen" result="rgb"></feBlend>
      <feColorMatrix in="rgb" type="saturate" values="${sat}"></feColorMatrix>
    </filter>`,
  )
  return definicoes.lastElementChild!
}

/** Makes an element a glass that bends what lies behind it; under reduced effects a still blur stands in its place. */
export function vidroLiquido(elemento: HTMLElement, opcoes: OpcoesDoVidro = {}) {
  const { bevel, scale, blur, chroma, sat, radius, cssVar, magnify } = { ...PADRAO, ...opcoes }
  if (!cssVar) vestir(elemento)
  realcar(elemento)

  const aplicar = (valor: string) =>
    cssVar ? elemento.style.setProperty(cssVar, valor) : elemento.style.setProperty('backdrop-filter', valor)
  const parado = `blur(${Math.max(6, 3 * blur)}px) saturate(${sat})`
  if (!refrata()) {
    aplicar(parado)
    return { refresh() {}, set() {}, destroy: () => void realcados.delete(elemento) }
  }

  const id = `lg-${++feitos}`
  const filtro = criarFiltro(id, { blur, sat })
  const parte = (nome: string) => filtro.querySelectorAll(nome)
  const mudarEscala = (escala: number) => {
    for (const [i, fator] of [1 + chroma, 1, 1 - chroma].entries())
      parte('feDisplacementMap')[i]!.setAttribute('scale', String(escala * fator))
  }
  mudarEscala(scale)

  let medido: { largura: number; altura: number } | null = null
  let espera: ReturnType<typeof setTimeout> | undefined

  function raioAgora(menor: number) {
    const raio = radius ?? (Number.parseFloat(getComputedStyle(elemento).borderTopLeftRadius) || 0)
    return typeof raio === 'number' && Number.isFinite(raio) ? Math.min(raio, menor / 2) : menor / 2
  }

  function atualizar() {
    if (efeitosReduzidos()) {
      medido = null
      return aplicar(parado)
    }
    // as laid out: a card may be turned or still growing
    const { offsetWidth: largura, offsetHeight: altura } = elemento
    const menor = Math.min(largura, altura)
    if (menor < MENOR_LADO || (largura === medido?.largura && altura === medido.altura)) return
    medido = { largura, altura }
    const imagem = parte('feImage')[0]!
    for (const dono of [filtro, imagem]) {
      dono.setAttribute('width', String(largura))
      dono.setAttribute('height', String(altura))
    }
    const borda = Math.min(bevel, menor / 2.2)
    imagem.setAttribute('href', mapaDoVidro({ largura, altura, raio: raioAgora(menor), borda, aumento: magnify }))
    aplicar(`url(#${id})`)
  }

  const observador = new ResizeObserver(() => {
    clearTimeout(espera)
    if (medido) espera = setTimeout(atualizar, ESPERA_DO_TAMANHO_MS)
    else atualizar()
  })
  observador.observe(elemento)

  const vidro = {
    /** Measures again. */
    refresh() {
      medido = null
      atualizar()
    },
    /** Changes the live effect; the still one stays as it was made. */
    set(novo: { blur?: number; scale?: number; sat?: number }) {
      if (novo.blur !== undefined) parte('feGaussianBlur')[0]!.setAttribute('stdDeviation', String(novo.blur))
      if (novo.scale !== undefined) mudarEscala(novo.scale)
      if (novo.sat !== undefined) [...parte('feColorMatrix')].at(-1)!.setAttribute('values', String(novo.sat))
    },
    /** The element keeps its look of the moment. */
    destroy() {
      observador.disconnect()
      clearTimeout(espera)
      filtro.remove()
      realcados.delete(elemento)
      if (vidros.get(elemento) === vidro) vidros.delete(elemento)
    },
  }
  vidros.set(elemento, vidro)
  return vidro
}

/** The tint, the light edge and the reflection lie in a layer of their own beneath the content. */
function vestir(elemento: HTMLElement) {
  elemento.classList.add('lg')
  if (!elemento.querySelector(':scope > .lg-shine')) {
    const brilho = criar('i', 'lg-shine')
    brilho.ariaHidden = 'true'
    elemento.append(brilho)
  }
}

const ponteiro = { x: 0, y: 0 }
let quadro = 0

/** The reflection of each glass near the pointer follows it. */
function realceDoVidro() {
  quadro = 0
  const { x, y } = ponteiro
  for (const elemento of realcados) if (!elemento.isConnected) realcados.delete(elemento)
  // all are measured before the first is changed, or each would make the page lay itself out again
  const medidos = [...realcados].map(elemento => [elemento, elemento.getBoundingClientRect()] as const)
  for (const [{ style }, { left, right, top, bottom, width, height }] of medidos) {
    const fora = Math.max(left - x, x - right, top - y, y - bottom)
    if (fora > ALCANCE_DO_REALCE) style.removeProperty('--lgx')
    else {
      style.setProperty('--lgx', `${(((x - left) / width) * 100).toFixed(1)}%`)
      style.setProperty('--lgy', `${(((y - top) / height) * 100).toFixed(1)}%`)
    }
  }
}

let seguindo = false

function realcar(elemento: HTMLElement) {
  realcados.add(elemento)
  if (seguindo) return
  seguindo = true
  window.addEventListener(
    'pointermove',
    ({ pointerType, clientX, clientY }) => {
      if (pointerType === 'touch' || efeitosReduzidos()) return
      Object.assign(ponteiro, { x: clientX, y: clientY })
      if (!quadro) quadro = requestAnimationFrame(realceDoVidro)
    },
    { passive: true },
  )
}
