import { efeitosReduzidos, placaDeVideoAusente } from '../../comum/efeitos.ts'
import { corDoPapel } from '../edicao.ts'
import { criarRegistroDePausa } from '../pausa.ts'
import { raioDaNota } from './aparencia.ts'
import { criarCamera } from './camera.ts'
import { criarDesenho } from './desenho.ts'
import { criarDica } from './dica.ts'
import { distanciaDeEnquadre, posicaoDaCamera } from './enquadre.ts'
import { demoCrescendo, estado } from './estado.ts'
import { estiloDaNota, estiloDoLink, estiloDoNome, focarEm, notaEmFoco, notaVisivel } from './foco.ts'
import { ganchos } from './ganchos.ts'
import { criarPlacaDosLobos } from './lobos.ts'
import { criarPonteiro } from './ponteiro.ts'
import { criarRotulos } from './rotulos.ts'
import type { Cena, NotaDoCerebro } from './tipos.ts'

const ENTRE_CORTES = 180
/** A brain that stands still looks this often for something new to draw: frames cost, even those that draw nothing. */
const ENTRE_OLHADAS = 100
const ESPERA_DO_REENQUADRE = 120
/** So long after the view's last move all folds show again where there is no graphics card to draw them fast. */
const ESPERA_DAS_DOBRAS = 300
const VELOCIDADE_DAS_PARTICULAS = 0.006

/** The brain in the window: it owns the frames, and does for the other pieces what they ask of the scene. */
export function criarCena(pai: HTMLElement): Cena {
  const tela = document.createElement('canvas')
  const camera = criarCamera({
    tela,
    podeGirar: () => estado.emMovimento && !estado.notaAberta,
    aoPegar() {
      if (estado.demo && demoCrescendo()) estado.demo.usuarioMoveuCamera = true
    },
  })
  const desenho = criarDesenho({ tela, papel: corDoPapel(), camera: camera.camera })
  const placa = criarPlacaDosLobos(estado.grafo.sources, estado.grafo.nodes)
  pai.append(tela)
  const rotulos = criarRotulos({ pai, projetar: desenho.projetar, raioDaNota: desenho.dados.raio })
  const dica = criarDica(tela)
  const ponteiro = criarPonteiro({
    tela,
    notaEm: (x, y) => desenho.notaEm(x, y, notaVisivel),
    livre: () => !ganchos.menuAberto(),
    aoApontar(nota) {
      estado.notaApontada = nota
      mostrarDicaDaNota(nota)
    },
    aoClicar(nota) {
      if (ganchos.menuGuardaCliques()) return
      if (!nota) {
        if (estado.notaAberta) ganchos.fecharNota()
      } else if (!demoCrescendo()) ganchos.abrirNota(nota)
    },
  })
  const pausa = criarRegistroDePausa(() => {})
  const passos: ((agora: number) => boolean)[] = []
  const liberacoes: (() => void)[] = []
  const vestidas = new Set<NotaDoCerebro>()
  let velocidade = VELOCIDADE_DAS_PARTICULAS
  let mudou = true
  let ultimoGiro = 0
  let simples = false
  let ultimoQuadro = performance.now()
  let ultimoCorte = 0
  let reenquadre: ReturnType<typeof setTimeout> | undefined
  let pedido = 0
  let descanso: ReturnType<typeof setTimeout> | undefined
  let desfeita = false

  desenho.carregar(estado.grafo.nodes)
  restilizar()
  tela.addEventListener('webglcontextrestored', () => {
    mudou = true
  })

  function restilizar() {
    const jaAgora = efeitosReduzidos()
    for (const nota of estado.grafo.nodes) {
      const visivel = notaVisivel(nota)
      if (!visivel || !vestidas.has(nota)) desenho.dados.vestir(nota, visivel ? estiloDaNota(nota) : null, jaAgora)
      rotulos.nomear(nota, visivel ? estiloDoNome(nota) : null)
    }
    desenho.links.preencher(estado.grafo.links, estiloDoLink)
    mudou = true
    ultimoCorte = 0
  }

  function mostrarDicaDaNota(nota: NotaDoCerebro | null) {
    if (demoCrescendo()) return
    dica.mostrar(nota === estado.notaAberta ? null : nota)
    if (estado.notaAberta) return
    estado.notaSobPonteiro = nota
    focarEm(nota)
    restilizar()
  }

  /** The open note first, then the one under the pointer, then the most linked. */
  const importancia = (nota: NotaDoCerebro) =>
    nota === estado.notaAberta || nota === estado.notaSobPonteiro ? Number.POSITIVE_INFINITY : nota.degree || 0

  function parar() {
    clearTimeout(descanso)
    cancelAnimationFrame(pedido)
  }
  function acordar() {
    parar()
    pedido = requestAnimationFrame(quadro)
  }
  function quadro() {
    parar()
    descanso = setTimeout(quadro, ENTRE_OLHADAS)
    if (avancar()) acordar()
  }

  /** Tells whether anything moved. */
  function avancar() {
    const agora = performance.now()
    const dt = Math.min(0.05, (agora - ultimoQuadro) / 1000)
    ultimoQuadro = agora
    if (pausa.pausado()) return false
    const efeitos = !efeitosReduzidos()
    if (estado.emMovimento && efeitos && !document.hidden) estado.relogioDoMovimento += dt
    const crescendo = demoCrescendo()
    // every part advances, whether or not another one changed already
    const mudancas = [
      desenho.casca.update(dt, notaEmFoco() !== null, crescendo ? (estado.demo!.t - 8) / 20 : 1),
      ...passos.map(passo => passo(agora)),
      desenho.dados.avancar(dt),
    ]
    const girou = camera.avancar(dt, agora)
    const eraSimples = simples
    simples = agora - ultimoGiro < ESPERA_DAS_DOBRAS && placaDeVideoAusente()
    if (eraSimples && !simples) mudou = true
    if (girou) ultimoGiro = agora
    placa.shown = !notaEmFoco() && !crescendo && !estado.modoCinema
    if (agora - ultimoCorte > ENTRE_CORTES) {
      ultimoCorte = agora
      ponteiro.conferir()
      if (rotulos.cortar(importancia, estado.todosOsNomes)) mudou = true
    }
    if (estado.demo && estado.emMovimento) ganchos.passoDaDemo()
    desenho.links.andar(velocidade * dt * 60)
    if (!mudou && !efeitos && !girou && !mudancas.includes(true)) return false
    mudou = false
    desenho.casca.simplificar(simples)
    rotulos.posicionar()
    desenho.desenhar(camera.distanciaDoAlvo())
    return true
  }
  for (const toque of ['pointerdown', 'pointermove', 'wheel']) tela.addEventListener(toque, acordar, { passive: true })
  acordar()

  return {
    renderer: desenho.renderer,
    casca: desenho.casca,
    placa,
    focarEm,
    restilizar,
    notaVisivel,
    mostrarDicaDaNota,
    esconderDica: () => dica.mostrar(null),

    moverNota(nota, { x, y, z }) {
      Object.assign(nota, { x, y, z })
      desenho.dados.mover(nota)
      mudou = true
    },
    vestirNota(nota, estilo) {
      if (estilo) vestidas.add(nota)
      else vestidas.delete(nota)
      if (notaVisivel(nota)) desenho.dados.vestir(nota, estilo ?? estiloDaNota(nota), true)
      mudou = true
    },

    voarAteNota(nota) {
      const distancia = 200 + 10 * raioDaNota(nota) + 1.1 * Math.min(nota.degree || 0, 300)
      const longe = Math.hypot(nota.x, nota.y, nota.z)
      const { x, y, z } = longe > 40 ? nota : camera.camera.position
      const passo = distancia / (longe > 40 ? longe : camera.distancia())
      const destino = { x: nota.x + x * passo, y: nota.y + y * passo * 0.6 + 10, z: nota.z + z * passo }
      camera.mover(destino, efeitosReduzidos() ? 0 : 1100, nota)
      camera.girar(false)
      camera.retomarGiro()
    },
    recentralizar() {
      ganchos.fecharNota()
      ganchos.pararDemo()
      camera.mover(posicaoDaCamera(distanciaDeEnquadre()), efeitosReduzidos() ? 0 : 1200)
      camera.retomarGiro()
    },
    reenquadrar() {
      clearTimeout(reenquadre)
      reenquadre = setTimeout(() => {
        const atual = camera.distancia()
        const certa = distanciaDeEnquadre()
        const daPessoa = atual > 1.8 * certa || atual < 0.55 * certa
        if (estado.notaAberta || demoCrescendo() || daPessoa || Math.abs(atual - certa) < 20) return
        camera.mover(camera.naDistancia(certa), efeitosReduzidos() ? 0 : 700)
      }, ESPERA_DO_REENQUADRE)
    },
    moverCamera: camera.mover,
    definirDistancia: (distancia, duracao) => camera.mover(camera.naDistancia(distancia), duracao),
    girar: camera.girar,
    definirVelocidadeDoGiro: camera.definirVelocidadeDoGiro,
    retomarGiro: camera.retomarGiro,
    ligarControles: camera.ligarControles,
    definirVelocidadeDasParticulas(nova) {
      velocidade = nova
    },

    pontoNaTela(ponto) {
      if (!ponto) return null
      const lugar = desenho.projetar({ x: ponto.x ?? 0, y: ponto.y ?? 0, z: ponto.z ?? 0 })
      const { left, top } = tela.getBoundingClientRect()
      return lugar && { x: lugar.x + left, y: lugar.y + top }
    },
    adicionar: desenho.adicionar,
    adicionarRotulo: rotulos.adicionar,
    removerRotulo: rotulos.remover,
    aoQuadro: passo => void passos.push(passo),
    aoDesfazer: liberar => void liberacoes.push(liberar),

    pausar: pausa.definir,
    pausada: pausa.pausado,

    redimensionar(largura, altura) {
      desenho.redimensionar(largura, altura)
      camera.redimensionar(largura, altura)
      mudou = true
    },
    atualizarGrafo() {
      desenho.carregar(estado.grafo.nodes)
      rotulos.manter(estado.notas)
    },
    desfazer() {
      if (desfeita) return
      desfeita = true
      parar()
      clearTimeout(reenquadre)
      for (const liberar of liberacoes) liberar()
      ponteiro.desfazer()
      camera.desfazer()
      rotulos.desfazer()
      desenho.desfazer()
    },
  }
}
