import { limpoDaFicha } from '../../negocio/limpeza.ts'
import { corHex } from '../../negocio/texto.ts'
import { LETRAS, lerTextos, pessoasEscritas } from '../../operacao/instancia/campos.ts'
import { FALTA_O_NOME, ferramentasDemais, ID_SIMPLES, MAX_QUAIS } from '../../operacao/instancia/limites.ts'
import type { Ferramenta, Ficha } from '../../operacao/instancia/tipos.ts'
import { lerTeto } from './dinheiro.ts'
import { arrumarTela, type FrenteNaTela, type Tela } from './tela.ts'

export const NOMES_DOS_PASSOS = ['O negócio', 'O momento', 'As pessoas', 'As ferramentas', 'Os limites'] as const

interface Opcao {
  id: string
  titulo: string
}

/** What the app offers to choose from. */
export interface Listas {
  /** The work fronts, in the order of the screen. */
  frentes?: readonly Opcao[]
  opcoes?: { modelos?: readonly Opcao[]; estagios?: readonly Opcao[]; comoVende?: readonly Opcao[] }
}

interface ErroDePreenchimento {
  /** Index of the step. */
  passo: number
  /** The field, or the front. */
  campo: string
  mensagem: string
}

const HORARIO_IGUAL = 'O começo e o fim do horário estão iguais. Mude um deles ou marque "Qualquer horário".'

/** "A, B e C", "A, B, C e mais 2". Without `comE` for names that have an "e" of their own. */
export function emLista(itens: readonly string[], max = 3, comE = true) {
  const vistos = itens.slice(0, max)
  const sobram = itens.length - vistos.length
  if (sobram) return `${vistos.join(', ')} e mais ${sobram}`
  if (!comE || vistos.length < 2) return vistos.join(', ')
  return `${vistos.slice(0, -1).join(', ')} e ${vistos.at(-1)}`
}

export const temUf = (uf: string) => /^[A-Z]{2}$/.test(uf)
/** A choice that the app offers, or none. Without a list from the app nothing is known to be wrong. */
const oferecida = <Id extends string>(id: string, opcoes?: readonly Opcao[]) =>
  (!opcoes || opcoes.some(opcao => opcao.id === id) ? id : '') as Id | ''

/** What the window sends: the app adds the version, and no colour means the one that the company has. */
interface FichaEnviada extends Omit<Ficha, 'versao' | 'negocio'> {
  negocio: Omit<Ficha['negocio'], 'cor'> & { cor?: string }
}

function negocioDaTela({ negocio }: Tela, { opcoes }: Listas): FichaEnviada['negocio'] {
  const cor = corHex(negocio.cor)
  return {
    ...lerTextos(LETRAS.negocio, negocio, limpoDaFicha),
    modelo: oferecida(negocio.modelo, opcoes?.modelos),
    comoVende: negocio.comoVende.flatMap(canal => oferecida(canal, opcoes?.comoVende) || []),
    uf: temUf(negocio.uf) ? negocio.uf : '',
    ...(cor && { cor }),
  }
}

/** The marked tools and the one written by hand, each name once. */
function quaisDaFrente({ usa, quais, outra }: FrenteNaTela): Ferramenta[] {
  if (usa !== 'sim') return []
  const porNome = new Map<string, Ferramenta>()
  for (const ferramenta of [...quais, { id: null, nome: limpoDaFicha(outra, LETRAS.ferramenta) }]) {
    const chave = ferramenta.nome.toLowerCase()
    if (chave && !porNome.has(chave)) porNome.set(chave, ferramenta)
  }
  return [...porNome.values()]
}

/** The monthly ceiling that the person chose: 0 for no spending, null while there is none. */
export const tetoDaTela = ({ limites: { teto, tetoValor } }: Tela) =>
  teto === 'ate' ? lerTeto(tetoValor) : { valor: teto === 'nao' ? 0 : null, erro: null }

/** The form as it is sent to the app, and the first thing that the person has to mend before. */
export function montarFicha(escrita: Tela, { frentes = [], opcoes }: Listas = {}) {
  const tela = arrumarTela(escrita)
  const erros: ErroDePreenchimento[] = []

  const negocio = negocioDaTela(tela, { opcoes })
  if (!negocio.nome) erros.push({ passo: 0, campo: 'nome', mensagem: FALTA_O_NOME })

  const ferramentas = Object.fromEntries(
    frentes
      .filter(({ id }) => ID_SIMPLES.test(id))
      .map(({ id, titulo }) => {
        const resposta = tela.ferramentas[id]
        const quais = resposta ? quaisDaFrente(resposta) : []
        if (quais.length > MAX_QUAIS)
          erros.push({ passo: 3, campo: id, mensagem: ferramentasDemais(limpoDaFicha(titulo, 60)) })
        return [id, { usa: resposta?.usa || 'naosei', quais }]
      }),
  )

  const { qualquerHorario, inicio, fim, naoMexer, avisarNome, avisarCanal, voz } = tela.limites
  const teto = tetoDaTela(tela)
  if (teto.erro) erros.push({ passo: 4, campo: 'teto', mensagem: teto.erro })
  if (!qualquerHorario && inicio === fim) erros.push({ passo: 4, campo: 'horario', mensagem: HORARIO_IGUAL })

  const ficha: FichaEnviada = {
    negocio,
    estagio: oferecida(tela.estagio, opcoes?.estagios),
    soEu: tela.soEu,
    pessoas: tela.soEu ? [] : pessoasEscritas(tela.pessoas),
    ferramentas,
    limites: {
      tetoMensal: teto.valor,
      horario: qualquerHorario ? null : { inicio, fim },
      naoMexer: naoMexer.map(linha => limpoDaFicha(linha, LETRAS.naoMexer)).filter(Boolean),
      avisar: lerTextos(LETRAS.avisar, { nome: avisarNome, canal: avisarCanal }, limpoDaFicha),
      ...lerTextos(LETRAS.limites, tela.limites, limpoDaFicha),
      voz,
    },
  }
  return { ficha, erro: erros[0] ?? null }
}

/** Words of the app's refusals, in the order in which they are looked for. */
const PALAVRAS: [passo: number, palavras: string[]][] = [
  [4, ['teto', 'horário', 'não é para mexer']],
  [3, ['ferramentas']],
  [2, ['equipe', 'pessoas']],
  [1, ['estágio']],
  [0, ['nome da empresa', 'como você vende', 'sigla', 'tipo de negócio', 'a cor ']],
]

/** The step whose field a refusal of the app speaks of, or -1. */
export function passoDoErro(mensagem: string) {
  const frase = mensagem.toLowerCase()
  return PALAVRAS.find(([, palavras]) => palavras.some(palavra => frase.includes(palavra)))?.[0] ?? -1
}
