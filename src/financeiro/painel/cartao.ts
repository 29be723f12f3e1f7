import { CARTAO } from '../../negocio/palavras.ts'
import { dataValida } from '../dinheiro-datas.ts'
import {
  ErroPainel,
  exigirTexto,
  type Figura,
  type Formato,
  lerCampos,
  lerCor,
  lerFigura,
  lerFormato,
  lerLista,
  lerTexto,
  semAusentes,
} from './campos.ts'

const LADOS = ['esquerda', 'direita', 'topo'] as const
const SERIES = CARTAO.serie

export interface Cartao {
  id: string
  rotulo: string
  valor: Figura
  formato: Formato
  unidade: string
  conta?: string
  periodo?: string
  fonte?: string
  aviso?: string
  cor?: string
  lado?: (typeof LADOS)[number]
  variacao?: { valor: number; rotulo: string }
  linhas?: { rotulo: string; valor: Figura | string; formato?: Formato }[]
  /** One point per day. */
  serie?: { tipo: (typeof SERIES)[number]; rotulo: string; valores: Figura[]; inicio: string }
  progresso?: { atual: number; alvo: number; rotulo: string }
}

export interface Remocao {
  id: string
  remover: true
}

const CAMPOS_CARTAO = [
  'id',
  'remover',
  'rotulo',
  'conta',
  'valor',
  'formato',
  'unidade',
  'variacao',
  'linhas',
  'serie',
  'progresso',
  'periodo',
  'fonte',
  'aviso',
  'cor',
  'lado',
]
const LIMITE_LINHAS = 6
const LIMITE_PONTOS = 400

const FRASES = {
  id: '.id precisa ser curto, em minúsculas, com letras, números e hífen (ex.: receita, vendas, instagram).',
  semValor: '.valor é obrigatório: o número lido, ou null se a fonte não pôde ser lida.',
  lado: ' precisa ser esquerda, direita ou topo.',
  pontos: '.valores precisa de pelo menos dois pontos.',
  inicio: '.inicio precisa ser a data do primeiro ponto (AAAA-MM-DD).',
  tipo: '.tipo precisa ser linha ou barras.',
  progresso: ' precisa de "atual" e de "alvo" maior que zero.',
}

function lerLado(valor: unknown, onde: string) {
  const lado = LADOS.find(l => l === valor)
  if (!lado) throw new ErroPainel(onde + FRASES.lado)
  return lado
}

function lerVariacao(valor: unknown, onde: string, ignorados: string[]) {
  if (valor === null) return undefined
  const campos = lerCampos(valor, onde, ['valor', 'rotulo'], ignorados)
  const diferenca = lerFigura(campos.valor, `${onde}.valor`)
  return diferenca === null ? undefined : { valor: diferenca, rotulo: lerTexto(campos.rotulo, `${onde}.rotulo`, 60) }
}

function lerLinha(linha: unknown, onde: string, ignorados: string[]) {
  const { valor = null, rotulo, formato } = lerCampos(linha, onde, ['rotulo', 'valor', 'formato'], ignorados)
  const lido = typeof valor === 'string' ? lerTexto(valor, `${onde}.valor`, 40) : lerFigura(valor, `${onde}.valor`)
  return {
    rotulo: exigirTexto(rotulo, `${onde}.rotulo`, 60),
    valor: lido,
    ...(formato !== undefined && { formato: lerFormato(formato, `${onde}.formato`) }),
  }
}

function lerSerie(valor: unknown, onde: string, ignorados: string[]) {
  if (valor === null) return undefined
  const campos = lerCampos(valor, onde, ['tipo', 'rotulo', 'valores', 'inicio'], ignorados)
  const valores = lerLista(campos.valores, `${onde}.valores`, LIMITE_PONTOS, lerFigura)
  if (valores.length < 2) throw new ErroPainel(onde + FRASES.pontos)
  const { inicio } = campos
  if (!dataValida(inicio)) throw new ErroPainel(onde + FRASES.inicio)
  const tipo = campos.tipo === undefined ? 'linha' : SERIES.find(s => s === campos.tipo)
  if (!tipo) throw new ErroPainel(onde + FRASES.tipo)
  return { tipo, rotulo: lerTexto(campos.rotulo, `${onde}.rotulo`, 80), valores, inicio }
}

function lerProgresso(valor: unknown, onde: string, ignorados: string[]) {
  if (valor === null) return undefined
  const campos = lerCampos(valor, onde, ['atual', 'alvo', 'rotulo'], ignorados)
  const atual = lerFigura(campos.atual ?? null, `${onde}.atual`)
  const alvo = lerFigura(campos.alvo ?? null, `${onde}.alvo`)
  if (atual === null || alvo === null || alvo <= 0) throw new ErroPainel(onde + FRASES.progresso)
  return { atual, alvo, rotulo: lerTexto(campos.rotulo, `${onde}.rotulo`, 80) }
}

export function lerCartao(valor: unknown, onde: string, ignorados: string[]): Cartao | Remocao {
  const campos = lerCampos(valor, onde, CAMPOS_CARTAO, ignorados)
  const { id } = campos
  if (typeof id !== 'string' || !/^[a-z0-9][a-z0-9-]{0,39}$/.test(id)) throw new ErroPainel(onde + FRASES.id)
  if (campos.remover === true) return { id, remover: true }
  if (campos.valor === undefined) throw new ErroPainel(onde + FRASES.semValor)
  const texto = (chave: string, limite: number) => lerTexto(campos[chave], `${onde}.${chave}`, limite)
  const seVeio = <T>(chave: string, ler: (valor: unknown, onde: string, ignorados: string[]) => T) =>
    campos[chave] === undefined ? undefined : ler(campos[chave], `${onde}.${chave}`, ignorados)
  return semAusentes({
    id,
    rotulo: exigirTexto(campos.rotulo, `${onde}.rotulo`, 60),
    valor: lerFigura(campos.valor, `${onde}.valor`),
    formato: lerFormato(campos.formato, `${onde}.formato`),
    unidade: texto('unidade', 40),
    conta: texto('conta', 80) || undefined,
    periodo: texto('periodo', 60) || undefined,
    fonte: texto('fonte', 120) || undefined,
    aviso: texto('aviso', 160) || undefined,
    cor: seVeio('cor', lerCor),
    lado: seVeio('lado', lerLado),
    variacao: seVeio('variacao', lerVariacao),
    linhas: seVeio('linhas', (linhas, p) => lerLista(linhas, p, LIMITE_LINHAS, (l, q) => lerLinha(l, q, ignorados))),
    serie: seVeio('serie', lerSerie),
    progresso: seVeio('progresso', lerProgresso),
  })
}
