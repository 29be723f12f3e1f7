// Every wait, limit and sentence of the self-check.

/** What a screen gets to answer before it is looked at, in milliseconds. */
export const ESPERAS = {
  depoisDaCarga: 6000,
  entreOlhadas: 500,
  sairDaEntrada: 1500,
  deixarAEntrada: 1200,
  entreLeiturasDaResposta: 3000,
  abrirTela: 3500,
  conectar: 3500,
  janela: 3000,
  rolar: 400,
  passoDaFicha: 700,
  demonstracao: 6000,
  cliqueNaCentral: 1800,
  fecharCentral: 600,
}

export const LIMITES = {
  /** Beyond the first wait, in milliseconds. */
  telaPronta: 40_000,
  captura: 20_000,
  grafo: 10_000,
  fechar: 3000,
  demonstracao: 60_000,
  pedidoLento: 1500,
  /** How often the screen is asked. */
  olhadasNoChat: 60,
  leiturasDaResposta: 40,
  /** Equal readings in a row that end an answer; the first ones still show the question alone. */
  leiturasParadas: 3,
  primeiraLeituraParada: 3,
  textoDoChat: 600,
  textoDaCentral: 400,
  cliquesNaCentral: 8,
  ferramentas: 40,
}

export const FRASES = {
  capturaParou: 'a captura da tela não voltou em 20 s',
  renderCaiu: (motivo: string) => `render caiu: ${motivo}`,
  demorou: (segundos: number) => `[app] a tela levou ${segundos} s para ficar pronta`,
  naoGravou: (motivo: string) => `não deu para gravar o resultado: ${motivo}`,
  semResposta: 'sem resposta',

  telaNaoLida: (motivo: string) => `não deu para ler a tela: ${motivo}`,
  semPonte: 'a ponte com o app (ponte.js) não carregou',
  semGlobo: 'o globo não montou',
  semChat: 'o chat não montou',
  abrirEmpresa: (motivo: string) => `abrir a Visão Empresa: ${motivo}`,
  empresaFechada: 'a Visão Empresa não abriu',
  guiaNaFrente: 'o cartão de primeiros passos ficou na frente da Visão Empresa',
  grupoErrado: (motivo: string) => `o grupo de empresas não respondeu direito: ${motivo}`,
  naoFechou: 'a janela não fechou ao clicar no X',

  conectarFechada: 'a janela Conectar ao Claude não abriu (falta PRODUTO_MCP_TESTE)',
  conectarSemEstado: 'a janela Conectar ao Claude não carregou o estado',
  conectarSemPasso: (id: string) => `o passo ${id} não aparece na janela Conectar ao Claude`,
  passosFechados: 'a janela Primeiros passos não abriu',
  passosSemEstado: 'a janela Primeiros passos não carregou o estado',
  fichaFechada: 'a janela Ficha da empresa não abriu',
  fichaVazia: 'a janela Ficha da empresa não carregou',
  fichaSemPasso: (passo: number) => `a ficha não tem o passo ${passo} no progresso`,

  semOperacao: 'operação: esta edição não tem a ficha nem a Central; estes passos não rodaram',
  operacaoSemPasta: 'operação: gravar ficha e chamar ferramentas só com pasta de teste (PRODUTO_PASTA)',
  operacao: (motivo: string) => `operação: ${motivo}`,
  fichaNaoGravada: (motivo: string) => `operação: a ficha não foi gravada: ${motivo}`,
  ferramenta: (nome: string, motivo: string) => `operação: ${nome}: ${motivo}`,
  ferramentaDesconhecida: (nome: string) => `ferramenta desconhecida: ${nome}`,
  demonstracaoParada: (motivo: string) => `operação: a demonstração não começou: ${motivo}`,
  semRetrato: (motivo: string) => `operação: o retrato não veio: ${motivo}`,
  abrirCentral: (motivo: string) => `abrir a Central: ${motivo}`,
  cliquesSemPasta: 'cliques na Central: só com pasta de teste (PRODUTO_PASTA)',
  semBotaoNaCentral: (nome: string) => `a Central não tem o botão ${nome}`,
  centralFechada: (motivo: string) => `a Central não abriu: ${motivo}`,
  telaNaoMudou: 'a tela não mudou',

  documento: (motivo: string) => `documento: ${motivo}`,
  semPdf: 'documento: o PDF não saiu (ficou a cópia em HTML)',
  paginaUnica: (paginas: number | null) => `documento: a página única saiu com ${paginas} páginas`,
  semImagem: 'documento: a imagem da página não saiu',
  poucasPaginas: (paginas: number | null) => `documento: o PDF saiu com ${paginas} página(s)`,

  semConector: 'conector: o teste não foi preparado',
  conector: (motivo: string) => `conector: ${motivo}`,
}
