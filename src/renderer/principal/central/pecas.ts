import { html, type Marcacao } from '../../comum/html.ts'
import { icone, type NomeDeIcone } from '../../comum/icones.ts'
import type { Acao } from './acoes.ts'
import type { EstadoDaCentral } from './estado.ts'

/** These change the company itself: a demonstration, in which nothing is real, must not. */
const SO_DE_VERDADE: (Acao | null)[] = [
  'escolher',
  'pular',
  'trazer-marca',
  'trazer-da-lista',
  'esquecer-marca',
  'desligar-marca',
  'escolher-logo',
]

interface Botao {
  /** Tells the button from all others of the Central: the focus stays on it when it is drawn anew. */
  foco: string
  acao: Acao | null
  /** What the action needs to know. */
  valor?: string
  texto?: string
  /** What stands in it instead of a text. */
  dentro?: Marcacao
  icone?: NomeDeIcone
  classe?: string
  dica?: string | false
  /** For an icon without a text. */
  nome?: string
  tom?: string
  desligado?: boolean
}

const atributo = (nome: string, valor: string | boolean | undefined) =>
  valor !== undefined && valor !== '' && valor !== false && html` ${nome}="${valor === true ? '' : valor}"`

/** A button that does one of the Central's actions. While its request runs it turns, and takes no second click. */
export function botao(
  { ocupados, copia }: Pick<EstadoDaCentral, 'ocupados' | 'copia'>,
  { foco, acao, classe = 'botao', ...resto }: Botao,
) {
  const ocupado = ocupados.has(foco)
  const emDemo = copia !== null && SO_DE_VERDADE.includes(acao)
  const desenho = resto.icone && (ocupado ? html`<i class="rodinha"></i>` : icone(resto.icone, resto.texto ? 15 : 17))
  return html`<button type="button" class="${classe}" data-foco="${foco}"${[
    atributo('data-acao', acao ?? ''),
    atributo('data-valor', resto.valor),
    atributo('data-tom', resto.tom),
    atributo('title', emDemo ? 'Na demonstração, nada muda de verdade.' : resto.dica),
    atributo('aria-label', resto.nome),
    atributo('aria-busy', ocupado && 'true'),
    atributo('disabled', ocupado || emDemo || resto.desligado),
  ]}>${desenho}${resto.dentro ?? (resto.texto && html`<span>${resto.texto}</span>`)}</button>`
}

interface Faixa {
  tom: string
  icone: NomeDeIcone
  /** The first part stands out. */
  diz: readonly [string, string]
}

/** The state of the whole screen, with its way out. */
export const faixa = ({ tom, icone: nome, diz: [forte, resto] }: Faixa, saida: Marcacao) => html`
  <div class="faixa" data-faixa="${nome}" data-tom="${tom}">
    ${icone(nome, 17)}<span><b>${forte}</b> ${resto}</span>${saida}
  </div>`
