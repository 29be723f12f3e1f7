import {
  BufferAttribute,
  DynamicDrawUsage,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  ShaderMaterial,
} from 'three'
import { COMUM, type Uniformes } from './programas.ts'

export interface OpcoesDoLote {
  /** Its place among what the scene draws: 2 the links, 4 the notes. */
  ordem: number
  /** Triangles of one shape; a square from −1 to 1 when not given. */
  contorno?: BufferAttribute
  /** Sizes of the attributes that each shape has, in the order in which its numbers come. */
  atributos: Record<string, number>
  /** Both know ink, paper and fog. */
  vertice: string
  fragmento: string
  uniformes?: ShaderMaterial['uniforms']
}

export type Lote = ReturnType<typeof criarLote>

const quadrado = () =>
  new BufferAttribute(new Float32Array([-1, -1, 0, 1, -1, 0, 1, 1, 0, -1, -1, 0, 1, 1, 0, -1, 1, 0]), 3)

/** Shapes of one kind, drawn together however many there are. */
export function criarLote(
  { ordem, contorno = quadrado(), atributos, vertice, fragmento, uniformes }: OpcoesDoLote,
  comuns: Uniformes,
) {
  const porForma = Object.values(atributos).reduce((soma, tamanho) => soma + tamanho, 0)
  const geometria = new InstancedBufferGeometry()
  geometria.setAttribute('position', contorno)
  const material = new ShaderMaterial({
    vertexShader: COMUM + vertice,
    fragmentShader: COMUM + fragmento,
    uniforms: { ...comuns, ...uniformes },
    transparent: true,
    depthTest: false,
    depthWrite: false,
  })
  const objeto = new Mesh(geometria, material)
  objeto.renderOrder = ordem
  objeto.frustumCulled = false
  let buffer = reservar(1)
  // never hidden: without shapes nothing is drawn, but the card has its program before the first one is due
  geometria.instanceCount = 0

  function reservar(formas: number) {
    // buffers never grow: this gives the old one back, and the next frame makes all anew
    geometria.dispose()
    const novo = new InstancedInterleavedBuffer(new Float32Array(formas * porForma), porForma)
    novo.setUsage(DynamicDrawUsage)
    let inicio = 0
    for (const [nome, tamanho] of Object.entries(atributos)) {
      geometria.setAttribute(nome, new InterleavedBufferAttribute(novo, tamanho, inicio))
      inicio += tamanho
    }
    return novo
  }

  return {
    objeto,

    /** Takes the numbers of all shapes to draw from now on; tells whether anything differs from before. */
    preencher(numeros: ArrayLike<number>) {
      const formas = numeros.length / porForma
      let mudou = formas !== geometria.instanceCount
      geometria.instanceCount = formas
      if (numeros.length > buffer.array.length) buffer = reservar(formas * 2)
      const { array } = buffer
      for (let i = 0; i < numeros.length; i++) {
        const numero = Math.fround(numeros[i]!)
        if (array[i] === numero) continue
        array[i] = numero
        mudou = true
      }
      if (mudou) {
        buffer.clearUpdateRanges()
        buffer.addUpdateRange(0, numeros.length)
        buffer.needsUpdate = true
      }
      return mudou
    },

    desfazer() {
      geometria.dispose()
      material.dispose()
    },
  }
}
