import { ErroComFrase } from '../negocio/erro.ts'
import { cortar, ehObjeto } from '../negocio/texto.ts'
import { criarContexto, type OpcoesFerramentas } from './chamada.ts'
import { ACOES_DO_CHAT } from './chat.ts'
import { ACOES_DO_CONTEXTO } from './contexto.ts'
import { ACOES_DOS_ESPECIALISTAS } from './especialistas.ts'
import { ACOES_DO_FINANCEIRO } from './financeiro.ts'
import { ACOES_DOS_FLUXOS } from './fluxos.ts'
import { ACOES_DO_GOOGLE } from './google.ts'
import { ACOES_DO_GRUPO } from './grupo.ts'
import { ACOES_DA_OPERACAO } from './operacao.ts'
import { ACOES_DAS_PAGINAS } from './paginas.ts'
import { ACOES_DO_PAINEL } from './painel.ts'
import { ACOES_DOS_REGISTROS } from './registros.ts'

/** Longest text that one result brings into a conversation, in UTF-16 units. */
const LIMITE_RESULTADO = 120 * 1024
const CORTADO = '[resultado cortado: grande demais para a conversa]'

const ACOES = new Map(
  Object.entries({
    ...ACOES_DO_CHAT,
    ...ACOES_DO_CONTEXTO,
    ...ACOES_DOS_FLUXOS,
    ...ACOES_DO_PAINEL,
    ...ACOES_DO_GRUPO,
    ...ACOES_DOS_REGISTROS,
    ...ACOES_DO_FINANCEIRO,
    ...ACOES_DO_GOOGLE,
    ...ACOES_DA_OPERACAO,
    ...ACOES_DAS_PAGINAS,
    ...ACOES_DOS_ESPECIALISTAS,
  }),
)

interface ResultadoFerramenta {
  /** For the AI: the answer as JSON, or the sentence of a failure. */
  texto: string
  erro: boolean
}

export type Ferramentas = ReturnType<typeof criarFerramentas>

/** The tools of one AI. */
export function criarFerramentas(opcoes: OpcoesFerramentas) {
  const contexto = criarContexto(opcoes)
  const nomes = contexto.permitidas.filter(nome => ACOES.has(nome))

  return {
    nomes,
    async executar(nome: string, entrada?: unknown): Promise<ResultadoFerramenta> {
      const acao = nomes.includes(nome) && ACOES.get(nome)
      if (!acao) return { texto: `Ferramenta não existe neste app: ${nome}.`, erro: true }
      try {
        const texto = JSON.stringify(await acao(ehObjeto(entrada) ? entrada : {}, contexto))
        return {
          texto: texto.length > LIMITE_RESULTADO ? `${cortar(texto, LIMITE_RESULTADO)}\n${CORTADO}` : texto,
          erro: false,
        }
      } catch (erro) {
        return { texto: erro instanceof ErroComFrase ? erro.message : `Falha ao executar ${nome}.`, erro: true }
      }
    },
  }
}
