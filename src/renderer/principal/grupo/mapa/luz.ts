import {
  DataTexture,
  type IUniform,
  LinearFilter,
  Mesh,
  PlaneGeometry,
  RedFormat,
  RepeatWrapping,
  type Scene,
  ShaderMaterial,
} from 'three'
import type { Mascara } from '../../../../negocio/grupo/geo.ts'
import type { Cores } from './dados.ts'
import { componentes, porNaCena } from './desenho.ts'

const VERTICE = /* glsl */ `
uniform float raio;
varying vec3 naVista;
varying vec3 meio;
void main() {
  meio = (modelViewMatrix * vec4(0.0, 0.0, 0.0, 1.0)).xyz;
  // the nearer the camera, the farther out on this square it sees the globe's rim
  float longe = length(meio) / raio;
  naVista = meio + 1.6 * raio * longe * inversesqrt(longe * longe - 1.0) * vec3(position.xy, 0.0);
  gl_Position = projectionMatrix * vec4(naVista, 1.0);
}`

const FRAGMENTO = /* glsl */ `
const vec3 SOL = vec3(-0.5, 0.66, 0.56);
// the coasts are drawn a little above the ground
const float DA_COSTA = 0.994 / 1.0012;
uniform float raio;
uniform vec3 brilho;
uniform vec3 sombra;
uniform vec3 tinta;
uniform float bemPerto;
uniform sampler2D mundo;
uniform sampler2D detalhe;
uniform vec4 recorte; // west, east, south and north of the finer mask
varying vec3 naVista;
varying vec3 meio;

/** From a point to where the line of sight passes it, in radii of the globe. */
vec3 passagem(vec3 rumo, vec3 ponto) {
  return (rumo * dot(rumo, ponto) - ponto) / raio;
}

float emTerra(vec3 noMundo) {
  vec2 lugar = degrees(vec2(atan(noMundo.x, noMundo.z), asin(clamp(noMundo.y, -1.0, 1.0))));
  bool fino = lugar.x > recorte.x && lugar.x < recorte.y && lugar.y > recorte.z && lugar.y < recorte.w;
  vec4 area = fino ? recorte : vec4(-180.0, 180.0, -90.0, 90.0);
  vec2 onde = vec2(lugar.x - area.x, area.w - lugar.y) / (area.yw - area.xz);
  float parte = fino ? textureLod(detalhe, onde, 0.0).r : textureLod(mundo, onde, 0.0).r;
  return smoothstep(0.3, 0.7, parte);
}

void main() {
  vec3 rumo = normalize(naVista);
  vec3 passa = passagem(rumo, meio);
  float b = length(passa);
  float fora = smoothstep(-0.5, 0.5, (b - 1.0) / fwidth(b));
  // on the globe where it is hit; beside it, of the nearest place on its rim
  vec3 normal = b < 1.0 ? passa - rumo * sqrt(1.0 - b * b) : passa / b;
  float claro = dot(normal, SOL);

  float beira = pow(1.0 - max(dot(normal, -rumo), 0.0), 3.0);
  float ceu = 0.4 * beira * smoothstep(-0.2, 0.8, claro);
  float ar = 0.012 + 0.03 * (length(meio) / raio - 1.0);
  float emVolta = 0.6 * exp((1.0 - b) / ar) * smoothstep(-0.9, 0.8, claro);
  float luz = mix(ceu, emVolta, fora);

  float noite = 0.15 * (1.0 - smoothstep(-0.7, 0.6, claro));
  float noPapel = 0.16 * (1.0 - smoothstep(0.8, 1.28, length(passagem(rumo, meio + raio * vec3(0.05, -0.13, 0.0)))));
  float escuro = mix(noite, noPapel, fora) * (1.0 - luz);

  vec3 naCosta = min(1.0, 1.0 / b) * DA_COSTA * passa;
  naCosta -= rumo * sqrt(1.0 - dot(naCosta, naCosta));
  float chao = 0.1 * emTerra(naCosta * mat3(viewMatrix)) * (1.0 - beira) * (1.0 - bemPerto) * (1.0 - fora);

  float soma = luz + escuro + chao;
  gl_FragColor = vec4((luz * brilho + escuro * sombra + chao * tinta) / max(soma, 0.0001), soma);
}`

function texturaDe({ dados, largura, altura }: Mascara) {
  const textura = new DataTexture(
    dados.map(terra => 255 * terra),
    largura,
    altura,
    RedFormat,
  )
  textura.magFilter = LinearFilter
  textura.minFilter = LinearFilter
  textura.wrapS = RepeatWrapping
  // rows of one byte a cell need not end on a multiple of four
  textura.unpackAlignment = 1
  textura.needsUpdate = true
  return textura
}

/**
 * What makes a ball of the sphere, in one draw call: light from the upper left, the air around its rim, its shadow on the
 * paper, and land that is a little darker than the sea.
 */
export function criarLuz(cena: Scene, raio: number, cores: Cores, bemPerto: IUniform<number>) {
  const texturas: DataTexture[] = []
  const uniforms = {
    raio: { value: raio },
    brilho: { value: componentes(cores.brilho) },
    sombra: { value: componentes(cores.sombra) },
    tinta: { value: componentes(cores.tinta) },
    bemPerto,
    mundo: { value: null as DataTexture | null },
    detalhe: { value: null as DataTexture | null },
    recorte: { value: [0, 0, 0, 0] },
  }
  const material = new ShaderMaterial({
    vertexShader: VERTICE,
    fragmentShader: FRAGMENTO,
    uniforms,
    transparent: true,
    depthTest: false,
    depthWrite: false,
  })
  const parte = porNaCena(cena, new Mesh(new PlaneGeometry(2, 2), material), 0.5)
  const devolverTerra = () => {
    for (const textura of texturas.splice(0)) textura.dispose()
  }
  return {
    /** The finer mask knows only a part of the world. */
    mostrarTerra(mundo: Mascara, detalhe: Mascara | null) {
      devolverTerra()
      texturas.push(...[mundo, detalhe].filter(mascara => mascara !== null).map(texturaDe))
      ;[uniforms.mundo.value, uniforms.detalhe.value] = [texturas[0]!, texturas[1] ?? null]
      if (detalhe) uniforms.recorte.value = [detalhe.oeste, detalhe.leste, detalhe.sul, detalhe.norte]
    },
    desfazer() {
      devolverTerra()
      parte.desfazer()
    },
  }
}
