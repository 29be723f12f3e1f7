import { html, montar } from '../../comum/html.ts'
import { type NomeDeIcone, svgDoIcone } from '../../comum/icones.ts'
import { direcaoDoItem, ITENS, RAIO } from './geometria.ts'

interface ItemDoMenu {
  /** Its name, beside the disc. */
  label: string
  /** For the middle of the disc, where the name is too long. */
  short?: string
  icon: NomeDeIcone
  hint?: string
  /** State of a toggle. */
  pressed?: boolean
  run(): unknown
}

export interface ConjuntoDoMenu {
  /** Stands above the disc. */
  head?: string
  /** What the middle says while no item is highlighted. */
  hub?: string
  /** Eight, from straight up on, clockwise. */
  items: ItemDoMenu[]
}

const MENU = 'Menu'

/** On which side of its place a label lies: away from the disc. */
const lado = (parte: number) => (parte > 0.3 ? '0%' : parte < -0.3 ? '-100%' : '-50%')

function lugarDe(k: number) {
  const { x, y } = direcaoDoItem(k)
  const em = (raio: number) => `--x: ${(x * raio).toFixed(1)}px; --y: ${(y * raio).toFixed(1)}px`
  return { item: em(RAIO.itens), rotulo: `${em(RAIO.rotulos)}; --ax: ${lado(x)}; --ay: ${lado(y)}` }
}

/** The menu keeps 200px from the window's side: there fit so many characters straight to the side, and so many askew. */
const CABEM = { diagonal: 17, lado: 10 }

/** A name that is too long for its place, in two lines of about one length. */
function emLinhas(nome: string, k: number) {
  const { x, y } = direcaoDoItem(k)
  if (nome.length <= (Math.abs(y) < 0.3 ? CABEM.lado : CABEM.diagonal) || Math.abs(x) < 0.3) return nome
  const espacos = [...nome.matchAll(/ /g)].map(({ index }) => index)
  const [corte] = espacos.sort((a, b) => Math.abs(a - nome.length / 2) - Math.abs(b - nome.length / 2))
  return corte === undefined ? nome : `${nome.slice(0, corte)}\n${nome.slice(corte + 1)}`
}

/** What shows of the radial menu. */
export function criarDisco() {
  const camada = montar(html`
    <div class="mm" role="menu" hidden>
      <div class="mm-disc">
        <svg class="mm-trail" width="1" height="1" aria-hidden="true"><path /><circle r="2.5" /></svg>
        <b class="mm-head"></b>
        ${Array.from({ length: ITENS }, (_, k) => {
          const { item, rotulo } = lugarDe(k)
          return html`
            <button class="mm-item" type="button" role="menuitem" style="${item}"></button>
            <span class="mm-label" aria-hidden="true" style="${rotulo}"></span>`
        })}
        <span class="mm-hub" aria-hidden="true"></span>
      </div>
    </div>`)
  document.body.append(camada)
  const parte = <E extends Element = HTMLElement>(seletor: string) => camada.querySelector<E>(seletor)!
  const itens = [...camada.querySelectorAll<HTMLElement>('.mm-item')]
  const rotulos = [...camada.querySelectorAll<HTMLElement>('.mm-label')]
  const meio = parte('.mm-hub')
  let conjunto: ConjuntoDoMenu = { items: [] }

  return {
    camada,
    disco: parte('.mm-disc'),
    itens,
    vestir(novo: ConjuntoDoMenu) {
      conjunto = novo
      for (const [k, botao] of itens.entries()) {
        const { icon, label, hint = '', pressed } = novo.items[k]!
        botao.replaceChildren(svgDoIcone(icon, 18))
        botao.ariaLabel = label
        botao.title = hint
        botao.ariaPressed = pressed === undefined ? null : String(pressed)
        botao.classList.remove('flash')
        rotulos[k]!.textContent = emLinhas(label, k)
      }
      parte('.mm-head').textContent = novo.head ?? ''
      camada.ariaLabel = novo.head ? `Menu da nota ${novo.head}` : 'Menu do cérebro'
    },
    /** −1 for none. */
    realcar(k: number) {
      for (const [i, botao] of itens.entries())
        for (const { classList } of [botao, rotulos[i]!]) classList.toggle('hot', i === k)
      const item = conjunto.items[k]
      meio.textContent = item ? (item.short ?? item.label) : (conjunto.hub ?? MENU)
      meio.classList.toggle('hot', Boolean(item))
    },
    centrar(x: number, y: number) {
      camada.style.setProperty('--cx', `${x}px`)
      camada.style.setProperty('--cy', `${y}px`)
    },
    /** A line from the centre to the pointer. */
    riscar(dx: number, dy: number) {
      parte('.mm-trail path').setAttribute('d', `M0 0L${dx} ${dy}`)
      const ponta = parte('.mm-trail circle')
      ponta.setAttribute('cx', String(dx))
      ponta.setAttribute('cy', String(dy))
      parte('.mm-trail').toggleAttribute('hidden', !dx && !dy)
    },
  }
}
