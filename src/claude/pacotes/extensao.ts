import { basename, dirname } from 'node:path'
import type { Definicao } from '../../ferramentas/formato.ts'
import type { Fluxos } from '../fluxos/fluxos.ts'
import { listarPrompts } from '../servidor/metodos.ts'
import { comoOClaudeAge } from './como-age.ts'
import type { Entrada } from './zip.ts'

/** Format of both packages. Nothing compares it: an installed extension goes on with a newer app. */
const VERSAO_PACOTES = 2
/** Says what it is whatever lies in the folders above it. */
const PONTE = 'server/ponte.cjs'
const ICONE = 'icon.png'

export interface InfoDosPacotes {
  slug: string
  nome: string
  versao: string
  autor: string
}

interface Conteudo {
  info: InfoDosPacotes
  /** Path of this computer's connection file. */
  arquivo: string
  defs: Definicao[]
  fluxos: Fluxos
  /** The bridge program. */
  ponte: Uint8Array
  /** PNG. */
  icone: Uint8Array | null
}

/** What the bridge answers with while it can't reach the app. */
const instantaneo = ({ info: { slug, nome, versao }, defs, fluxos }: Conteudo) => ({
  versao: VERSAO_PACOTES,
  serverInfo: { name: slug, title: nome, version: versao },
  // with the app closed nobody can know of a pause, or record an action
  instrucoes: fluxos.instrucoes({ modo: 'rascunho' }),
  tools: defs,
  prompts: listarPrompts(fluxos),
})

/** How Claude Desktop shows the extension and runs the bridge. */
function manifestoMcpb({ info: { slug, nome, versao, autor }, arquivo, defs, fluxos, icone }: Conteudo) {
  return {
    manifest_version: '0.3',
    name: slug,
    display_name: nome,
    version: versao,
    description: `Conecta o Claude ao app ${nome}: contexto do negócio, notas, painel, rascunhos e fluxos de trabalho.`,
    long_description: `Liga o Claude Desktop ao app ${nome} instalado neste computador. O Claude passa a ler o contexto do seu negócio, as notas e o painel, a salvar rascunhos e a seguir os fluxos de trabalho do app. ${comoOClaudeAge(fluxos.modo === 'agir')} O app ${nome} precisa estar aberto.`,
    author: { name: autor || nome },
    ...(icone && { icon: ICONE }),
    server: {
      type: 'node',
      entry_point: PONTE,
      mcp_config: {
        command: 'node',
        args: [`\${__dirname}/${PONTE}`],
        env: {
          PRODUTO_CONEXAO: arquivo,
          PRODUTO_DADOS_NOME: basename(dirname(arquivo)),
          PRODUTO_NOME: nome,
        },
      },
    },
    tools: defs.map(({ name, description }) => ({ name, description })),
    tools_generated: true,
    prompts_generated: true,
    keywords: ['negocio', 'gestao', 'notas', 'rascunhos'],
    compatibility: { platforms: ['win32', 'darwin'], runtimes: { node: '>=18.0.0' } },
  }
}

/** The extension that connects Claude Desktop, made on this computer: it carries the way to the connection file. */
export const arquivosMcpb = (conteudo: Conteudo): Entrada[] => [
  { nome: 'manifest.json', dados: JSON.stringify(manifestoMcpb(conteudo), null, 2) },
  { nome: PONTE, dados: conteudo.ponte },
  { nome: 'server/instantaneo.json', dados: JSON.stringify(instantaneo(conteudo)) },
  ...(conteudo.icone ? [{ nome: ICONE, dados: conteudo.icone }] : []),
]
