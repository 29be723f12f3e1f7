import { lerRotina } from '../equipe/agenda/rotina.ts'
import { criarEndpoint } from '../motor/endpoint.ts'
import { ligarAssistente } from './assistente.ts'
import type { Casca } from './casca.ts'
import { criarConector } from './conector.ts'
import { criarCopiaDoDiagnostico } from './diagnostico.ts'
import type { EmpresaAberta } from './empresa-aberta.ts'
import { observarNotas } from './observador.ts'
import { servirPaginas } from './paginas-do-app.ts'
import { criarLeitorDoPainel } from './painel-da-tela.ts'

const MAIOR_COPIA = 4000

/** Builds what serves the open company. It stays until the process ends: another company gets a new process. */
export function montarComponentes(casca: Casca, empresa: EmpresaAberta) {
  const { shell, produto, pecas, chave, mensagens, log } = casca
  const endpoint = criarEndpoint({
    base: produto.endpoint,
    chaveDaConta: chave.ler,
    fetchFn: (endereco, opcoes) => shell.net.fetch(endereco, opcoes),
  })
  const lerPainel = criarLeitorDoPainel({ edicao: produto.edicao, log })
  pecas.lerRotina ??= lerRotina
  const { invalidar } = servirPaginas(casca, { empresa, lerPainel })
  observarNotas(empresa.pasta, invalidar)
  ligarAssistente(casca, { empresa, endpoint, lerPainel })
  pecas.conector ??= criarConector(casca, { empresa, lerPainel, invalidar })
  pecas.copiarDiagnostico = criarCopiaDoDiagnostico(casca, empresa.pasta)
  mensagens.atender('claude:copiar', false, texto => {
    if (typeof texto !== 'string' || texto.length > MAIOR_COPIA) return false
    shell.clipboard.writeText(texto)
    return true
  })
}
