import { normalize } from 'node:path'
import type { Acontecimento, ArquivoDoEvento, MudancaDaOperacao } from './canais.ts'
import type { Casca } from './casca.ts'

type Abrir = Extract<MudancaDaOperacao, { oQue: 'abrir' }>

interface Alerta extends Omit<Abrir, 'oQue' | 'empresa'> {
  titulo: string
  corpo: string
  link: string | null
  /** The company's identifier. */
  empresa: string | null
}

/** Tells what the person's Claude did by itself. The company's log has it, so a notification that can't show is no loss. */
export function notificarAcao({ shell: { Notification }, partida, produto }: Casca, acao: string, eMais = '') {
  if (partida.verificar || !Notification.isSupported()) return
  const body = `O seu Claude ${acao}. Está em "O que o seu Claude fez aqui", na tela do grupo${eMais}.`
  try {
    new Notification({ title: produto.nome, body }).show()
  } catch {}
}

export type Notificacoes = ReturnType<typeof criarNotificacoes>

/** The system's notifications, and where a click on one leads. */
export function criarNotificacoes({ shell, produto, partida, janelas, pecas }: Casca) {
  const { Notification } = shell
  const paginasNoAr = new Set<string>()
  /** The system drops the click of a notification that nobody holds. */
  const mostradas = new Set<object>()

  function mostrar(title: string, body: string, aoClicar: () => void) {
    if (partida.verificar || !Notification.isSupported()) return
    const aviso = new Notification({ title, body })
    mostradas.add(aviso)
    aviso.on('click', () => {
      mostradas.delete(aviso)
      aoClicar()
    })
    aviso.show()
  }

  /** Opens the Central, which is part of the main window, wherever the app is. */
  function abrirCentral(evento: Acontecimento) {
    const principal = janelas.principal()
    if (principal) {
      janelas.trazer(principal)
      return janelas.contar(evento)
    }
    pecas.abrirDeNovo?.()
    // before that the page hears nothing
    janelas.principal()?.webContents.once('did-finish-load', () => janelas.contar(evento))
  }

  return {
    /** A page that the app has put on the air: only such an address opens from a notification. */
    aoPublicar: (link: string) => void paginasNoAr.add(link),

    notificar({ titulo, corpo, link, empresa, aba }: Alerta) {
      mostrar(titulo, corpo, () => {
        if (link && paginasNoAr.has(link)) janelas.abrirNoNavegador(link)
        else abrirCentral({ kind: 'operacao', oQue: 'abrir', ...(empresa && { empresa }), aba })
      })
    },

    /** A delivery that stands in the business folder. */
    avisarArquivo({ name, abs }: ArquivoDoEvento) {
      const oQue = /\.html?$/i.test(name) ? 'Página pronta' : 'Documento pronto'
      mostrar(produto.nome, `${oQue}: ${name}. Clique para abrir.`, () => void shell.shell.openPath(normalize(abs)))
    },
  }
}
