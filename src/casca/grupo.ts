import { criarPedidosDoGrupo } from '../negocio/grupo/pedidos.ts'
import type { Operacao } from '../operacao/operacao.ts'
import type { Casca } from './casca.ts'
import type { EmpresaAberta } from './empresa-aberta.ts'
import { perguntar } from './janelas/pergunta.ts'
import { PEDIDO_RECUSADO } from './mensagens.ts'
import type { Salas } from './verificacao/salas.ts'

type Opcoes = Pick<Parameters<typeof criarPedidosDoGrupo>[0], 'paginas' | 'aoMudarNotas' | 'reabrir'> & {
  empresa: EmpresaAberta
  /** The self-check's own answer to the question below. */
  respostaAoTirar: Salas['respostaAoTirar']
  operacao: Pick<Operacao, 'fichasPelaMetade'>
}

const SAIR = {
  message: 'Tirar esta empresa do grupo?',
  detail: 'Ela sai do mapa e da lista. A pasta dela, com as notas e o painel, continua no computador: nada é apagado.',
  buttons: ['Tirar do grupo', 'Cancelar'],
}

const PELA_METADE = {
  message: 'A ficha da empresa está pela metade',
  detail: 'Para entrar em outra empresa, o app abre de novo, e o que você escreveu na ficha sem salvar se perde.',
  buttons: ['Voltar à ficha', 'Entrar mesmo assim'],
}

/** Answers what the windows ask of the group. */
export function ligarGrupo(casca: Casca, { empresa, respostaAoTirar, operacao, ...opcoes }: Opcoes) {
  const { shell, produto, mensagens, pecas, log } = casca
  const pedidos = criarPedidosDoGrupo({
    ...opcoes,
    arquivoRegistro: empresa.arquivoDoGrupo,
    pastaPrincipal: empresa.pastaPrincipal,
    dirModelo: produto.edicao.dirModelo,
    dirDados: shell.app.getPath('userData'),
    grupoAtual: empresa.grupoAtual,
    async confirmarSaida(nome) {
      if (respostaAoTirar.agora) return respostaAoTirar.agora === 'tirar'
      const detail = `${nome}\n\n${SAIR.detail}`
      return (await perguntar(casca, { type: 'question', ...SAIR, detail, defaultId: 1, cancelId: 1 })) === 0
    },
    async confirmarEntrada() {
      const fichas = await operacao.fichasPelaMetade()
      if (!fichas.length) return true
      const detail = `${fichas.map(({ nome }) => nome).join('\n')}\n\n${PELA_METADE.detail}`
      if ((await perguntar(casca, { type: 'question', ...PELA_METADE, detail, defaultId: 0, cancelId: 0 })) === 1)
        return true
      pecas.abrirFicha?.(fichas[0]!.id)
      return false
    },
    log,
  })
  for (const [canal, pedido] of Object.entries(pedidos))
    mensagens.atender(canal as keyof typeof pedidos, PEDIDO_RECUSADO, pedido)
}
