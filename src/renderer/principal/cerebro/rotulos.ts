import type { LugarNaTela } from './desenho.ts'
import { bordasDoPalco } from './enquadre.ts'
import type { EstiloDoNome } from './foco.ts'
import type { NotaDoCerebro, Ponto3D, Rotulo } from './tipos.ts'

/** Where a name stands: with room of its own, faintly behind those, or not at all. */
type Plano = 'frente' | 'atras' | 'fora'

interface Nome {
  elemento: HTMLElement
  nota: NotaDoCerebro
  plano: Plano
  /** Its note is dimmed. */
  apagado: boolean
  estilo: string
  /** Measured when its box is first asked for in its present style. */
  largura: number
  altura: number
}

interface Caixa {
  esquerda: number
  direita: number
  topo: number
  base: number
}

const ACIMA_DA_NOTA = 4
/** More names than these would make a blot behind the others. */
const MAXIMO_ATRAS = 24
/** Room kept for the search, the dock and the window's edges. */
const BORDA = { topo: 82, base: 90, lado: 8 }
const FOLGA = { x: 8, y: 5 }

const encostam = (a: Caixa, b: Caixa) =>
  a.esquerda < b.direita + FOLGA.x &&
  a.direita > b.esquerda - FOLGA.x &&
  a.topo < b.base + FOLGA.y &&
  a.base > b.topo - FOLGA.y

/** The part of the window in which names may stand. */
function areaLivre(): Caixa {
  const { esquerda, direita } = bordasDoPalco()
  return {
    esquerda: esquerda + BORDA.lado,
    direita: innerWidth - direita - BORDA.lado,
    topo: BORDA.topo,
    base: innerHeight - BORDA.base,
  }
}

const cabe = (caixa: Caixa, area: Caixa) =>
  caixa.topo >= area.topo && caixa.base <= area.base && caixa.esquerda >= area.esquerda && caixa.direita <= area.direita

interface Opcoes {
  pai: HTMLElement
  projetar: (ponto: Ponto3D) => LugarNaTela | null
  /** As the note is drawn now. */
  raioDaNota: (nota: NotaDoCerebro) => number
}

/** Page elements that hang at points of the scene: the notes' names, and those that other pieces add. */
export function criarRotulos({ pai, projetar, raioDaNota }: Opcoes) {
  const camada = document.createElement('div')
  camada.className = 'rotulos'
  pai.append(camada)
  const nomes = new Map<NotaDoCerebro, Nome>()
  const outros = new Set<Rotulo>()

  function lugarDoNome(nota: NotaDoCerebro) {
    const lugar = projetar(nota)
    return lugar && { x: lugar.x, y: lugar.y - raioDaNota(nota) * lugar.escala - ACIMA_DA_NOTA }
  }

  function caixaDoNome(nome: Nome): Caixa | null {
    const lugar = lugarDoNome(nome.nota)
    if (!lugar) return null
    if (!nome.largura) {
      nome.largura = nome.elemento.offsetWidth
      nome.altura = nome.elemento.offsetHeight
    }
    const { x, y } = lugar
    return { esquerda: x - nome.largura / 2, direita: x + nome.largura / 2, topo: y - nome.altura, base: y }
  }

  function pendurar(elemento: HTMLElement, lugar: { x: number; y: number } | null) {
    // what lies behind the camera hangs outside the page
    elemento.style.translate = lugar ? `${lugar.x.toFixed(1)}px ${lugar.y.toFixed(1)}px` : '-100vw'
  }

  function criarNome(nota: NotaDoCerebro): Nome {
    const elemento = document.createElement('div')
    // until the next culling says otherwise
    elemento.className = 'node-label fora'
    camada.append(elemento)
    const nome: Nome = { elemento, nota, plano: 'fora', apagado: false, estilo: '', largura: 0, altura: 0 }
    nomes.set(nota, nome)
    return nome
  }

  function esquecer(nota: NotaDoCerebro) {
    nomes.get(nota)?.elemento.remove()
    nomes.delete(nota)
  }

  return {
    /** Writes a note's name, or takes it away. */
    nomear(nota: NotaDoCerebro, novo: EstiloDoNome | null) {
      if (!novo) return esquecer(nota)
      const nome = nomes.get(nota) ?? criarNome(nota)
      const estilo = `${novo.peso} ${novo.tamanho}px/1.3 var(--fonte)`
      nome.apagado = novo.apagado
      if (estilo === nome.estilo && nota.title === nome.elemento.textContent) return
      nome.elemento.textContent = nota.title
      nome.elemento.style.font = estilo
      Object.assign(nome, { estilo, largura: 0 })
    },
    /** Keeps only the names of these notes. */
    manter(notas: Map<string, NotaDoCerebro>) {
      for (const nota of nomes.keys()) if (!notas.has(nota.id)) esquecer(nota)
    },

    adicionar(rotulo: Rotulo) {
      outros.add(rotulo)
      camada.append(rotulo.elemento)
    },
    remover(rotulo: Rotulo) {
      if (outros.delete(rotulo)) rotulo.elemento.remove()
    },

    /**
     * Finds the names that have room, the most important ones first. The others hide, or stand back when all are
     * asked for. Tells whether any name changed its place among them.
     */
    cortar(importancia: (nota: NotaDoCerebro) => number, todos: boolean) {
      const area = areaLivre()
      const mantidas: Caixa[] = []
      const semLugar: Plano = todos && nomes.size <= MAXIMO_ATRAS ? 'atras' : 'fora'
      let mudou = false
      for (const nome of [...nomes.values()].sort((a, b) => importancia(b.nota) - importancia(a.nota))) {
        const caixa = nome.apagado ? null : caixaDoNome(nome)
        const fica = caixa !== null && cabe(caixa, area) && !mantidas.some(outra => encostam(caixa, outra))
        if (fica) mantidas.push(caixa)
        const plano = fica ? 'frente' : nome.apagado ? 'fora' : semLugar
        if (plano === nome.plano) continue
        nome.plano = plano
        nome.elemento.className = `node-label ${plano}`
        mudou = true
      }
      return mudou
    },

    posicionar() {
      for (const { elemento, nota, plano } of nomes.values())
        if (plano !== 'fora') pendurar(elemento, lugarDoNome(nota))
      for (const { elemento, ponto } of outros) pendurar(elemento, projetar(ponto))
    },

    desfazer: () => camada.remove(),
  }
}
