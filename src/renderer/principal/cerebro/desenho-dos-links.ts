import { DynamicDrawUsage, InstancedBufferAttribute, InstancedBufferGeometry, Mesh, ShaderMaterial } from 'three'
import { componentes } from './aparencia.ts'
import { type criarDadosDasNotas, LER_NOTA } from './dados-das-notas.ts'
import { estado } from './estado.ts'
import { NEVOA, quadrado, type Uniformes } from './programas.ts'
import type { EstiloDoLink, LinkDoCerebro } from './tipos.ts'

const LINHA = /* glsl */ `
${LER_NOTA}
uniform vec2 tela;
attribute vec2 pontas;
attribute vec4 tinta;
varying vec4 cor;
varying float fundo;
varying float borda;

const float PERTO = -1.0;
const float LARGURA = 1.5;

/** A line that begins behind the camera begins where it comes into view. */
vec3 naFrente(vec3 ponto, vec3 outro) {
  return ponto.z > PERTO && outro.z < PERTO ? mix(ponto, outro, (ponto.z - PERTO) / (ponto.z - outro.z)) : ponto;
}

void main() {
  vec3 a = (modelViewMatrix * vec4(campo(pontas.x, 0).xyz, 1.0)).xyz;
  vec3 b = (modelViewMatrix * vec4(campo(pontas.y, 0).xyz, 1.0)).xyz;
  vec4 deA = projectionMatrix * vec4(naFrente(a, b), 1.0);
  vec4 deB = projectionMatrix * vec4(naFrente(b, a), 1.0);
  vec2 rumo = normalize((deB.xy / deB.w - deA.xy / deA.w) * tela + vec2(1e-6, 0.0));
  gl_Position = position.x < 0.0 ? deA : deB;
  gl_Position.xy += vec2(-rumo.y, rumo.x) * position.y * LARGURA / tela * gl_Position.w;
  cor = tinta;
  fundo = gl_Position.w;
  borda = position.y;
}`

const COR_DA_LINHA = /* glsl */ `
${NEVOA}
varying vec4 cor;
varying float fundo;
varying float borda;

void main() {
  gl_FragColor = vec4(comNevoa(cor.rgb, fundo), cor.a * (1.0 - borda * borda));
}`

const PARTICULA = /* glsl */ `
${LER_NOTA}
uniform float caminho;
uniform vec2 tela;
attribute vec2 pontas;
attribute float partida;
varying vec2 lugar;
varying float fundo;

const float RAIO = 0.8;

void main() {
  vec3 ponto = mix(campo(pontas.x, 0).xyz, campo(pontas.y, 0).xyz, fract(partida + caminho));
  vec4 centro = modelViewMatrix * vec4(ponto, 1.0);
  lugar = position.xy;
  fundo = -centro.z;
  float pixel = 2.0 * fundo / (projectionMatrix[1][1] * tela.y);
  centro.xy += position.xy * max(RAIO, 1.4 * pixel);
  gl_Position = projectionMatrix * centro;
}`

const COR_DA_PARTICULA = /* glsl */ `
${NEVOA}
varying vec2 lugar;
varying float fundo;

void main() {
  gl_FragColor = vec4(comNevoa(vec3(0.106, 0.141, 0.2), fundo), 0.8 * (1.0 - smoothstep(0.5, 1.0, length(lugar))));
}`

/** Instances of one square, drawn together: as many as the last filling gave. */
function criarConjunto(uniforms: ShaderMaterial['uniforms'], vertexShader: string, fragmentShader: string) {
  const forma = new InstancedBufferGeometry()
  forma.setAttribute('position', quadrado())
  const material = new ShaderMaterial({
    uniforms,
    vertexShader,
    fragmentShader,
    transparent: true,
    depthTest: false,
    depthWrite: false,
  })
  const objeto = new Mesh(forma, material)
  objeto.frustumCulled = false

  function escrever(nome: string, valores: number[], tamanho: number) {
    let atributo = forma.getAttribute(nome) as InstancedBufferAttribute | undefined
    if (!atributo || atributo.array.length < valores.length) {
      // buffers never grow: this gives the old one back, and the next frame makes all anew
      forma.dispose()
      atributo = new InstancedBufferAttribute(new Float32Array(valores.length * 2), tamanho).setUsage(DynamicDrawUsage)
      forma.setAttribute(nome, atributo)
    }
    atributo.array.set(valores)
    atributo.clearUpdateRanges()
    atributo.addUpdateRange(0, valores.length)
    atributo.needsUpdate = true
  }

  return {
    objeto,
    preencher(quantas: number, atributos: Record<string, number[]>) {
      for (const [nome, valores] of Object.entries(atributos)) escrever(nome, valores, valores.length / quantas)
      forma.instanceCount = quantas
      objeto.visible = quantas > 0
    },
    desfazer() {
      forma.dispose()
      material.dispose()
    },
  }
}

/** All links that show in one draw call, and all particles that move along them in another. */
export function criarDesenhoDosLinks(dados: ReturnType<typeof criarDadosDasNotas>, uniformes: Uniformes) {
  const caminho = { value: 0 }
  const linhas = criarConjunto({ notas: dados.uniforme, ...uniformes }, LINHA, COR_DA_LINHA)
  const particulas = criarConjunto({ notas: dados.uniforme, caminho, ...uniformes }, PARTICULA, COR_DA_PARTICULA)

  linhas.objeto.renderOrder = 2
  particulas.objeto.renderOrder = 3

  return {
    objetos: [linhas.objeto, particulas.objeto],

    preencher(links: LinkDoCerebro[], estiloDoLink: (link: LinkDoCerebro) => EstiloDoLink | null) {
      const linha = { pontas: [] as number[], tinta: [] as number[] }
      const particula = { pontas: [] as number[], partida: [] as number[] }
      for (const link of links) {
        const estilo = estiloDoLink(link)
        if (!estilo) continue
        const pontas = [link.source, link.target].map(id => dados.indice(estado.notas.get(id)!))
        linha.pontas.push(...pontas)
        linha.tinta.push(...componentes(estilo.cor), estilo.alfa)
        for (let i = 0; i < estilo.particulas; i++) {
          particula.pontas.push(...pontas)
          particula.partida.push(i / estilo.particulas)
        }
      }
      linhas.preencher(linha.pontas.length / 2, linha)
      particulas.preencher(particula.partida.length, particula)
    },

    andar(passo: number) {
      // kept small: the card counts in 32-bit numbers
      caminho.value = (caminho.value + passo) % 1
    },

    desfazer() {
      linhas.desfazer()
      particulas.desfazer()
    },
  }
}
