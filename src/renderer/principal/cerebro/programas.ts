import { BufferAttribute, type IUniform } from 'three'

// What the scene's graphics programs share. Their colours are the page's own values, written as they stand.

export interface Uniformes {
  [nome: string]: IUniform
  papel: IUniform<number[]>
  /** Size of the canvas in CSS pixels. */
  tela: IUniform<number[]>
  /** How many of the canvas's own pixels make a CSS pixel. */
  densidade: IUniform<number>
  /** Distance from the camera to what it looks at. */
  foco: IUniform<number>
}

export const DENSIDADE_DA_NEVOA = 0.00034

/** For the fragment programs: what lies deeper fades into the paper, most of all behind what the camera looks at. */
export const NEVOA = /* glsl */ `
uniform vec3 papel;
uniform float foco;
vec3 comNevoa(vec3 cor, float fundo) {
  float nevoa = ${DENSIDADE_DA_NEVOA} * fundo;
  float atras = smoothstep(foco - 160.0, foco + 420.0, fundo);
  return mix(papel, cor, exp(-nevoa * nevoa) * (1.0 - 0.5 * atras));
}`

/** Two triangles from −1 to 1, for shapes that face the camera. */
export const quadrado = () =>
  new BufferAttribute(new Float32Array([-1, -1, 0, 1, -1, 0, 1, 1, 0, -1, -1, 0, 1, 1, 0, -1, 1, 0]), 3)
