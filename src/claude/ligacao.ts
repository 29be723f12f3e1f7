import type { RequestListener } from 'node:http'
import { ErroFerramenta } from '../negocio/erro.ts'
import { criarFila } from '../negocio/registro/fila.ts'
import { gravarJson } from '../negocio/registro/gravar.ts'
import { umaVez } from '../negocio/registro/uma-vez.ts'
import { type Conexao, lerOuCriarConexao } from './conexao.ts'
import { criarEscuta } from './servidor/escuta.ts'

const DESLIGOU = 'A pessoa desligou a conexão com o Claude enquanto este pedido esperava. Nada foi feito.'

interface Opcoes {
  /** The connection file, by which callers find the app. */
  arquivo: string
  appId: string
  /** Makes the door that wants this token. */
  criarPorta(desta: { token: string; porta(): number; vigente(): AbortSignal }): { atender: RequestListener }
  aoErro(erro: Error): void
}

/** The person's choice to connect their Claude, and the listening that follows it. */
export function criarLigacao({ arquivo, appId, criarPorta, aoErro }: Opcoes) {
  const emOrdem = criarFila()
  let conexao: Conexao | undefined
  let atender: RequestListener
  let encerrada = false
  /** Ends when the person turns the connection off. */
  let vigente = new AbortController()
  const escuta = criarEscuta({ atender: (pedido, resposta) => atender(pedido, resposta), aoErro })

  /** A record that could not be written at the start is made up for when the person connects. */
  const ler = umaVez(async () => {
    conexao = await lerOuCriarConexao(arquivo, { appId })
    const { token } = conexao
    atender = criarPorta({ token, porta: () => escuta.porta() ?? 0, vigente: () => vigente.signal }).atender
  })

  const mudar = (campos: Partial<Conexao>) =>
    emOrdem('registro', async () => {
      await ler()
      const nova = { ...conexao!, ...campos }
      await gravarJson(arquivo, nova)
      conexao = nova
    })

  async function escutar() {
    if (encerrada) return
    const porta = await escuta.abrir(conexao!.porta)
    if (porta === conexao!.porta) return
    try {
      await mudar({ porta })
    } catch (erro) {
      // nobody would find it there
      await escuta.fechar()
      throw erro
    }
  }

  return {
    ler,
    escutar,

    /** Answers how clients reach the app from now on. */
    conectar: () =>
      emOrdem('escolha', async () => {
        await ler()
        if (conexao!.ativo !== true) await mudar({ ativo: true })
        if (vigente.signal.aborted) vigente = new AbortController()
        await escutar()
        return { porta: conexao!.porta, token: conexao!.token }
      }),

    /** Nothing new comes in from this call on. The choice is kept before running calls end: the app may quit meanwhile. */
    desligar() {
      vigente.abort(new ErroFerramenta(DESLIGOU))
      return Promise.all([
        escuta.fechar(),
        emOrdem('escolha', () => Promise.all([mudar({ ativo: false }), escuta.fechar()])),
      ])
    },

    /** The app ends; the choice stays as it is. */
    encerrar() {
      encerrada = true
      return escuta.fechar()
    },

    ativa: () => conexao?.ativo === true,
    escutando: () => escuta.porta() !== null,
    porta: () => escuta.porta() ?? conexao?.porta ?? 0,
  }
}
