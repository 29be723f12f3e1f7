import { Color, type Object3D, type PerspectiveCamera, Scene, SRGBColorSpace, Vector3, WebGLRenderer } from 'three'
import { criarCascaDoCerebro } from './casca.ts'
import { criarDadosDasNotas } from './dados-das-notas.ts'
import { criarDesenhoDasNotas } from './desenho-das-notas.ts'
import { criarDesenhoDosLinks } from './desenho-dos-links.ts'
import type { NotaDoCerebro, Ponto3D } from './tipos.ts'

const DENSIDADE_MAXIMA = 1.4
/** Pixels around a small note's centre that still count as the note. */
const ALCANCE_DO_PONTEIRO = 7

/** Place on the canvas in pixels, and how many of them a unit of the scene takes there. */
export interface LugarNaTela {
  x: number
  y: number
  escala: number
}

interface Opcoes {
  tela: HTMLCanvasElement
  papel: string
  camera: PerspectiveCamera
}

/** The canvas and all that is drawn on it, in a handful of draw calls however many notes there are. */
export function criarDesenho({ tela, papel, camera }: Opcoes) {
  const renderer = new WebGLRenderer({ canvas: tela, antialias: true, powerPreference: 'high-performance' })
  const cor = new Color(papel)
  const cena = new Scene()
  cena.background = cor
  const { r, g, b } = cor.getRGB({ r: 0, g: 0, b: 0 }, SRGBColorSpace)
  const uniformes = {
    papel: { value: [r, g, b] },
    tela: { value: [1, 1] },
    densidade: { value: 0 },
    foco: { value: 0 },
  }
  const dados = criarDadosDasNotas()
  const notas = criarDesenhoDasNotas(dados, uniformes)
  const links = criarDesenhoDosLinks(dados, uniformes)
  const casca = criarCascaDoCerebro(uniformes)
  cena.add(casca.objeto, ...links.objetos, notas.objeto)

  const vetor = new Vector3()
  function projetar({ x, y, z }: Ponto3D): LugarNaTela | null {
    vetor.set(x, y, z).applyMatrix4(camera.matrixWorldInverse)
    const fundo = -vetor.z
    if (fundo < camera.near) return null
    vetor.applyMatrix4(camera.projectionMatrix)
    const [largura, altura] = uniformes.tela.value as [number, number]
    const escala = (camera.projectionMatrix.elements[5]! * altura) / 2 / fundo
    return { x: ((vetor.x + 1) / 2) * largura, y: ((1 - vetor.y) / 2) * altura, escala }
  }

  return {
    renderer,
    casca,
    dados,
    links,
    projetar,
    adicionar: (objeto: Object3D) => void cena.add(objeto),

    carregar(lista: NotaDoCerebro[]) {
      dados.carregar(lista)
      notas.carregar()
    },

    redimensionar(largura: number, altura: number) {
      uniformes.tela.value = [largura, altura]
      renderer.setSize(largura, altura)
    },

    /** The nearest note drawn there among those that may be seen. */
    notaEm(x: number, y: number, serve: (nota: NotaDoCerebro) => boolean) {
      let achada: NotaDoCerebro | null = null
      let maisPerto = 0
      for (const nota of dados.notas()) {
        const lugar = projetar(nota)
        if (!lugar || lugar.escala <= maisPerto) continue
        const alcance = Math.max(dados.raio(nota) * lugar.escala, ALCANCE_DO_PONTEIRO)
        if (Math.hypot(lugar.x - x, lugar.y - y) > alcance || !serve(nota)) continue
        achada = nota
        maisPerto = lugar.escala
      }
      return achada
    },

    /** The camera looks at something this far away. */
    desenhar(distancia: number) {
      // looked at every time, because the window may have moved to another screen
      const densidade = Math.min(devicePixelRatio, DENSIDADE_MAXIMA)
      if (densidade !== uniformes.densidade.value) {
        uniformes.densidade.value = densidade
        renderer.setPixelRatio(densidade)
      }
      uniformes.foco.value = distancia
      notas.ordenar(camera.matrixWorldInverse)
      renderer.render(cena, camera)
    },

    desfazer() {
      casca.desfazer()
      notas.desfazer()
      links.desfazer()
      dados.desfazer()
      renderer.dispose()
      renderer.forceContextLoss()
      tela.remove()
    },
  }
}
