import { ErroComFrase, ErroFerramenta } from '../negocio/erro.ts'
import { fraseDaFalha } from '../negocio/falha.ts'
import { motivoDe } from '../negocio/sistema.ts'
import { cortar, ehObjeto, type Objeto, textoDe } from '../negocio/texto.ts'
import { type Contexto, criarContexto, type OpcoesFerramentas } from './chamada.ts'
import { CONTEXTO_LER } from './contexto.ts'
import { comEmpresa, fraseMudou, fraseSoAAberta } from './empresa.ts'
import type { Ferramenta } from './ferramenta.ts'
import { acharFerramenta, FERRAMENTAS_CHAT, FERRAMENTAS_GOOGLE, resumoFerramenta, tituloFerramenta } from './tabela.ts'

/** Longest text that one result brings into a conversation, in UTF-16 units. */
const LIMITE_RESULTADO = 120 * 1024
const CORTADO = '[resultado cortado: grande demais para a conversa]'

interface ResultadoFerramenta {
  /** For the AI: the answer as JSON, or the sentence of a failure. */
  texto: string
  erro: boolean
}

interface Quem extends Pick<Contexto, 'sinal'> {
  cliente?: string
}

export type Ferramentas = ReturnType<typeof criarFerramentas>

/** The tools of one AI. */
export function criarFerramentas(opcoes: OpcoesFerramentas) {
  const { permitidas = FERRAMENTAS_CHAT, ultimoTrabalho } = opcoes
  const contexto = criarContexto(opcoes, { semGoogle: !permitidas.some(nome => FERRAMENTAS_GOOGLE.includes(nome)) })
  const nomes = permitidas.filter(acharFerramenta)

  /** Remembers where a client works, and keeps what is about to change out of a company that it doesn't mean. */
  async function lembrar(cliente: string, { nome, definicao }: Ferramenta, pedido: Objeto) {
    if (!ultimoTrabalho) return
    // the action itself says what is wrong with the company
    const empresa = await contexto.empresaDa(pedido).catch(() => null)
    if (!empresa) return
    const disse = nome === CONTEXTO_LER.nome || textoDe(pedido.empresa).trim()
    const antes = disse ? null : ultimoTrabalho.desviada(cliente, { nome, pedido })
    if (antes === null) return ultimoTrabalho.anotar(cliente, disse ? (empresa.id ?? null) : null)
    if (!('empresa' in definicao.inputSchema.properties)) throw new ErroFerramenta(fraseSoAAberta(empresa))
    throw new ErroFerramenta(fraseMudou(await contexto.resolverEmpresa?.(antes), empresa))
  }

  return {
    nomes,
    titulo: tituloFerramenta,
    resumo: resumoFerramenta,
    /** `cliente`: who calls, where there are several. */
    async executar(nome: string, entrada?: unknown, { cliente = '', sinal }: Quem = {}): Promise<ResultadoFerramenta> {
      const ferramenta = nomes.includes(nome) && acharFerramenta(nome)
      if (!ferramenta) return { texto: `Ferramenta não existe neste app: ${nome}.`, erro: true }
      try {
        const pedido = comEmpresa(ehObjeto(entrada) ? entrada : {})
        const { definicao, doGrupo = false } = ferramenta
        const muda = !definicao.annotations.readOnlyHint || ferramenta.guarda?.(pedido)
        if (muda && !doGrupo) await lembrar(cliente, ferramenta, pedido)
        const texto = JSON.stringify(await ferramenta.agir(pedido, { ...contexto, sinal }))
        // only now does the client know which company it is in
        if (ferramenta === CONTEXTO_LER) await lembrar(cliente, ferramenta, pedido)
        return {
          texto: texto.length > LIMITE_RESULTADO ? `${cortar(texto, LIMITE_RESULTADO)}\n${CORTADO}` : texto,
          erro: false,
        }
      } catch (erro) {
        if (!(erro instanceof ErroComFrase)) contexto.log(`ferramenta: ${nome} falhou (${motivoDe(erro)})`)
        return { texto: fraseDaFalha(erro, `Falha ao executar ${nome}.`), erro: true }
      }
    },
  }
}
