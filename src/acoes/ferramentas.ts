import { ErroComFrase } from '../negocio/erro.ts'
import { cortar, ehObjeto } from '../negocio/texto.ts'
import { criarContexto, type OpcoesFerramentas } from './chamada.ts'
import { acharFerramenta, FERRAMENTAS_CHAT, FERRAMENTAS_GOOGLE, resumoFerramenta, tituloFerramenta } from './tabela.ts'

/** Longest text that one result brings into a conversation, in UTF-16 units. */
const LIMITE_RESULTADO = 120 * 1024
const CORTADO = '[resultado cortado: grande demais para a conversa]'

interface ResultadoFerramenta {
  /** For the AI: the answer as JSON, or the sentence of a failure. */
  texto: string
  erro: boolean
}

export type Ferramentas = ReturnType<typeof criarFerramentas>

/** The tools of one AI. */
export function criarFerramentas(opcoes: OpcoesFerramentas) {
  const { permitidas = FERRAMENTAS_CHAT } = opcoes
  const contexto = criarContexto(opcoes, { semGoogle: !permitidas.some(nome => FERRAMENTAS_GOOGLE.includes(nome)) })
  const nomes = permitidas.filter(acharFerramenta)

  return {
    nomes,
    titulo: tituloFerramenta,
    resumo: resumoFerramenta,
    async executar(nome: string, entrada?: unknown): Promise<ResultadoFerramenta> {
      const ferramenta = nomes.includes(nome) && acharFerramenta(nome)
      if (!ferramenta) return { texto: `Ferramenta não existe neste app: ${nome}.`, erro: true }
      try {
        const texto = JSON.stringify(await ferramenta.agir(ehObjeto(entrada) ? entrada : {}, contexto))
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
