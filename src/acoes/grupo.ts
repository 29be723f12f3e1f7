import { ErroFerramenta } from '../negocio/erro.ts'
import { salvarLugar } from '../negocio/grupo/empresas.ts'
import { buscarMunicipios, municipiosDeNome } from '../negocio/grupo/municipios.ts'
import { type Acao, SEM_FERRAMENTA } from './chamada.ts'

const SEM_GRUPO = 'Este app não tem a visão de grupo ligada.'
const COMO_USAR =
  'Cada empresa tem um "id". As ferramentas que aceitam "empresa" (negocio_contexto, fluxo_carregar, painel_ler, painel_atualizar, notas_buscar, nota_ler, rascunho_escrever, contexto_salvar, empresa_lugar, acao_registrar, financeiro_importar, financeiro_lancar, financeiro_ler, financeiro_cancelar) agem na empresa desse id; sem "empresa", agem na que está aberta no app (ativa: true). Os especialistas e os documentos valem só para a empresa aberta. A conta Google conectada ao app é uma só para todas as empresas: em google_ler e google_agir, "empresa" escolhe de qual pasta saem os arquivos enviados e em qual google/ ficam os baixados. Número null é "não lido", nunca zero, e cada total diz quantas empresas entraram na soma.'
const ONDE_ESTA_O_PLANO = 'Na tela do grupo, em "Plano do grupo".'
const CIDADE = 'Diga a cidade da empresa em "cidade" (ex.: "Campinas").'
const UF = '"uf" é a sigla do estado, com duas letras (ex.: "SP").'
const ONDE_ESTA_O_LUGAR = 'No mapa do grupo de empresas, na próxima vez que a tela do grupo abrir.'
const VARIAS =
  'Há mais de uma cidade com esse nome no Brasil. Pergunte à pessoa em qual estado fica e chame de novo com "uf".'
const FORA_DO_BRASIL =
  'Lugar fora do Brasil é a pessoa quem marca, na tela do grupo (clicar na empresa, "Marcar o lugar no mapa").'
const PARECIDAS = `Não achei uma cidade do Brasil com exatamente esse nome. Se for uma das opções, chame de novo com o nome dela; na dúvida, pergunte à pessoa. ${FORA_DO_BRASIL}`
const NENHUMA = `Não achei essa cidade na lista de municípios do Brasil. Confira o nome com a pessoa. ${FORA_DO_BRASIL}`

const MAIS_OPCOES = 6

const ler: Acao = async (_entrada, { lerGrupo }) => {
  if (!lerGrupo) throw new ErroFerramenta(SEM_GRUPO)
  return { ...(await lerGrupo()), como_usar: COMO_USAR }
}

const salvarPlano: Acao = async (entrada, { salvarPlanoDoGrupo, lerGrupo }) => {
  if (!salvarPlanoDoGrupo) throw new ErroFerramenta(SEM_GRUPO)
  await salvarPlanoDoGrupo(entrada)
  // the plan is written: a group that can't be read right after does not undo that
  const grupo = await lerGrupo?.().catch(() => null)
  return { salvo: true, ...(grupo && { plano: grupo.grupo }), onde_aparece: ONDE_ESTA_O_PLANO }
}

/** Only a name that one city alone has is taken: a place is never guessed. */
const marcarLugar: Acao = async (entrada, { municipios, empresaDa, deQual }) => {
  if (!municipios) throw new ErroFerramenta(SEM_FERRAMENTA)
  const { cidade } = entrada
  if (typeof cidade !== 'string' || cidade.trim().length < 2) throw new ErroFerramenta(CIDADE)
  const pedida = entrada.uf ?? null
  const uf = typeof pedida === 'string' ? pedida.trim().toUpperCase() : ''
  if (pedida !== null && !/^[A-Z]{2}$/.test(uf)) throw new ErroFerramenta(UF)
  const empresa = await empresaDa(entrada, { grava: true })

  const indice = await municipios()
  const achadas = municipiosDeNome(indice, cidade).filter(achada => !uf || achada.uf === uf)
  const [unica, ...outras] = achadas
  if (!unica || outras.length) {
    const opcoes = unica ? achadas : buscarMunicipios(indice, cidade, { uf, limite: MAIS_OPCOES })
    return {
      salvo: false,
      ...deQual(empresa),
      motivo: unica ? VARIAS : opcoes.length ? PARECIDAS : NENHUMA,
      ...(opcoes.length && { opcoes: opcoes.map(({ nome, uf }) => ({ cidade: nome, uf })) }),
    }
  }
  const { nome, lat, lon } = unica
  await salvarLugar(empresa.pasta, { cidade: nome, uf: unica.uf, pais: 'Brasil', lat, lon })
  return { salvo: true, ...deQual(empresa), cidade: nome, uf: unica.uf, onde_aparece: ONDE_ESTA_O_LUGAR }
}

/** The person's companies, seen together. */
export const ACOES_DO_GRUPO: Record<string, Acao> = {
  grupo_ler: ler,
  grupo_plano_salvar: salvarPlano,
  empresa_lugar: marcarLugar,
}
