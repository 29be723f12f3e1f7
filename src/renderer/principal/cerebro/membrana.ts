import { BufferAttribute, BufferGeometry, type IUniform, Mesh, ShaderMaterial } from 'three'
import { CALOR } from './calor.ts'
import { metadeDoCerebro } from './superficie.ts'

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
uniform float opacidade;
varying vec3 face;
varying vec3 vista;
varying float sombra;
varying vec4 quente;

const vec3 LUZ = vec3(-0.3, 0.8, 0.5);
const vec3 TINTA = vec3(0.36, 0.43, 0.56);

void main() {
  vec3 n = normalize(face);
  float frente = max(dot(n, normalize(-vista)), 0.0);
  float luz = 0.5 + 0.5 * dot(n, normalize(LUZ));
  float claro = 0.55 * luz * frente;
  float escuro = 0.2 * (1.0 - frente) * (1.0 - frente) + 0.13 * sombra + 0.12 * (1.0 - luz);
  vec4 cor = vec4(mix(vec3(1.0), TINTA, escuro / (claro + escuro)), claro + escuro);
  cor = mix(cor, vec4(quente.rgb, 0.3 + cor.a * 0.5), 0.55 * quente.a);
  gl_FragColor = vec4(cor.rgb, cor.a * opacidade);
}`

/** The brain's translucent skin: white where it faces the light, ink in its folds and along its edge. */
export function criarMembrana(uniforms: Record<string, IUniform>) {
  const { posicoes, vales, indices } = metadeDoCerebro()
  const forma = new BufferGeometry()
  forma.setAttribute('position', new BufferAttribute(posicoes, 3))
  forma.setAttribute('vale', new BufferAttribute(vales, 1))
  forma.setIndex(indices)
  forma.computeVertexNormals()
  const programa = { uniforms, vertexShader: VERTICE, fragmentShader: FRAGMENTO }
  // depth alone first: only the nearest skin is to be seen, not the folds behind it
  const fundo = new ShaderMaterial({ ...programa, colorWrite: false })
  const pele = new ShaderMaterial({ ...programa, transparent: true, depthWrite: false })
  const objetos = [fundo, pele].flatMap((material, ordem) =>
    [1, -1].map(lado => {
      const metade = new Mesh(forma, material)
      metade.scale.x = lado
      metade.renderOrder = ordem - 2
      metade.frustumCulled = false
      return metade
    }),
  )
  return {
    objetos,
    desfazer() {
      for (const parte of [forma, fundo, pele]) parte.dispose()
    },
  }
}
