// What each AI may call. A tool whose name stands in none of its lists does not exist for it.

export const FERRAMENTAS_CHAT = ['painel_ler', 'notas_buscar', 'nota_ler', 'rascunho_escrever']
export const FERRAMENTAS_GOOGLE = ['google_situacao', 'google_ler', 'google_agir']
export const FERRAMENTAS_FINANCEIRO = [
  'financeiro_importar',
  'financeiro_lancar',
  'financeiro_ler',
  'financeiro_cancelar',
]
export const FERRAMENTAS_CLAUDE = [
  ...FERRAMENTAS_CHAT,
  'negocio_contexto',
  'fluxos_listar',
  'fluxo_carregar',
  'contexto_salvar',
  'painel_atualizar',
  'grupo_ler',
  'grupo_plano_salvar',
  'empresa_lugar',
  'acao_registrar',
  'rotina_registrar',
  ...FERRAMENTAS_FINANCEIRO,
  'especialistas_listar',
  'especialista_consultar',
  'especialista_resultado',
  'conformidade_conferir',
  ...FERRAMENTAS_GOOGLE,
]
/** Only in editions whose Claude acts on its own. */
export const FERRAMENTAS_OPERACAO = [
  'equipe_avisar',
  'solucoes_plano',
  'solucao_marcar',
  'identidade_ler',
  'agenda_registrar',
]
/** Only in those of them that publish pages. */
export const FERRAMENTAS_PAGINAS = ['pagina_publicar', 'pagina_despublicar']

/** Names that the person's own Claude may call in an edition. */
export const ferramentasDoClaude = (modo: string, { paginas = false } = {}) =>
  modo === 'agir'
    ? [...FERRAMENTAS_CLAUDE, ...FERRAMENTAS_OPERACAO, ...(paginas ? FERRAMENTAS_PAGINAS : [])]
    : FERRAMENTAS_CLAUDE
