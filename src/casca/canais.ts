// All that windows and main process say to each other. The bridge script, the handlers and the pages take their types
// from here: channel → what it carries and, for a request, what answers it.
import type { Objeto } from '../negocio/texto.ts'
import type { Retrato } from '../operacao/retrato.ts'

/** From a window, without an answer. */
export interface Avisos {
  chat: [comando: ComandoDoChat]
  pronto: []
  'claude:abrir': []
  'boasvindas:abrir': []
  'boasvindas:fechar': []
}

/** From a window, with an answer. */
export interface Pedidos {
  'claude:estado': () => EstadoDoConector | null
  'claude:acao': (nome: string, dados: Objeto | null) => RespostaDoConector
  'claude:copiar': (texto: string) => boolean
  'boasvindas:estado': () => PrimeirosPassos | null
  'boasvindas:negocio': (negocio: Partial<DadosDoNegocio>) => Resposta
  'boasvindas:marcar': (passo: string) => boolean
  'boasvindas:abrir-pedido': (qual: PedidoPronto) => Resposta & { link?: string }
  operacao: (nome: keyof PedidosDaOperacao, dados: PedidosDaOperacao[keyof PedidosDaOperacao]) => RespostaDaOperacao
  'grupo:adicionar': (empresa: LugarDaEmpresa & { nome: string }) => Resposta & { id?: string }
  'grupo:lugar': (lugar: LugarDaEmpresa & { id: string }) => Resposta
  'grupo:entrar': (empresa: { id: string }) => Resposta & { reabrindo?: boolean }
  'grupo:remover': (empresa: { id: string }) => Resposta & { cancelado?: boolean }
  'grupo:pausa': (pausa: { id: string; pausada: boolean }) => Resposta & { pausada?: boolean }
  'grupo:desfazer-nota': (mudanca: { id: string; nota: string }) => Resposta
  'grupo:tirar-pagina': (pagina: { id: string; endereco: string }) => Resposta
}

/** From the main process: `chat` to the main window only, `claude` to every window. */
export interface Eventos {
  chat: EventoDoChat
  claude: EventoDoClaude
}

/** The bridge object that every page finds in its global scope. An empty company means the open one. */
export interface Ponte {
  enviar(comando: ComandoDoChat): void
  /** The page has one listener: a second call replaces it. */
  aoReceber(ouvir: (evento: EventoDoChat) => void): void
  pronto(): void
  /** The operating system: "darwin", "win32"… */
  sistema: string
  claude: {
    estado(): Promise<EstadoDoConector | null>
    acao(nome: string, dados?: object | null): Promise<RespostaDoConector>
    /** False when the text did not reach the clipboard: it takes at most 4,000 characters. */
    copiar(texto: string): Promise<boolean>
    abrir(): void
    aoMudar(ouvir: (evento: EventoDoClaude) => void): void
  }
  boasVindas: {
    estado(): Promise<PrimeirosPassos | null>
    salvarNegocio(negocio: Partial<DadosDoNegocio>): Promise<Resposta>
    marcar(passo: string): Promise<boolean>
    abrirPedido(qual: PedidoPronto): Promise<Resposta & { link?: string }>
    abrir(): void
    fechar(): void
  }
  operacao: {
    estado(empresa?: string): Promise<(Retrato & RespostaDaOperacao) | RecusaDaOperacao>
    salvarFicha(empresa: string, dados: object): Promise<RespostaDaOperacao>
    fichaDe(empresa: string): Promise<RespostaDaOperacao>
    abrirFicha(empresa?: string): Promise<RespostaDaOperacao>
    fecharFicha(): Promise<RespostaDaOperacao>
    /** Without data the draft is deleted. */
    guardarRascunho(empresa: string, dados?: object | null): Promise<RespostaDaOperacao>
    lerRascunho(empresa: string): Promise<RespostaDaOperacao>
    escolher(empresa: string, frente: string, solucao: string): Promise<RespostaDaOperacao>
    pular(empresa: string, frente: string, pular?: boolean): Promise<RespostaDaOperacao>
    abrirPendencia(empresa: string, id: string): Promise<RespostaDaOperacao>
    pendenciaFeita(empresa: string, id: string): Promise<RespostaDaOperacao>
    continuar(empresa: string): Promise<RespostaDaOperacao>
    rodar(empresa: string): Promise<RespostaDaOperacao>
    demo(empresa: string, ligar?: boolean): Promise<RespostaDaOperacao>
    identidadeDoEstudio(empresa: string, negocio: string): Promise<RespostaDaOperacao>
    desligarDoEstudio(empresa: string, esquecer?: boolean): Promise<RespostaDaOperacao>
    escolherLogo(empresa: string): Promise<RespostaDaOperacao>
  }
  grupo: {
    adicionar(empresa: Partial<LugarDaEmpresa> & { nome: string }): Promise<Resposta & { id?: string }>
    lugar(lugar: Partial<LugarDaEmpresa> & { id: string }): Promise<Resposta>
    /** While `reabrindo`, the app is about to start again in the other company. */
    entrar(id: string): Promise<Resposta & { reabrindo?: boolean }>
    remover(id: string): Promise<Resposta & { cancelado?: boolean }>
    pausar(id: string, pausada: boolean): Promise<Resposta & { pausada?: boolean }>
    desfazerNota(id: string, nota: string): Promise<Resposta>
    tirarPaginaDoAr(id: string, endereco: string): Promise<Resposta>
  }
}

declare global {
  interface Window {
    /** Missing in a page opened outside the app. */
    produto?: Ponte
  }
}

/** `mensagem` is a whole sentence for the person. */
export interface Resposta {
  ok: boolean
  mensagem: string
}

export interface LugarDaEmpresa {
  cidade: string
  uf: string
  pais: string
  lat?: number | null
  lon?: number | null
}

// the conversation with the app's own assistants

export type ComandoDoChat =
  | { t: 'chat:send'; text: string; agente?: string }
  | { t: 'chat:start'; mode: 'new' | 'resume' }
  | { t: 'chat:interrupt' }
  | { t: 'chat:stop' }
  /** The account key, as the person typed it: the shell keeps it, the assistant never sees it. */
  | { t: 'chat:chave'; chave: string }

export type EstadoDaConversa = 'idle' | 'thinking' | 'working' | 'error' | 'off'

export type EventoDoChat =
  | { t: 'status'; status: EstadoDaConversa }
  | ({ t: 'event'; at: number } & (
      | { kind: 'prompt'; status: 'thinking' }
      | { kind: 'error'; status: 'error' }
      | { kind: 'stop'; status: 'idle' }
      | EventoDeNota
    ))
  | { t: 'chat-replay'; items: ItemGuardado[] }
  | ({ t: 'chat'; at?: number } & (ItemDoChat | ItemAoVivo))

/** Part of the conversation's history. */
export type ItemDoChat =
  | { kind: 'started'; resumed: boolean }
  | { kind: 'ended' }
  | { kind: 'aviso' | 'user'; text: string }
  | { kind: 'msg-start' }
  | { kind: 'text-start' | 'thinking-start'; idx: number }
  | { kind: 'text-full' | 'thinking-full'; idx: number; text: string }
  | { kind: 'tool-start'; id: string; name: string; title: string }
  | { kind: 'tool-input'; id: string; name: string; title: string; summary: string }
  | { kind: 'tool-result'; id: string; isError: boolean; preview: string; lines: number }
  | { kind: 'error'; message: string }
  | { kind: 'result'; ok: boolean; subtype: 'success' | 'interrupted' | 'error' }

export type ItemGuardado = { t: 'chat'; at: number } & ItemDoChat

/** Shown as it happens and never stored. */
export type ItemAoVivo =
  /** `pedeChave`: the AI needs an account key, and there is none or the server refused it. */
  | { kind: 'state'; running: boolean; busy: boolean; hasPrevious: boolean; pedeChave: boolean }
  | { kind: 'busy'; busy: boolean }
  | { kind: 'text' | 'thinking'; idx: number; text: string }

/** `rel` is relative to the business folder; all three with forward slashes. */
export interface ArquivoDoEvento {
  rel: string
  abs: string
  name: string
}

/** What an assistant does with the notes. `deOutra`: the file is not the open company's, whatever its name there. */
export type EventoDeNota =
  | { kind: 'search'; status: 'working'; pattern: string }
  | { kind: 'read'; status: 'working'; file: ArquivoDoEvento; deOutra?: true }
  | {
      kind: 'edited'
      status: 'working'
      file: ArquivoDoEvento
      deOutra?: true
      contexto?: boolean
      google?: boolean
      substituiu?: boolean
    }

// what happens outside that conversation

/** "estado": something about the connection changed, ask for it again. "nome": the open company has this name now. */
export type EventoDoClaude =
  { t: 'estado' } | { t: 'nome'; nome: string } | ({ t: 'event'; at: number } & Acontecimento)

export type Acontecimento =
  | EventoDeNota
  | ({ kind: 'claude' } & ChamadaDoClaude)
  | { kind: 'especialista'; fase: 'inicio'; especialista: string; status: 'working' }
  | { kind: 'especialista'; fase: 'pronto' | 'erro'; especialista: string; segundos: number }
  | ({ kind: 'missao' } & (AvisoDaEquipe | FimDaDemo))
  | ({ kind: 'operacao' } & MudancaDaOperacao)

export type ChamadaDoClaude =
  | { tipo: 'conectou'; cliente: string }
  | { tipo: 'ferramenta'; cliente: string; ferramenta: string; erro: boolean }
  | { tipo: 'fluxo'; cliente: string; fluxo: string }
  | { tipo: 'ponte-velha'; versao: number }

export interface AvisoDaEquipe {
  fase: 'inicio' | 'passo' | 'com_voce' | 'fim'
  agente: string
  titulo: string
  cor: string
  texto: string
  onde?: string
  frente?: string
  solucao?: string
  motivo?: string
  resultado?: string
  pendencia?: string
  fechou?: string
  empresa?: string
  empresa_nome?: string
  /** The address itself never reaches a window, only its host. */
  temLink?: true
  site?: string
  demo?: true
}

/** The team's demonstration has come to its end. */
export interface FimDaDemo {
  fase: 'demo-fim'
  demo: true
  empresa?: string
  empresa_nome?: string
}

export type AbaDaCentral = 'agenda' | 'mapa' | 'equipe' | 'comvoce'

/** Without `empresa`, any company's. */
export interface MudancaNaEmpresa {
  oQue: 'instancia' | 'comvoce' | 'mapa' | 'agenda' | 'identidade' | 'paginas'
  empresa?: string
}

export type MudancaDaOperacao =
  | MudancaNaEmpresa
  | { oQue: 'demo' }
  | { oQue: 'falar'; texto: string }
  | { oQue: 'abrir'; empresa?: string; aba?: AbaDaCentral }

/** Request of the operation hub → its data. */
export interface PedidosDaOperacao {
  estado: { empresa: string }
  'ficha-salvar': { empresa: string; dados: Objeto }
  'ficha-de': { empresa: string }
  'ficha-abrir': { empresa: string }
  'ficha-fechar': Record<string, never>
  'ficha-rascunho': { empresa: string; dados: Objeto | null }
  'ficha-rascunho-ler': { empresa: string }
  'solucao-escolher': { empresa: string; frente: string; solucao: string }
  'solucao-pular': { empresa: string; frente: string; pular: boolean }
  'comvoce-abrir': { empresa: string; id: string }
  'comvoce-feito': { empresa: string; id: string }
  continuar: { empresa: string }
  rodar: { empresa: string }
  demo: { empresa: string; ligar: boolean }
  'identidade-estudio': { empresa: string; negocio: string }
  'identidade-desligar': { empresa: string; esquecer: boolean }
  'identidade-logo': { empresa: string }
}

/** Each request adds fields of its own. */
export interface RespostaDaOperacao extends Objeto {
  ok: boolean
  mensagem?: string
}

export interface RecusaDaOperacao extends RespostaDaOperacao {
  ok: false
}

// the connection with the person's own Claude

export interface EstadoDoConector {
  nome: string
  sozinho: boolean
  /** The person turned the connection on. */
  ativo: boolean
  /** The local server is listening. */
  ligado: boolean
  uso: {
    clientes: Record<string, { primeira: number; ultima: number; chamadas: number }>
    ultima: {
      cliente: string
      tipo: string
      ferramenta: string | null
      fluxo: string | null
      quando: number
    } | null
  }
  avisoPonte: boolean
  desktop: { instalado: boolean; como?: string }
  code: { instalado: boolean; configurado: boolean; portaVelha: boolean }
  chrome: { instalada: boolean; onde: { navegador: string; perfil: string; versao: string }[]; navegadores: string[] }
  ondePacotes: string
  caminhoDesktop: string
  inicio: { disponivel: boolean; ligado: boolean }
  ficaLigado: 'bandeja' | ''
  mac: boolean
  google: SituacaoDoGoogle | null
  pedidoTeste: string
  fluxos: FluxoDoConector[]
  /** Only in editions that publish pages. */
  paginasNoAr?: PaginaNoAr[]
}

export interface SituacaoDoGoogle {
  disponivel: boolean
  versao: string
  credencial: 'propria' | 'produto' | null
  credencialDoApp: boolean
  verificado: boolean
  conectado: boolean
  conta: string | null
  servicos: string[]
  somenteLeitura: boolean
  desde: number | null
  entrando: boolean
  ultimaEntrada: { ok: boolean; mensagem: string; quando: number } | null
  liberacoes: { servico: string; empresa: string | null; ate: number }[]
  /** When the last of them ends; 0 without any. */
  liberadoAte: number
  servicosDisponiveis: { id: string; nome: string; basico?: true }[]
}

export interface FluxoDoConector {
  id: string
  titulo: string
  /** The workflow uses the browser. */
  chrome: boolean
}

export interface PaginaNoAr {
  endereco: string
  link: string | null
  situacao: 'no-ar' | 'retirada' | 'bloqueada'
  /** False: this computer's record stood in for the server's list. */
  conferida: boolean
}

export interface RespostaDoConector extends Resposta {
  comandos?: string[]
  link?: string
}

// the first steps

export type Passo = 'negocio' | 'claude' | 'contexto' | 'catalogo' | 'entrega'
export type PedidoPronto = 'contexto' | 'entrega'

export interface DadosDoNegocio {
  nome: string
  nicho: string
  site: string
  cor: string
}

export interface PrimeirosPassos {
  nome: string
  substantivo: string
  sozinho: boolean
  organizacao: string
  empresa: DadosDoNegocio
  rotulos: { nicho: string; exemploNicho: string }
  /** In the order of the screen. */
  feito: Record<Passo, boolean>
  feitos: number
  total: number
  concluido: boolean
  ficha: { preenchida: boolean; rodar: boolean } | null
  claude: { ativo: boolean; ligado: boolean; mac: boolean; desktopInstalado: boolean; conectados: string[] } | null
  especialistas: { id: string; titulo: string; quando: string; exemplo: string }[]
  avisoCatalogo: string
  fluxos: FluxoDoConector[]
  pedidos: Record<PedidoPronto, string>
}
