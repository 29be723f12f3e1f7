import { objeto, objetoDoJson } from '../../../negocio/texto.ts'
import { guardar, lerGuardado } from '../../comum/guardado.ts'
import { html } from '../../comum/html.ts'
import { svgDoIcone } from '../../comum/icones.ts'
import { vidroLiquido } from '../../comum/vidro.ts'
import { mudarInclinacao } from './pecas.ts'

const CHAVE = 'empresa:vidro2'
const VIDRO_PADRAO = { blur: 10, alpha: 58, tilt: 10, refr: 46 }
type Ajuste = keyof typeof VIDRO_PADRAO

const ouDesligada = (unidade: string) => (valor: number) => (valor ? `${valor}${unidade}` : 'desligada')
const CONTROLES: { ajuste: Ajuste; rotulo: string; de: number; ate: number; escrever(valor: number): string }[] = [
  { ajuste: 'refr', rotulo: 'Refração da borda', de: 0, ate: 90, escrever: ouDesligada('') },
  { ajuste: 'blur', rotulo: 'Desfoque', de: 0, ate: 32, escrever: valor => `${valor} px` },
  { ajuste: 'alpha', rotulo: 'Opacidade', de: 20, ate: 96, escrever: valor => `${valor}%` },
  { ajuste: 'tilt', rotulo: 'Inclinação 3D', de: 0, ate: 16, escrever: ouDesligada('°') },
]

export const marcacaoDosAjustes = () => html`
  <section class="ws-vidro" role="dialog" aria-label="Ajustar o vidro" hidden>
    <h2 class="titulo">Vidro</h2>
    ${CONTROLES.map(
      ({ ajuste, rotulo, de, ate }) => html`
        <label>${rotulo}<output></output><input type="range" min="${de}" max="${ate}" step="1" data-ajuste="${ajuste}" /></label>`,
    )}
    <button class="botao quieto" type="button">${svgDoIcone('refresh', 15)}Padrão</button>
  </section>`

export function ligarAjustesDoVidro(espaco: HTMLElement, botao: HTMLElement) {
  const popover = espaco.querySelector<HTMLElement>('.ws-vidro')!
  const ajustes = { ...VIDRO_PADRAO, ...objeto(objetoDoJson(lerGuardado(CHAVE) ?? '')) }
  const doEspaco = vidroLiquido(espaco, {
    cssVar: '--lg-ws',
    bevel: 34,
    scale: 70,
    blur: 0.6 * ajustes.blur,
    chroma: 0.1,
  })
  const barras = [
    { seletor: '.ws-topo', bevel: 16, blur: 2 },
    { seletor: '.ws-trilho', bevel: 16, blur: 2 },
    { seletor: '.ws-baixo', bevel: 14, blur: 2 },
    { seletor: '.ws-vidro', bevel: 16, blur: 3 },
  ].map(({ seletor, ...opcoes }) =>
    vidroLiquido(espaco.querySelector<HTMLElement>(seletor)!, { ...opcoes, scale: ajustes.refr }),
  )
  const controle = (ajuste: Ajuste) => popover.querySelector<HTMLInputElement>(`[data-ajuste="${ajuste}"]`)!

  function aplicar() {
    const { blur, alpha, tilt, refr } = ajustes
    doEspaco.set({ blur: 0.6 * blur })
    for (const barra of barras) barra.set({ scale: refr })
    espaco.style.setProperty('--ws-blur', `${blur}px`)
    espaco.style.setProperty('--ws-alpha', String(alpha / 100))
    mudarInclinacao(tilt)
    for (const { ajuste, escrever } of CONTROLES) {
      controle(ajuste).value = String(ajustes[ajuste])
      controle(ajuste).previousElementSibling!.textContent = escrever(ajustes[ajuste])
    }
    guardar(CHAVE, JSON.stringify(ajustes))
  }

  const abrir = (aberto: boolean) => {
    popover.hidden = !aberto
    botao.ariaExpanded = String(aberto)
  }
  botao.addEventListener('click', () => abrir(Boolean(popover.hidden)))
  popover.addEventListener('input', ({ target }) => {
    const { dataset, value } = target as HTMLInputElement
    ajustes[dataset.ajuste as Ajuste] = Number(value)
    aplicar()
  })
  popover.querySelector('button')!.addEventListener('click', () => {
    Object.assign(ajustes, VIDRO_PADRAO)
    aplicar()
  })
  espaco.addEventListener('pointerdown', ({ target }) => {
    if (!popover.contains(target as Node) && !botao.contains(target as Node)) abrir(false)
  })
  aplicar()
  return { aberto: () => !popover.hidden, fechar: () => abrir(false) }
}
