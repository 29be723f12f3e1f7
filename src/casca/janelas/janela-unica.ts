import type { Janela, OpcoesDeJanela } from '../../plataforma/contrato.ts'
import type { Casca } from '../casca.ts'

type Medidas = Required<Pick<OpcoesDeJanela, 'width' | 'height' | 'minWidth' | 'minHeight'>>

/** A window beside the main one, of which there is one at most. */
export function criarJanelaUnica({ janelas, produto }: Casca, titulo: string, medidas: Medidas) {
  let aberta: Janela | null = null
  return {
    aberta: () => aberta,
    /** An open one comes forward and stays as it is: the person may be writing in it. */
    abrir(rota: string) {
      if (aberta) {
        janelas.trazer(aberta)
        return aberta
      }
      const nova = janelas.abrir(rota, { ...medidas, title: `${produto.nome} · ${titulo}` })
      nova.once('closed', () => {
        aberta = null
      })
      aberta = nova
      return nova
    },
    /** The person goes on in the app. Its main window comes first: this one may be all that keeps the app open. */
    fechar() {
      if (!aberta) return
      janelas.mostrarPrincipal()
      aberta.close()
    },
  }
}
