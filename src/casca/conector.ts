import { criarModoClaude } from '../claude/modo-claude.ts'
import { importarArquivo } from '../financeiro/importacao/importar.ts'
import { cancelar, lancar } from '../financeiro/livro/lancamentos.ts'
import { lerLivro, livroVale } from '../financeiro/livro/livro.ts'
import { contasEmAberto, janelaDoLivro, listar, realizados, resumir } from '../financeiro/livro/resumo.ts'
import { atualizarPainel } from '../financeiro/painel/atualizar.ts'
import type { Google } from '../google/google.ts'
import type { Alvo, Autonomia } from '../motor/chamada.ts'
import type { Especialistas } from '../motor/especialistas/especialistas.ts'
import { criarFerramentas } from '../motor/ferramentas.ts'
import { ferramentasDoClaude } from '../motor/permitidas.ts'
import { nomeDePacote } from '../negocio/edicao.ts'
import { lerEmpresa, lerNomeEmpresa } from '../negocio/pasta-cliente.ts'
import type { Operacao } from '../operacao/operacao.ts'
import type { Acontecimento } from './canais.ts'
import type { Casca } from './casca.ts'
import type { EmpresaAberta } from './empresa-aberta.ts'
import type { LerPainelDaTela } from './painel-da-tela.ts'

interface Opcoes {
  empresa: EmpresaAberta
  lerPainel: LerPainelDaTela
  google: Google
  especialistas: Especialistas
  /** The notes changed: the graph is built again. */
  invalidar(): void
  operacao: Operacao
}

const financeiro = {
  atualizarPainel,
  cancelar,
  contasEmAberto,
  importarArquivo,
  janelaDoLivro,
  lancar,
  lerLivro,
  listar,
  livroVale,
  realizados,
  resumir,
}

/** The door for the person's own Claude, with the tools it has in this edition. */
export function criarConector(
  { shell: { app }, produto, partida, janelas, log }: Casca,
  { empresa, lerPainel, google, especialistas, operacao, invalidar }: Opcoes,
) {
  const { nome, appId, edicao } = produto
  const modo = edicao.config.autonomia === 'agir' ? 'agir' : 'rascunho'

  async function resolverEmpresa(pedida: string | null): Promise<Alvo | null> {
    const achada = await empresa.achar(pedida)
    if (!achada) return null
    const { id, pasta } = achada
    return { id, pasta, nome: await lerNomeEmpresa(pasta, null) }
  }

  async function autonomia(pasta: string, id?: string | null): Promise<Autonomia> {
    const pausada = (await empresa.achar(id))?.acoesPausadas || (await lerEmpresa(pasta)).acoesPausadas === true
    return { modo, pausada }
  }

  function aoEvento(evento: Acontecimento) {
    janelas.contar(evento)
    if (evento.kind === 'edited') invalidar()
    operacao.aoEvento(evento)
  }

  const conector = criarModoClaude({
    info: { slug: nomeDePacote(nome, 'produto'), nome, versao: app.getVersion(), appId },
    dirDados: app.getPath('userData'),
    ferramentas: criarFerramentas({
      raiz: empresa.pasta,
      permitidas: ferramentasDoClaude(modo),
      lerPainel: pasta => lerPainel(pasta),
      resolverEmpresa,
      autonomia,
      dirModelo: edicao.dirModelo,
      financeiro,
      ...(operacao.disponivel && { operacao }),
      google,
      especialistas,
      aoEvento,
      log,
    }),
    aoEvento,
    aoMudar: () => janelas.emitirClaude({ t: 'estado' }),
    log,
    forcarLigado: partida.conectorForcado,
  })
  return {
    ...conector,
    parar() {
      especialistas.parar()
      return conector.parar()
    },
  }
}
