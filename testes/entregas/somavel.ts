// What a column's name says of its figures.
import { emPalavras } from '../../src/negocio/texto.ts'

const comecoDePalavra = (...comecos: string[]) => new RegExp(`\\b(?:${comecos.join('|')})`)

/** They count something, or are money in whole numbers; any other whole numbers may be codes, ages or telephones. */
const CONTA = comecoDePalavra(
  'qtde?\\b|qty|quant(?:idade|[oa]s)?\\b|unidades|units|pecas|itens|items|estoque|total|numero de|n de',
  'vendas|vendid[ao]s|sales|pedidos|orders|compras|purchases|reembolsos|assinaturas|ingressos|vagas',
  'clique|click|impr(?:ess|\\b)|visualiza|views|visitas|visits|sess(?:oes|ions)|acessos|downloads|leads|convers(?:oes|ions)',
  'resultados|results|curtidas|comentarios|compartilhamentos|salvamentos|mensagens|inscri|matriculas|cadastros|nov[ao]s',
  'alun[ao]s|participantes|presencas|faltas|aulas|horas|minutos',
  'valor|amount|faturamento|receita|revenue|lucro|despesa|custo|cost|gasto|spen[dt]|investi|comiss|imposto|desconto|frete',
  'entradas?\\b|saidas?\\b|creditos?\\b|debitos?\\b|bruto|gross|liquido|net\\b|pago|recebido|tarifa|taxas\\b|fees?\\b',
)
const MES =
  /^(?:jan(?:eiro)?|fev(?:ereiro)?|mar(?:co)?|abr(?:il)?|maio?|jun(?:ho)?|jul(?:ho)?|ago(?:sto)?|set(?:embro)?|out(?:ubro)?|nov(?:embro)?|dez(?:embro)?)(?: \d+)?$/

/** What stands at one moment, or for one of several: the sum of two balances, prices, rates or grades says nothing. */
const NAO_SOMA = comecoDePalavra(
  'sa?ldo|balance|preco(?!.* total)|price|unitari|unit\\b|medi[ao]s?\\b|average|avg|ticket|por\\b|per\\b|cotacao',
  'taxa d(?!e (?:entrega|servico|matricula))|aliquota|juros a[om]?\\b|cambio|acumulad|hora aula|valor (?:d[ao] )?hora|rate\\b|percent|porcent|margem|indice|cp[acilmv]\\b|ctr\\b|roas\\b|roi\\b|cac\\b|ltv\\b|nps\\b',
  'frequen|alcance|reach|seguidores|followers|notas?\\b(?! fisca)|avaliac|score|de \\d+ a \\d|posicao|position|ranking|idade|altura',
)
/** "Custo / conv." and "R$/hora", but neither "Entrada/Saída" nor "Data/hora". */
const POR_UNIDADE = /(?:custo|cost|valor|value|pre[çc]o|vendas|conv\.|r\$) ?\/ ?\p{L}/iu
const CODIGO = /^(?:cod\w*|id)\b/

/** "soma" adds up; "figura" is read as a number, but never added; null: its cells decide. */
export function especieDe(nome: string) {
  const palavras = emPalavras(nome)
  if (nome.includes('%') || POR_UNIDADE.test(nome) || NAO_SOMA.test(palavras)) return 'figura'
  return !CODIGO.test(palavras) && (CONTA.test(palavras) || MES.test(palavras)) ? 'soma' : null
}
