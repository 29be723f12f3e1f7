import type { RequestListener } from 'node:http'
import { setTimeout as esperar } from 'node:timers/promises'
import { ErroFerramenta } from '../negocio/erro.ts'
import { criarFila } from '../negocio/registro/fila.ts'
import { gravarJson } from '../negocio/registro/gravar.ts'
import { umaVez } from '../negocio/registro/uma-vez.ts'
import { type Conexao, lerOuCriarConexao } from './conexao.ts'
import { CABECALHO_DA_CONEXAO, marcaDaConexao } from './protocolo.ts'
import { criarEscuta } from './servidor/escuta.ts'

const DE_NOVO_MS = 2000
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
  const marca = marcaDaConexao(arquivo)
  const escuta = criarEscuta({
    atender: (pedido, resposta) => atender(pedido, resposta.setHeader(CABECALHO_DA_CONEXAO, marca)),
    aoErro,
  })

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

  /** Until the file names this process the bridge takes the app for closed: it is written as soon as it can be. */
  async function insistir() {
    await esperar(DE_NOVO_MS, null, { ref: false })
    if (escuta.porta() !== conexao!.porta || conexao!.processo === process.pid) return
    await mudar({ processo: process.pid }).catch(() => void insistir())
  }

  async function escutar() {
    if (encerrada) return
    const porta = await escuta.abrir(conexao!.porta)
    if (porta === conexao!.porta && conexao!.processo === process.pid) return
    try {
      await mudar({ porta, processo: process.pid })
    } catch (erro) {
      // clients that keep the address still find it
      if (porta === conexao!.porta) {
        aoErro(erro as Error)
        void insistir()
        return
      }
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
        emOrdem('escolha', () => Promise.all([mudar({ ativo: false, processo: 0 }), escuta.fechar()])),
      ])
    },

    /** The app ends; the choice stays as it is. Its number may soon be another process's. */
    encerrar() {
      encerrada = true
      const nossa = conexao?.processo === process.pid
      return Promise.all([escuta.fechar(), nossa && mudar({ processo: 0 }).catch(aoErro)])
    },

    ativa: () => conexao?.ativo === true,
    escutando: () => escuta.porta() !== null,
    porta: () => escuta.porta() ?? conexao?.porta ?? 0,
  }
}
