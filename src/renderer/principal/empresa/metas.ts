import { elemento, html, montar } from '../../comum/html.ts'
import { COR_PADRAO } from '../../comum/tintas.ts'
import { dadosDaEdicao } from '../edicao.ts'
import { formatarNumero, fracao, numeroOuNulo, porCentoInteiro } from '../figuras/numeros.ts'
import type { Meta } from './bloco.ts'
import { cabecalhoDeCartao, cartao } from './pecas.ts'

const SEM_METAS = 'Ainda não há metas aqui. Peça ao seu Claude: "leve as minhas metas para o painel".'

/** The edition names its units only in the plural. */
const umaSo = (muitas: string) => muitas.replace(/ões$/, 'ão').replace(/s$/, '')

/** How far the goal is: "faltam 11 vendas para a meta". */
function situacaoDaMeta(feito: number, { rotulo = '', alvo = 0, minimo, formato }: Meta) {
  if (feito >= alvo) return 'meta batida'
  const { metaVendas, metaLigacoes } = dadosDaEdicao.rotulos
  const contavel = formato !== 'brl' && formato !== 'pct'
  const unidade = contavel && [metaVendas, metaLigacoes].find(palavra => palavra && rotulo.includes(palavra))
  const abaixoDoMinimo = typeof minimo === 'number' && minimo > feito
  const falta = (abaixoDoMinimo ? minimo : alvo) - feito
  const uma = falta < 2
  const oQue = unidade ? ` ${uma ? umaSo(unidade) : unidade}` : ''
  return `${uma ? 'falta' : 'faltam'} ${formatarNumero(falta, formato)}${oQue} para ${abaixoDoMinimo ? 'o mínimo' : 'a meta'}`
}

function montarMeta(meta: Meta) {
  const { rotulo, atual, alvo = 0, minimo, formato, cor } = meta
  const numero = (valor: unknown) => formatarNumero(valor, formato)
  const feito = numeroOuNulo(atual)
  const parte = 100 * fracao(feito ?? 0, alvo)
  const comMinimo = typeof minimo === 'number' && minimo < alvo
  return montar(html`
    <div class="ws-meta">
      <p><b>${rotulo}</b><span class="de">${numero(atual)} de ${comMinimo && `${numero(minimo)} a `}${numero(alvo)}</span></p>
      <div>
        <div class="trilho" role="progressbar" aria-label="${rotulo}" aria-valuemin="0" aria-valuemax="100"
          ${feito !== null && html`aria-valuenow="${Math.round(parte)}"`}><i style="width: ${parte}%; --c: ${cor || COR_PADRAO}"></i></div>
        ${comMinimo && html`<i class="minimo" style="left: ${100 * fracao(minimo, alvo)}%" title="mínimo ${numero(minimo)}"></i>`}
      </div>
      <p class="miudo">${feito === null ? 'sem número ainda' : `${porCentoInteiro(parte)} · ${situacaoDaMeta(feito, meta)}`}</p>
    </div>`)
}

export function cartaoDeMetas(metas: Meta[], titulo: string, linha: string) {
  const topo = cabecalhoDeCartao(titulo, linha, 'flag', '#D4A017')
  if (!metas.length) return cartao('', topo, elemento('p', 'ws-nada', SEM_METAS))
  return cartao('', topo, elemento('div', 'ws-metas', ...metas.map(montarMeta)))
}
