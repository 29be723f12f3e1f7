import type { Acontecimento, MudancaDaOperacao } from './canais.ts'
import type { Casca } from './casca.ts'

type Abrir = Extract<MudancaDaOperacao, { oQue: 'abrir' }>

interface Alerta extends Omit<Abrir, 'oQue' | 'empresa'> {
  titulo: string
  corpo: string
  link: string | null
  /** The company's identifier. */
  empresa: string | null
}

export type Notificacoes = ReturnType<typeof criarNotificacoes>

/** The system's notifications, and where a click on one leads. */
export function criarNotificacoes({ shell, partida, janelas, pecas }: Casca) {
  const { Notification } = shell
  const paginasNoAr = new Set<string>()
  /** The system drops the click of a notification that nobody holds. */
  const mostradas = new Set<object>()

  /** Opens the Central, which is part of the main window, wherever the app is. */
  function abrirCentral(evento: Acontecimento) {
    if (janelas.principal()) {
      janelas.mostrar()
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
      if (partida.verificar || !Notification.isSupported()) return
      const aviso = new Notification({ title: titulo, body: corpo })
      mostradas.add(aviso)
      aviso.on('click', () => {
        mostradas.delete(aviso)
        if (link && paginasNoAr.has(link)) janelas.abrirNoNavegador(link)
        else abrirCentral({ kind: 'operacao', oQue: 'abrir', ...(empresa && { empresa }), aba })
      })
      aviso.show()
    },
  }
}
