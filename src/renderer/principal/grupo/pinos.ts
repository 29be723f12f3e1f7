import type { NaTela } from '../../../negocio/grupo/geo.ts'
import { html, montar, preencher } from '../../comum/html.ts'
import { tintaSobre } from '../../comum/tintas.ts'
import { type Disposicao, dispor } from './disposicao.ts'
import { type EstadoDoGrupo, lugarDoFormulario } from './estado.ts'
import type { Mapa, Margens } from './mapa/tipos.ts'
import {
  contarOrgs,
  corDe,
  type Empresa,
  emblema,
  empresaDe,
  juntar,
  lugarDe,
  lugarEmTexto,
  nomeDe,
  ORGS,
  type Resumo,
  reais,
  valorDe,
} from './regras.ts'

const DISTANCIA_DAS_SIGLAS = 2.6
const EM_REPOUSO_MS = 150
/** Half of a pin's mark, and of the ground below an open fan. */
const MEIO_PINO = 22
const RAIO_DA_RODA = 110
const BEIRA = 10

interface Opcoes {
  aoApontar(id: string | null): void
  aoEscolher(id: string): void
  aoAbrirMonte(ids: string[]): void
}

interface Caixa {
  esquerda: number
  direita: number
  topo: number
  baixo: number
}

interface NomeNoMapa extends NaTela {
  elemento: HTMLElement
  /** Its name may touch other names, but never another company's mark. */
  daPilha: boolean
}

const caixaDe = ({ x, y }: NaTela, esquerda: number, direita: number, meiaAltura = MEIO_PINO): Caixa => ({
  esquerda: x - esquerda,
  direita: x + direita,
  topo: y - meiaAltura,
  baixo: y + meiaAltura,
})
const tocam = (a: Caixa, b: Caixa) =>
  a.esquerda < b.direita && b.esquerda < a.direita && a.topo < b.baixo && b.topo < a.baixo

function mover(elemento: HTMLElement, { x, y }: NaTela) {
  // whole pixels: letters between two of them shimmer
  const lugar = `translate(${Math.round(x)}px, ${Math.round(y)}px)`
  if (elemento.style.transform !== lugar) elemento.style.transform = lugar
  elemento.hidden = false
}

function legendaDe(empresa: Empresa) {
  const receita = valorDe(empresa, 'receita')
  const { cidade, uf } = empresa.local ?? {}
  return juntar(receita !== null && reais(receita), cidade || uf) || 'sem números ainda'
}

/** The companies on the map: one pin each, laid over the drawing and moved with it. */
export function criarPinos({ aoApontar, aoEscolher, aoAbrirMonte }: Opcoes) {
  const camada = montar(html`
    <div class="grp-pinos">
      <div class="grp-siglas" aria-hidden="true"></div>
      <span class="grp-roda" hidden></span>
      <span class="grp-pino lugar on" hidden>
        <span class="grp-emblema grp-pino-ponto" style="--c:var(--ink);--tinta:var(--branco)">+</span><span><b>Lugar marcado</b></span>
      </span>
    </div>`)
  const [siglas, roda, lugarMarcado] = [...camada.children] as [HTMLElement, HTMLElement, HTMLElement]
  const pinos = new Map<string, HTMLElement>()
  const montes: { elemento: HTMLElement; ids: string[] }[] = []
  /** Widths are asked for once, when a text changes: asking at every frame would lay the page out again. */
  const larguras = new WeakMap<HTMLElement, { texto: string; largura: number }>()
  let repouso: ReturnType<typeof setTimeout> | undefined
  let ultima = ''
  let nomes: NomeNoMapa[] = []
  let obstaculo: Caixa | null = null

  const idDe = (alvo: EventTarget | null) => (alvo as Element).closest<HTMLElement>('[data-id]')?.dataset.id ?? null
  camada.addEventListener('click', ({ target }) => {
    const id = idDe(target)
    if (id) return aoEscolher(id)
    const monte = montes.find(({ elemento }) => elemento.contains(target as Node))
    if (monte) aoAbrirMonte(monte.ids)
  })
  for (const [entra, sai] of [
    ['pointerover', 'pointerout'],
    ['focusin', 'focusout'],
  ] as const) {
    camada.addEventListener(entra, ({ target }) => {
      const id = idDe(target)
      if (id) aoApontar(id)
    })
    camada.addEventListener(sai, evento => {
      const para = (evento as FocusEvent).relatedTarget
      if (idDe(evento.target) && !(para instanceof Element && idDe(para) === idDe(evento.target))) aoApontar(null)
    })
  }

  function criarPino(id: string) {
    const pino = montar(html`<button class="grp-pino" type="button" data-id="${id}" hidden></button>`)
    camada.append(pino)
    pinos.set(id, pino)
    return pino
  }

  function monteDe(i: number) {
    montes[i] ??= {
      ids: [],
      elemento: camada.appendChild(montar(html`<button class="grp-pino monte" type="button" hidden></button>`)),
    }
    return montes[i]
  }

  function escreverMonte(i: number, ids: string[], resumo: Resumo) {
    const monte = monteDe(i)
    if (monte.ids.join() === ids.join()) return monte.elemento
    monte.ids = ids
    preencher(
      monte.elemento,
      html`<span class="grp-emblema grp-pino-ponto" style="--c:var(--ink-2);--tinta:var(--branco)">${ids.length}</span
        ><span><b>${contarOrgs(ids.length)}</b><small>clique para abrir</small></span>`,
    )
    const nomes = ids.map(id => nomeDe(empresaDe(resumo, id))).join(', ')
    monte.elemento.ariaLabel = `${ids.length} ${ORGS} próximas: ${nomes}. Clique para abrir.`
    return monte.elemento
  }

  function larguraDe(elemento: HTMLElement) {
    const texto = elemento.textContent
    const medida = larguras.get(elemento)
    if (medida?.texto === texto) return medida.largura
    elemento.classList.remove('curto', 'virado')
    const largura = elemento.offsetWidth
    if (largura) larguras.set(elemento, { texto, largura })
    return largura
  }

  /** On which side of its mark each name stands; with no room on either, it waits for the pointer. */
  function acomodarNomes(margens: Margens) {
    const escolhido = ({ elemento }: NomeNoMapa) => Number(elemento.classList.contains('on'))
    const medidos = nomes
      .toSorted((a, b) => escolhido(b) - escolhido(a))
      .map(nome => ({ ...nome, largura: larguraDe(nome.elemento) }))
    const marcas = medidos.map(nome => ({ de: nome.elemento, caixa: caixaDe(nome, MEIO_PINO, MEIO_PINO) }))
    if (obstaculo) marcas.push({ de: roda, caixa: obstaculo })
    const escritos: typeof marcas = []
    const limite = { esquerda: margens.esquerda, direita: camada.clientWidth - margens.direita }
    for (const nome of medidos) {
      const { elemento, largura, daPilha } = nome
      const cabe = (caixa: Caixa) => caixa.esquerda >= limite.esquerda && caixa.direita <= limite.direita
      const livre = (caixa: Caixa, de: typeof marcas) =>
        !de.some(outra => outra.de !== elemento && tocam(outra.caixa, caixa))
      const direita = caixaDe(nome, MEIO_PINO, largura - MEIO_PINO)
      const esquerda = caixaDe(nome, largura - MEIO_PINO, MEIO_PINO)
      const semMarcas = [direita, esquerda].filter(caixa => livre(caixa, marcas))
      const melhor = semMarcas.find(caixa => cabe(caixa) && livre(caixa, escritos))
      const escolhida = melhor ?? (daPilha ? semMarcas[0] : undefined)
      elemento.classList.toggle('virado', escolhida === esquerda)
      elemento.classList.toggle('curto', !escolhida)
      if (escolhida) escritos.push({ de: elemento, caixa: escolhida })
    }
  }

  function mostrar({ pinos: lugares, montes: juntas, roda: meio }: Disposicao, resumo: Resumo) {
    nomes = []
    for (const [id, pino] of pinos) {
      const lugar = lugares.get(id)
      if (!lugar) {
        pino.hidden = true
        continue
      }
      mover(pino, lugar)
      const noLeque = lugar.como === 'leque'
      pino.classList.toggle('leque', noLeque)
      if (noLeque) {
        pino.classList.add('curto')
        pino.classList.remove('virado')
      } else nomes.push({ ...lugar, elemento: pino, daPilha: lugar.como === 'pilha' })
    }
    for (const [i, { x, y, ids }] of juntas.entries()) {
      const elemento = escreverMonte(i, ids, resumo)
      mover(elemento, { x, y })
      nomes.push({ x, y, elemento, daPilha: true })
    }
    for (const { elemento } of montes.slice(juntas.length)) elemento.hidden = true
    obstaculo = meio && caixaDe(meio, RAIO_DA_RODA, RAIO_DA_RODA, RAIO_DA_RODA)
    if (meio) mover(roda, meio)
    else roda.hidden = true
  }

  function mostrarSiglas(mapa: Mapa) {
    siglas.hidden = mapa.camera().distancia >= DISTANCIA_DAS_SIGLAS
    if (siglas.hidden) return
    for (const [i, { lat, lon }] of mapa.ufs().entries()) {
      const sigla = siglas.children[i] as HTMLElement
      const lugar = mapa.projetar(lat, lon)
      if (lugar.visivel) mover(sigla, lugar)
      else sigla.hidden = true
    }
  }

  return {
    camada,

    /** Brings names and figures up to date. */
    escrever(resumo: Resumo) {
      const comLugar = resumo.empresas.filter(lugarDe)
      for (const [id, pino] of pinos)
        if (!comLugar.some(empresa => empresa.id === id)) {
          pino.remove()
          pinos.delete(id)
        }
      for (const empresa of comLugar) {
        const pino = pinos.get(empresa.id) ?? criarPino(empresa.id)
        const nome = nomeDe(empresa)
        pino.style.setProperty('--c', corDe(resumo, empresa.id))
        pino.style.setProperty('--tinta', tintaSobre(corDe(resumo, empresa.id)))
        preencher(
          pino,
          html`${emblema(resumo, empresa, 'grp-pino-ponto')}<span><b>${nome}</b><small>${legendaDe(empresa)}</small></span>`,
        )
        pino.ariaLabel = `${nome}, ${lugarEmTexto(empresa)}, receita ${reais(valorDe(empresa, 'receita'))}. Clique para abrir a ficha.`
      }
      // names may have changed while the clusters stayed the same
      for (const monte of montes) monte.ids = []
    },

    escreverSiglas(mapa: Mapa) {
      preencher(
        siglas,
        mapa.ufs().map(({ uf }) => html`<span class="grp-uf" data-uf="${uf}" hidden>${uf}</span>`),
      )
    },

    marcar(selecionada: string | null, perto: string | null) {
      for (const [id, { classList }] of pinos) {
        classList.toggle('on', id === selecionada)
        classList.toggle('perto', id === perto)
      }
    },

    /** Puts every pin where its place shows now; answers how many companies are in view. */
    dispor(mapa: Mapa, { resumo, selecionada, leque, formulario }: EstadoDoGrupo, margens: Margens, jaAgora = false) {
      const pontos = (resumo?.empresas ?? [])
        .flatMap(empresa => {
          const lugar = lugarDe(empresa)
          if (!lugar) return []
          const { x, y, visivel } = mapa.projetar(lugar.lat, lugar.lon)
          return visivel ? [{ id: empresa.id, x, y, receita: valorDe(empresa, 'receita') ?? -1 }] : []
        })
        .sort((a, b) => Number(b.id === selecionada) - Number(a.id === selecionada) || b.receita - a.receita)
      const topo = margens.topo + MEIO_PINO + BEIRA
      const baixo = camada.clientHeight - MEIO_PINO - BEIRA
      if (resumo) mostrar(dispor({ pontos, selecionada, leque, topo, baixo }), resumo)

      const marcado = lugarDoFormulario(formulario)
      const naTela = marcado && mapa.projetar(marcado.lat, marcado.lon)
      if (naTela?.visivel) mover(lugarMarcado, naTela)
      else lugarMarcado.hidden = true
      mostrarSiglas(mapa)

      // names change sides only while the map rests, or they would flicker
      const agora = pontos.map(({ id, x, y }) => `${id} ${Math.round(x)} ${Math.round(y)}`).join()
      if (jaAgora) acomodarNomes(margens)
      if (agora !== ultima) {
        clearTimeout(repouso)
        repouso = setTimeout(() => acomodarNomes(margens), EM_REPOUSO_MS)
      }
      ultima = agora
      return pontos.length
    },
  }
}
