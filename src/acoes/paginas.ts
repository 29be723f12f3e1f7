import { ErroFerramenta } from '../negocio/erro.ts'
import { type Acao, type Contexto, SEM_FERRAMENTA } from './chamada.ts'

const SO_PREPARA =
  'Nesta empresa o seu Claude prepara e a pessoa executa: ele não coloca páginas no ar. A página continua pronta na pasta do negócio.'
const PAUSADA =
  'As ações desta empresa estão pausadas pela pessoa. A página continua pronta na pasta do negócio e não foi ao ar: publique quando a pausa sair.'

const NO_AR =
  '. Abra o link e confira que ela aparece como devia; se algo estiver errado, tire do ar com pagina_despublicar. Marque a solução do site em solucao_marcar, com o link. É este o endereço que vai nos anúncios, nos formulários e nas mensagens.'
const CONFIRMADA = 'O servidor do app demorou a responder, e o app confirmou na lista dele que a página subiu.'
const NAO_ANOTADA = 'O app não conseguiu anotar a página no arquivo desta empresa; ela está no ar mesmo assim.'
const FORA_DO_AR = '. Os arquivos dela continuam na pasta do negócio: dá para publicar de novo depois.'

/** What the app has already done about a page, and so what is left for the Claude to tell. */
interface Contada {
  registrada: boolean
  avisada: boolean
}

function depoisDePublicar({ registrada, avisada }: Contada) {
  if (registrada && avisada) return ', e o app já registrou e avisou a pessoa'
  if (registrada)
    return ', e o app registrou. O aviso do sistema não saiu desta vez (o mesmo aviso pode já ter saído hoje): conte você à pessoa, com o link'
  if (avisada) return ', e o app avisou a pessoa, mas não conseguiu anotar no registro da empresa'
  return '. O app não conseguiu registrar nem avisar: conte você à pessoa, com o link'
}

function depoisDeRetirar({ registrada, avisada }: Contada) {
  if (!registrada) return '. O app não conseguiu anotar no registro da empresa: conte à pessoa'
  return avisada ? ', e o app registrou e avisou a pessoa' : ' e o app registrou'
}

function exigirPaginas({ paginas }: Contexto) {
  if (!paginas) throw new ErroFerramenta(SEM_FERRAMENTA)
  return paginas
}

const publicar: Acao = async ({ pagina, endereco: pedido }, contexto) => {
  const paginas = exigirPaginas(contexto)
  const empresa = await contexto.empresaDa({})
  const { modo, pausada } = await contexto.autonomiaDe(empresa)
  if (modo !== 'agir') throw new ErroFerramenta(SO_PREPARA)
  if (pausada) throw new ErroFerramenta(PAUSADA)
  const publicada = await paginas.publicar({ pagina, endereco: pedido, nomeDoNegocio: empresa.nome ?? '' })
  const { endereco, link, atualizada, no_ar, limite, registrada, avisada } = publicada
  const { confirmada_pela_lista, registro_local } = publicada
  const feitoPeloApp = publicada.endereco_de === 'nome_da_empresa'
  return {
    ...contexto.deQual(empresa),
    publicada: true,
    endereco,
    link,
    atualizada,
    no_ar,
    limite,
    endereco_feito_pelo_app: feitoPeloApp || undefined,
    confirmada_pela_lista,
    registrada,
    avisada,
    registro_local,
    orientacao: [
      `A página está no ar${depoisDePublicar(publicada)}${NO_AR}`,
      feitoPeloApp && `Você não disse o endereço: o app fez "${endereco}" com o nome da empresa.`,
      confirmada_pela_lista && CONFIRMADA,
      registro_local === false && NAO_ANOTADA,
    ]
      .filter(Boolean)
      .join(' '),
  }
}

/** Less in public is always allowed, whatever the Claude may do in the company. */
const despublicar: Acao = async ({ endereco }, contexto) => {
  const paginas = exigirPaginas(contexto)
  const empresa = await contexto.empresaDa({})
  const retirada = await paginas.despublicar({ endereco })
  const { ja_estava, registrada, avisada, registro_local } = retirada
  const inicio = ja_estava ? 'A página já estava fora do ar' : 'A página saiu do ar'
  return {
    ...contexto.deQual(empresa),
    retirada: true,
    endereco: retirada.endereco,
    ja_estava,
    registrada,
    avisada,
    registro_local,
    orientacao: inicio + depoisDeRetirar(retirada) + FORA_DO_AR,
  }
}

/** The open company's public pages: a page and its address are its own. */
export const ACOES_DAS_PAGINAS: Record<string, Acao> = {
  pagina_publicar: publicar,
  pagina_despublicar: despublicar,
}
