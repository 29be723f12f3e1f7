import {
  type BufferAttribute,
  DynamicDrawUsage,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  ShaderMaterial,
} from 'three'
import { DENSIDADE_DA_NEVOA } from '../cerebro/programas.ts'

/** For the vertex programs: what is left of an effect at a depth, in the fog that fades the notes. */
const NEVOA = /* glsl */ `
float naNevoa(float fundo) {
  float nevoa = ${DENSIDADE_DA_NEVOA} * fundo;
  return exp(-nevoa * nevoa);
}`

interface Opcoes {
  /** Its place among what the scene draws. */
  ordem: number
  contorno: BufferAttribute
  /** Sizes of the attributes that each shape has, in the order in which `por` takes their numbers. */
  atributos: Record<string, number>
  /** Shapes beyond these are not drawn. */
  maximo: number
  vertice: string
  fragmento: string
}

export type Lote = ReturnType<typeof criarLote>

/** Shapes of one kind in one draw call: every frame lays them out anew in the same buffer. */
export function criarLote({ ordem, contorno, atributos, maximo, vertice, fragmento }: Opcoes) {
  const porForma = Object.values(atributos).reduce((soma, tamanho) => soma + tamanho, 0)
  const valores = new Float32Array(porForma * maximo)
  const buffer = new InstancedInterleavedBuffer(valores, porForma).setUsage(DynamicDrawUsage)
  const geometria = new InstancedBufferGeometry()
  geometria.setAttribute('position', contorno)
  let inicio = 0
  for (const [nome, tamanho] of Object.entries(atributos)) {
    geometria.setAttribute(nome, new InterleavedBufferAttribute(buffer, tamanho, inicio))
    inicio += tamanho
  }
  const material = new ShaderMaterial({
    vertexShader: NEVOA + vertice,
    fragmentShader: fragmento,
    transparent: true,
    depthTest: false,
    depthWrite: false,
  })
  const objeto = new Mesh(geometria, material)
  objeto.renderOrder = ordem
  objeto.frustumCulled = false
  // never hidden: without shapes nothing is drawn, but the card has its program before the first effect is due
  geometria.instanceCount = 0
  let postas = 0
  let mudou = false

  return {
    objeto,

    por(...numeros: number[]) {
      if (postas === maximo) return
      const lugar = postas++ * porForma
      for (let i = 0; i < porForma; i++) {
        const numero = Math.fround(numeros[i]!)
        if (valores[lugar + i] === numero) continue
        valores[lugar + i] = numero
        mudou = true
      }
    },

    /** Ends the frame; tells whether it differs from the last one. */
    fechar() {
      const diferente = mudou || postas !== geometria.instanceCount
      if (mudou) {
        buffer.clearUpdateRanges()
        buffer.addUpdateRange(0, postas * porForma)
        buffer.needsUpdate = true
      }
      geometria.instanceCount = postas
      postas = 0
      mudou = false
      return diferente
    },

    desfazer() {
      geometria.dispose()
      material.dispose()
    },
  }
}
