import type { CartaoDoPainel, Serie } from '../../../financeiro/mensagens.ts'
import { elemento, html, montar } from '../../comum/html.ts'
import { contarAte } from '../figuras/contar-ate.ts'
import { diaDaSerie } from '../figuras/dias.ts'
import { miniGrafico } from '../figuras/mini-grafico.ts'
import { formatarExato, numeroOuNulo, SEM_LEITURA } from '../figuras/numeros.ts'
import { variacaoPorExtenso } from './cartao.ts'

type Detalhe = NonNullable<CartaoDoPainel['detalhe']>
type Grafico = Serie & { formato?: string }

const FRASES = {
  semLinhas: 'Nada no período.',
  semDetalhe: 'Esta área ainda não tem detalhe além do número do cartão.',
}

function montarIndicadores(kpis: NonNullable<Detalhe['kpis']>) {
  const blocos = kpis.map(({ rotulo, valor, formato, nota }) => {
    const bloco = montar(html`
      <div><dt>${rotulo}</dt><dd><span class="figura"></span>${nota && html`<small>${nota}</small>`}</dd></div>`)
    const figura = bloco.querySelector<HTMLElement>('.figura')!
    const formatar = (v: unknown) => formatarExato(v, formato)
    if (typeof valor === 'number') contarAte(figura, valor, formatar)
    else figura.textContent = formatar(valor)
    figura.classList.toggle('texto', numeroOuNulo(valor) === null && figura.textContent !== SEM_LEITURA)
    return bloco
  })
  return elemento('dl', 'pd-kpis', ...(blocos as Node[]))
}

function montarGrafico(serie: Grafico) {
  const { titulo, inicio, formato, valores = [] } = serie
  const numeros = valores.map(numeroOuNulo).filter(valor => valor !== null)
  const maximo = numeros.length ? Math.max(...numeros) : 0
  const figura = montar(html`
    <figure>
      <figcaption>${titulo}</figcaption>
      <p class="eixo">
        <span>${diaDaSerie(inicio, 0)}</span>
        <span>máx. ${formatarExato(maximo, formato)}</span>
        <span>${diaDaSerie(inicio, valores.length - 1)}</span>
      </p>
    </figure>`)
  const medidas = { W: 600, H: 120, P: 4 }
  const grafico = miniGrafico({ ...serie, rotulo: titulo }, { ...medidas, labels: true, formato, teclado: figura })
  if (grafico) {
    figura.tabIndex = 0
    figura.role = 'group'
    figura.ariaLabel = grafico.ariaLabel
    figura.querySelector('.eixo')!.before(grafico)
  }
  return figura
}

function marcacaoDaTabela({
  titulo,
  colunas = [],
  alinhar = [],
  linhas = [],
}: NonNullable<Detalhe['tabelas']>[number]) {
  const classe = (coluna: number) => alinhar[coluna] === 'r' && 'n'
  return html`
    <section>
      <h4>${titulo}</h4>
      <table class="tabela">
        <thead><tr>${colunas.map((coluna, i) => html`<th class="${classe(i)}" scope="col">${coluna}</th>`)}</tr></thead>
        <tbody>
          ${linhas.map(linha => html`<tr>${linha.map((celula, i) => html`<td class="${classe(i)}">${celula}</td>`)}</tr>`)}
          ${!linhas.length && html`<tr><td colspan="${Math.max(1, colunas.length)}">${FRASES.semLinhas}</td></tr>`}
        </tbody>
      </table>
    </section>`
}

/** Where the card's goal stands, in its own words: "da meta do mês: 3.918 de 4.500". */
function progressoPorExtenso({ valor, formato, progresso }: CartaoDoPainel) {
  const { atual, alvo, rotulo } = progresso ?? {}
  if (!alvo) return undefined
  // it may count something else than the card
  const [feito, meta] = [atual, alvo].map(numero => formatarExato(numero, atual === valor ? formato : undefined))
  return `${rotulo ? `${rotulo}: ` : ''}${feito} de ${meta}`
}

/** Under a heading with its name the figure goes by its unit; "x" or "/10" only goes with the name. */
function rotuloDaFigura({ rotulo = '', unidade }: CartaoDoPainel) {
  if (!unidade) return rotulo
  return /\p{L}{3}/u.test(unidade) ? unidade : `${rotulo} (${unidade})`
}

/** What the person's Claude sent of an area: all of it, also what the card cuts off or has no room for. */
function detalheDoCartao(cartao: CartaoDoPainel) {
  const { rotulo, valor = null, formato, linhas = [], serie } = cartao
  return {
    kpis: [{ rotulo: rotuloDaFigura(cartao), valor, formato, nota: variacaoPorExtenso(cartao) }, ...linhas],
    graficos:
      serie && miniGrafico(serie) ? [{ ...serie, titulo: serie.titulo || serie.rotulo || rotulo, formato }] : [],
    tabelas: [],
    notas: [progressoPorExtenso(cartao)].filter(nota => nota !== undefined),
  }
}

/** All that is known of a card's area: its key figures, charts, tables and notes, and where they come from. */
export function corpoDoDetalhe(cartao: CartaoDoPainel) {
  const { aviso, cor, detalhe = detalheDoCartao(cartao) } = cartao
  const { kpis, graficos, tabelas } = detalhe
  const notas = [...(detalhe.notas ?? []), ...(aviso ? [aviso] : [])]
  const partes = [
    kpis?.length && montarIndicadores(kpis),
    graficos?.length && elemento('div', 'pd-graficos', ...graficos.map(montarGrafico)),
    tabelas?.length && montar(html`<div class="pd-tabelas">${tabelas.map(marcacaoDaTabela)}</div>`),
    notas.length && montar(html`<ul class="pd-notas">${notas.map(nota => html`<li>${nota}</li>`)}</ul>`),
    cartao.fonte && elemento('p', 'miudo', `Fonte: ${cartao.fonte}`),
  ].filter(parte => parte instanceof HTMLElement)
  const corpo = elemento('div', 'pd-detalhe', ...(partes.length ? partes : [elemento('p', 'miudo', FRASES.semDetalhe)]))
  if (cor) corpo.style.setProperty('--c', cor)
  return corpo
}
