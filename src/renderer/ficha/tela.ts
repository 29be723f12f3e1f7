import { limpoDaFicha } from '../../negocio/limpeza.ts'
import { ehNumero } from '../../negocio/numeros.ts'
import { ehObjeto, lista, objeto } from '../../negocio/texto.ts'
import { HORA, ID_SIMPLES, MAX_NAO_MEXER, MAX_PESSOAS, MAX_QUAIS } from '../../operacao/instancia/limites.ts'
import { type Ferramenta, type Pessoa, USOS, type Uso } from '../../operacao/instancia/tipos.ts'
import { reais } from './dinheiro.ts'

// What the fields of the window hold: nearly the form, in the shape that the screen needs.

export const TETOS = ['nao', 'ate', 'naosei'] as const
export type Teto = (typeof TETOS)[number]
const MAX_CANAIS = 8

export interface FrenteNaTela {
  /** Empty while the person has not answered. */
  usa: Uso | ''
  /** The marked tools. */
  quais: Ferramenta[]
  /** The tool written by hand. */
  outra: string
}

export interface Tela {
  negocio: {
    nome: string
    oQueVende: string
    paraQuem: string
    modelo: string
    comoVende: string[]
    ticket: string
    site: string
    cidade: string
    uf: string
    /** Carried along: the window has no control for it. */
    cor: string
  }
  estagio: string
  soEu: boolean
  /** Never empty. */
  pessoas: Pessoa[]
  ferramentas: Record<string, FrenteNaTela>
  limites: {
    teto: Teto
    /** As typed. */
    tetoValor: string
    qualquerHorario: boolean
    inicio: string
    fim: string
    /** Never empty. */
    naoMexer: string[]
    avisarNome: string
    avisarCanal: string
    observacoes: string
    voz: boolean
  }
}

/** A text as the person is typing it. */
const cru = (valor: unknown, maximo: number) => (typeof valor === 'string' ? valor.slice(0, maximo) : '')
const umDe = <T extends string>(opcoes: readonly T[], valor: unknown) => opcoes.find(opcao => opcao === valor)
const idSimples = (valor: unknown): valor is string => typeof valor === 'string' && ID_SIMPLES.test(valor)
const hora = (valor: unknown, padrao: string) => (typeof valor === 'string' && HORA.test(valor) ? valor : padrao)

function arrumarPessoa(valor: unknown): Pessoa {
  const { nome, papel, cuida } = objeto(valor)
  return { nome: cru(nome, 60), papel: cru(papel, 60), cuida: cru(cuida, 120) }
}

function arrumarFrente(valor: unknown): FrenteNaTela {
  const { usa, quais, outra } = objeto(valor)
  const ferramentas = lista(quais)
    .map(objeto)
    .map(({ id, nome }) => ({ id: idSimples(id) ? id : null, nome: limpoDaFicha(nome, 60) }))
    .filter(({ nome }) => nome)
  return { usa: umDe(USOS, usa) ?? '', quais: ferramentas.slice(0, MAX_QUAIS), outra: cru(outra, 60) }
}

/** At least one row for the person to write in. */
const comUma = <T>(linhas: T[], vazia: T) => (linhas.length ? linhas : [vazia])

/** A screen from anything, such as a draft of any age: what does not fit is as on an empty one. */
export function arrumarTela(valor?: unknown): Tela {
  const dados = objeto(valor)
  const negocio = objeto(dados.negocio)
  const limites = objeto(dados.limites)
  const respostas = Object.entries(objeto(dados.ferramentas)).filter(([frente]) => idSimples(frente))
  return {
    negocio: {
      nome: cru(negocio.nome, 80),
      oQueVende: cru(negocio.oQueVende, 240),
      paraQuem: cru(negocio.paraQuem, 240),
      modelo: cru(negocio.modelo, 40),
      comoVende: [...new Set(lista(negocio.comoVende).filter(idSimples))].slice(0, MAX_CANAIS),
      ticket: cru(negocio.ticket, 60),
      site: cru(negocio.site, 200),
      cidade: cru(negocio.cidade, 80),
      uf: cru(negocio.uf, 2),
      cor: cru(negocio.cor, 7),
    },
    estagio: cru(dados.estagio, 40),
    soEu: dados.soEu === true,
    pessoas: comUma(lista(dados.pessoas).slice(0, MAX_PESSOAS).map(arrumarPessoa), arrumarPessoa(null)),
    ferramentas: Object.fromEntries(respostas.map(([frente, resposta]) => [frente, arrumarFrente(resposta)])),
    limites: {
      teto: umDe(TETOS, limites.teto) ?? 'naosei',
      tetoValor: cru(limites.tetoValor, 14),
      qualquerHorario: limites.qualquerHorario === true,
      inicio: hora(limites.inicio, '08:00'),
      fim: hora(limites.fim, '20:00'),
      naoMexer: comUma(
        lista(limites.naoMexer)
          .slice(0, MAX_NAO_MEXER)
          .map(linha => cru(linha, 120)),
        '',
      ),
      avisarNome: cru(limites.avisarNome, 60),
      avisarCanal: cru(limites.avisarCanal, 80),
      observacoes: cru(limites.observacoes, 400),
      voz: limites.voz === true,
    },
  }
}

/** The first tool that the person wrote by hand goes back to the field where it was written. */
function frenteDaFicha(valor: unknown) {
  const { usa, quais } = objeto(valor)
  const ferramentas = lista(quais).filter(ehObjeto)
  const aMao = ferramentas.find(({ id }) => typeof id !== 'string')
  return { usa, quais: ferramentas.filter(ferramenta => ferramenta !== aMao), outra: aMao?.nome }
}

function tetoDaFicha(tetoMensal: unknown) {
  if (tetoMensal === 0) return { teto: 'nao' }
  return ehNumero(tetoMensal) && tetoMensal > 0 ? { teto: 'ate', tetoValor: reais(tetoMensal) } : { teto: 'naosei' }
}

/** The screen of a stored form, or of what the app suggests while there is none. */
export function telaDaFicha(ficha?: unknown): Tela {
  const dados = objeto(ficha)
  const limites = objeto(dados.limites)
  const { inicio, fim } = objeto(limites.horario)
  const { nome, canal } = objeto(limites.avisar)
  const respostas = Object.entries(objeto(dados.ferramentas))
  return arrumarTela({
    ...dados,
    ferramentas: Object.fromEntries(respostas.map(([frente, resposta]) => [frente, frenteDaFicha(resposta)])),
    limites: {
      ...limites,
      ...tetoDaFicha(limites.tetoMensal),
      // a suggestion says nothing of the time, a stored form without one means any
      qualquerHorario: limites.horario === null,
      inicio,
      fim,
      avisarNome: nome,
      avisarCanal: canal,
    },
  })
}
