import { BufferAttribute, BufferGeometry, type IUniform, Mesh, ShaderMaterial } from 'three'
import { CALOR } from './calor.ts'
import { metadeDoCerebro, triangulos } from './superficie.ts'

const VERTICE = /* glsl */ `
${CALOR}
attribute float vale;
varying vec3 face;
varying vec3 vista;
varying float sombra;
varying vec4 quente;

void main() {
  vec4 naVista = modelViewMatrix * vec4(position, 1.0);
  face = normalMatrix * normal;
  vista = naVista.xyz;
  sombra = vale * vale;
  quente = calor((modelMatrix * vec4(position, 1.0)).xyz);
  gl_Position = projectionMatrix * naVista;
}`

const FRAGMENTO = /* glsl */ `
uniform vec3 papel;
uniform float opacidade;
varying vec3 face;
varying vec3 vista;
varying float sombra;
varying vec4 quente;

const vec3 LUZ = vec3(-0.303, 0.808, 0.505);
const vec3 TINTA = vec3(0.36, 0.43, 0.56);

void main() {
  vec3 n = normalize(face);
  float frente = max(-dot(n, normalize(vista)), 0.0);
  float luz = 0.5 + 0.5 * dot(n, LUZ);
  float claro = 0.55 * luz * frente;
  float escuro = 0.2 * (1.0 - frente) * (1.0 - frente) + 0.13 * sombra + 0.12 * (1.0 - luz);
  vec4 pele = vec4(mix(vec3(1.0), TINTA, escuro / (claro + escuro)), claro + escuro);
  pele = mix(pele, vec4(quente.rgb, 0.3 + pele.a * 0.5), 0.55 * quente.a);
  gl_FragColor = vec4(mix(papel, pele.rgb, pele.a * opacidade), 1.0);
}`

/**
 * The brain's skin: white where it faces the light, ink in its folds and along its edge. Only paper lies behind it, so
 * it mixes with that itself and needs no blending, which would show the folds of its far side.
 */
export function criarMembrana(uniforms: Record<string, IUniform>) {
  const { posicoes, vales } = metadeDoCerebro()
  const finos = triangulos()
  const largos = triangulos(2)
  const forma = new BufferGeometry()
  forma.setAttribute('position', new BufferAttribute(posicoes, 3))
  forma.setAttribute('vale', new BufferAttribute(vales, 1))
  forma.setIndex(finos)
  forma.computeVertexNormals()
  forma.setIndex([...finos, ...largos])
  const material = new ShaderMaterial({ uniforms, vertexShader: VERTICE, fragmentShader: FRAGMENTO })
  const objetos = [1, -1].map(lado => {
    const metade = new Mesh(forma, material)
    metade.scale.x = lado
    metade.frustumCulled = false
    return metade
  })
  function simplificar(sim: boolean) {
    forma.setDrawRange(sim ? finos.length : 0, sim ? largos.length : finos.length)
  }
  simplificar(false)
  return {
    objetos,
    /** Draws a quarter of the triangles. */
    simplificar,
    desfazer() {
      forma.dispose()
      material.dispose()
    },
  }
}
