import { html } from '../../comum/html.ts'

export interface Selo {
  texto: string
  tom: string
}

export const selo = ({ texto, tom }: Selo) => html`<span class="selo" data-tom="${tom}">${texto}</span>`
