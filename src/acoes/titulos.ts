import { cortar, ehObjeto, emTexto, emUmaLinha, type Objeto } from '../negocio/texto.ts'
import { nomeDeArquivo } from './nota-nova.ts'

type Resumo = (entrada: Objeto) => string

const campo =
  (nome: string, maximo: number): Resumo =>
  entrada =>
    cortar(emTexto(entrada[nome]), maximo)

const linha =
  (nome: string, maximo: number): Resumo =>
  entrada =>
    cortar(emUmaLinha(emTexto(entrada[nome])), maximo)

/** Service and method of a Google command, never its values: those may hold personal data. */
export function resumoDoGoogle(args: unknown) {
  if (!Array.isArray(args)) return ''
  const fim = args.findIndex(arg => typeof arg !== 'string' || arg.startsWith('-'))
  return args
    .slice(0, fim < 0 ? undefined : fim)
    .filter(arg => /^[\w+.:-]{1,40}$/.test(arg))
    .slice(0, 4)
    .join(' ')
}

function resumoDosLancamentos({ lancamentos, saldo }: Objeto) {
  if (Array.isArray(lancamentos))
    return `${lancamentos.length} ${lancamentos.length === 1 ? 'lançamento' : 'lançamentos'}`
  return saldo ? 'saldo de partida' : ''
}

/** How the chat shows each tool: its title and one line about the call. */
const TITULOS = new Map<string, [titulo: string, resumo?: Resumo]>([
  ['painel_ler', ['Ler o painel']],
  ['notas_buscar', ['Buscar nas notas', campo('consulta', 200)]],
  ['nota_ler', ['Ler nota', campo('caminho', 200)]],
  ['rascunho_escrever', ['Salvar rascunho', ({ nome }) => `rascunhos/${nomeDeArquivo('rascunhos', emTexto(nome))}.md`]],
  ['negocio_contexto', ['Ler o contexto do negócio']],
  ['fluxos_listar', ['Ver os fluxos']],
  ['fluxo_carregar', ['Carregar um fluxo', campo('id', 80)]],
  ['contexto_salvar', ['Salvar no contexto', ({ nome }) => `contexto/${nomeDeArquivo('contexto', emTexto(nome))}.md`]],
  ['painel_atualizar', ['Atualizar o painel', linha('fonte', 120)]],
  ['grupo_ler', ['Ler o grupo de empresas']],
  ['grupo_plano_salvar', ['Salvar o plano do grupo']],
  ['empresa_lugar', ['Marcar o lugar da empresa no mapa']],
  ['acao_registrar', ['Registrar uma ação', linha('o_que', 160)]],
  ['rotina_registrar', ['Registrar a rotina do dia', linha('situacao', 40)]],
  ['financeiro_importar', ['Importar lançamentos financeiros', campo('arquivo', 200)]],
  ['financeiro_lancar', ['Lançar no financeiro', resumoDosLancamentos]],
  ['financeiro_ler', ['Ler o financeiro']],
  ['financeiro_cancelar', ['Cancelar lançamentos', campo('arquivo', 200)]],
  ['especialistas_listar', ['Ver os especialistas']],
  [
    'especialista_consultar',
    [
      'Consultar um especialista',
      entrada => [campo('id', 80)(entrada), campo('arquivo', 120)(entrada)].filter(Boolean).join(' · '),
    ],
  ],
  ['especialista_resultado', ['Buscar a entrega do especialista']],
  ['conformidade_conferir', ['Conferir um texto']],
  ['google_situacao', ['Ver a conexão com o Google']],
  ['google_ler', ['Ler no Google', ({ args }) => resumoDoGoogle(args)]],
  ['google_agir', ['Agir no Google', ({ args }) => resumoDoGoogle(args)]],
  ['equipe_avisar', ['Avisar a equipe', linha('texto', 120)]],
  ['solucoes_plano', ['Ler o plano de soluções', campo('solucao', 60)]],
  ['solucao_marcar', ['Marcar uma solução', campo('solucao', 60)]],
  ['identidade_ler', ['Ler a identidade']],
  ['agenda_registrar', ['Registrar na agenda', campo('id', 40)]],
  [
    'pagina_publicar',
    ['Colocar a página no ar', ({ endereco, pagina }) => cortar(emTexto(endereco) || emTexto(pagina), 90)],
  ],
  ['pagina_despublicar', ['Tirar a página do ar', campo('endereco', 40)]],
])

export const tituloFerramenta = (nome: string) => TITULOS.get(nome)?.[0] ?? `Usar ${nome}`

export const resumoFerramenta = (nome: string, entrada: unknown) =>
  TITULOS.get(nome)?.[1]?.(ehObjeto(entrada) ? entrada : {}) ?? ''
