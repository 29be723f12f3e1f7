import type { IUniform } from 'three'

// What the scene's graphics programs share. Their colours are the page's own values, written as they stand.

export interface Uniformes {
  [nome: string]: IUniform
  papel: IUniform<number[]>
  /** 1 when the paper is dark. */
  noite: IUniform<number>
  /** Size of the canvas in CSS pixels. */
  tela: IUniform<number[]>
  /** How many of the canvas's own pixels make a CSS pixel. */
  densidade: IUniform<number>
  /** Distance from the camera to what it looks at. */
  foco: IUniform<number>
}

/** What every lot's two programs know. What lies deeper fades into the paper, most of all behind what the camera looks at. */
export const COMUM = /* glsl */ `
uniform vec3 papel;
uniform float noite;
uniform float foco;
vec3 corDaTinta() {
  return mix(vec3(0.106, 0.141, 0.2), vec3(0.93), noite);
}
float naNevoa(float fundo) {
  float nevoa = 0.00034 * fundo;
  return exp(-nevoa * nevoa) * (1.0 - 0.5 * smoothstep(foco - 160.0, foco + 420.0, fundo));
}
vec3 comNevoa(vec3 cor, float fundo) {
  return mix(papel, cor, naNevoa(fundo));
}`
