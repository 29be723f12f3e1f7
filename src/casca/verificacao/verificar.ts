import { writeFile } from 'node:fs/promises'
import { resolve } from 'node:path'
import type { Janela } from '../../plataforma/contrato.ts'
import type { Casca } from '../casca.ts'
import { type Corrida, criarCorrida } from './corrida.ts'
import { verificarConexao, verificarDocumento } from './entregas.ts'
import { verificarJanelas } from './janelas-ao-lado.ts'
import { verificarOperacao } from './operacao.ts'
import { noPrazo } from './pagina.ts'
import type { medirPedidos } from './pedidos-da-tela.ts'
import type { Salas } from './salas.ts'
import { FRASES, LIMITES } from './tabela.ts'
import { esperarTela, verificarResumoDoGrupo, verificarTela } from './tela-principal.ts'

interface Opcoes {
  pedidosDaTela: ReturnType<typeof medirPedidos>['suspeitos']
  salas: Salas
}

/** Prints what the run found, and keeps it where the person asked. */
async function relatar(relatorio: object, arquivo: string | null) {
  const texto = JSON.stringify(relatorio, null, 2)
  // the process ends next, and may not wait for its output
  await new Promise(escrito => process.stdout.write(`${texto}\n`, escrito))
  if (arquivo)
    await writeFile(resolve(arquivo), texto).catch(erro => console.error(FRASES.naoGravou((erro as Error).message)))
}

/** Closes the main window as its X does. */
async function fechar({ principal, errar }: Corrida) {
  if (principal.isDestroyed()) return true
  const fechada = new Promise<boolean>(fechou => principal.once('closed', () => fechou(true)))
  principal.close()
  const fechou = await noPrazo(fechada, LIMITES.fechar, FRASES.naoFechou).catch(() => false)
  if (!fechou) errar(FRASES.naoFechou)
  return fechou
}

/** Uses the app as a person would, reports what it found and ends the process: with 0 when nothing was wrong. */
export const criarVerificacao = (casca: Casca, { pedidosDaTela, salas }: Opcoes) =>
  async function verificar(principal: Janela) {
    const { shell, partida } = casca
    const corrida = criarCorrida(casca, principal, pedidosDaTela)
    const { erros, quedas, variaveis } = corrida
    const saida = variaveis.PRODUTO_VERIFICAR_SAIDA

    const diagnosticoDaTela = await esperarTela(corrida)
    const estado = await verificarTela(corrida)
    const grupo = await verificarResumoDoGrupo(corrida)
    await verificarJanelas(corrida)
    const operacao = await verificarOperacao(corrida, salas)
    const documento = await verificarDocumento(corrida, salas)
    const conector = await verificarConexao(corrida, salas)
    const fechou = await fechar(corrida)
    await relatar(
      {
        estado,
        grupo,
        telaGrupo: null,
        ...(operacao && { operacao }),
        conector,
        documento,
        fechou,
        ...(quedas.length && { quedas }),
        ...(diagnosticoDaTela && { diagnosticoDaTela }),
        erros,
      },
      saida ? saida + (partida.reaberto ? '.reaberto.json' : '') : null,
    )
    shell.app.exit(erros.length ? 1 : 0)
  }
