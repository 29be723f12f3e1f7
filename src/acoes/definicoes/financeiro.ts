import {
  type Definicao,
  EMPRESA,
  ESCRITA_LIVRO,
  frases,
  inteiro,
  item,
  LEITURA,
  lista,
  logico,
  numero,
  OBJ,
  objeto,
  texto,
  umDe,
} from './formato.ts'

const COM_GOOGLE =
  'Com a conta Google conectada ao app, os lançamentos ficam marcados e o chat com IA incluída do app deixa de ler os números financeiros desta empresa, porque ele conversa pelo servidor do app. A tela e você continuam lendo.'

const ITEM_DE_TEXTO = { type: 'string' }

const MAPA = objeto(
  'Como ler a planilha: obrigatório para .csv. Num extrato .ofx só valem "categoria_fixa" e "regras_de_categoria". Os nomes de coluna são os do cabeçalho da planilha.',
  {
    data: texto('A coluna da data. Para o que já foi pago ou recebido, é o dia em que o dinheiro entrou ou saiu.'),
    valor: texto(
      'A coluna do valor. Se a planilha tem bruto e líquido, é a do líquido: pergunte à pessoa qual das duas vale.',
    ),
    tipo: umDe(
      ['entrada', 'saida', 'sinal', 'coluna'],
      'entrada: a planilha toda é de entradas (vendas); saida: a planilha toda é de saídas (pagamentos); sinal: valor positivo entra e negativo sai (extrato); coluna: uma coluna diz o tipo de cada linha.',
    ),
    coluna_tipo: texto('Só com "tipo" "coluna": a coluna que diz se é entrada ou saída.'),
    valores_entrada: lista('Só com "tipo" "coluna": o que essa coluna traz numa entrada.', ITEM_DE_TEXTO),
    valores_saida: lista('Só com "tipo" "coluna": o que essa coluna traz numa saída.', ITEM_DE_TEXTO),
    categoria: texto('A coluna da categoria, como a pessoa já classifica.'),
    categoria_fixa: texto('Uma categoria para as linhas que ficarem sem nenhuma (ex.: "Vendas"). Até 40 letras.'),
    regras_de_categoria: lista(
      'Para linha sem categoria na planilha (e para extrato): a categoria pela descrição. Vale a primeira regra que bater.',
      item(
        {
          contem: texto('Um pedaço da descrição. Maiúsculas e acentos não contam.'),
          categoria: texto('A categoria, nas palavras da pessoa e combinada com ela. Até 40 letras.'),
        },
        ['contem', 'categoria'],
      ),
    ),
    descricao: texto('A coluna da descrição.'),
    situacao: texto('A coluna que diz se já foi pago ou recebido. Sem ela, vale "situacao_fixa".'),
    valores_realizado: lista(
      'Com "situacao": o que a coluna traz quando já foi pago ou recebido (ex.: "Pago", "Aprovada").',
      ITEM_DE_TEXTO,
    ),
    valores_aberto: lista(
      'Com "situacao": o que a coluna traz quando ainda vai ser pago ou recebido (ex.: "Pendente"). Linha com outra situação (cancelada, reembolsada) fica de fora.',
      ITEM_DE_TEXTO,
    ),
    situacao_fixa: umDe(
      ['realizado', 'aberto'],
      'Sem coluna de situação: realizado (o padrão: tudo já foi pago ou recebido) ou aberto (planilha só de contas a pagar ou a receber).',
    ),
    vencimento: texto('A coluna do vencimento do que está em aberto. Sem ela, vale a data da linha.'),
    identificador: texto(
      'Recomendado quando existe: a coluna com o código único de cada linha (código da venda ou da transação). Com ele, uma linha que mudou na planilha (de em aberto para paga) atualiza o mesmo lançamento em vez de criar outro.',
    ),
    formato_data: umDe(
      ['DD/MM/AAAA', 'MM/DD/AAAA', 'AAAA-MM-DD'],
      'Só quando o app pedir: ele recusa o arquivo quando as datas servem tanto para dia/mês como para mês/dia. Confirme com a pessoa antes de escolher.',
    ),
    formato_numero: umDe(['br', 'us'], 'Só quando o app pedir: br é 1.234,56 e us é 1,234.56.'),
  },
)

const LANCAMENTO = item({
  id: texto(
    'Só para corrigir um lançamento que já existe: o "id" dele (em financeiro_ler, com "ver" "lancamentos"). Sem ele, o lançamento é novo.',
  ),
  data: texto('AAAA-MM-DD. Em "realizado", o dia em que o dinheiro entrou ou saiu, que não pode estar no futuro.'),
  tipo: umDe(['entrada', 'saida'], 'entrada: dinheiro que entra; saida: dinheiro que sai.'),
  valor: numero('Em reais, número puro e positivo, com até duas casas (ex.: 1200.5). Nunca texto.'),
  categoria: texto('A categoria, nas palavras da pessoa (ex.: "Aluguel", "Vendas do curso"). Até 40 letras.'),
  descricao: texto('O que foi, em poucas palavras. Até 120 letras.'),
  situacao: umDe(['realizado', 'aberto'], 'realizado (o padrão): já foi pago ou recebido; aberto: ainda vai ser.'),
  vencimento: texto('Obrigatório em "aberto": AAAA-MM-DD.'),
})

export const DEFINICOES_DO_FINANCEIRO: Definicao[] = [
  {
    name: 'financeiro_importar',
    title: 'Importar lançamentos financeiros',
    description: frases(
      'Importa para o livro financeiro da empresa um arquivo que está na pasta dela: planilha em .csv (vendas, pagamentos, contas a pagar) ou extrato bancário em .ofx.',
      'Quem lê o arquivo e faz todas as somas é o app: não copie nem some nada.',
      'Planilha precisa de "mapa" (qual coluna é a data, qual é o valor e como separar entrada de saída). Chame primeiro sem "mapa" para receber as colunas e uma amostra, e monte o mapa com o que a pessoa disser da planilha dela: nunca deduza o que é uma coluna.',
      'Linha que o app não entende (valor ou data fora do padrão, situação fora do mapa) fica de fora e volta em "puladas", com o motivo. Não lance essas linhas por conta própria: mostre à pessoa.',
      'Importar o mesmo arquivo de novo não duplica nada.',
      'Depois de importar, diga à pessoa os números de "totais_do_arquivo" como vieram e pergunte se batem com o que ela conhece.',
      'Com "so_conferir" true, o app lê e soma sem gravar.',
      COM_GOOGLE,
    ),
    inputSchema: OBJ(
      {
        empresa: EMPRESA,
        arquivo: texto(
          'O caminho relativo à pasta da empresa (ex.: "financeiro/vendas-novembro.csv", "financeiro/extrato.ofx"). Só vale arquivo de dentro dessa pasta.',
        ),
        mapa: MAPA,
        so_conferir: logico('true: o app lê o arquivo e devolve as somas sem gravar nada.'),
      },
      ['arquivo'],
    ),
    annotations: ESCRITA_LIVRO,
  },
  {
    name: 'financeiro_lancar',
    title: 'Lançar no financeiro',
    description: frases(
      'Lança no livro financeiro da empresa o que a pessoa disse nesta conversa (uma venda, uma conta paga, uma conta a pagar), até 50 lançamentos por chamada.',
      'Só entra valor, data e descrição que a pessoa disse ou confirmou agora, ou que você leu nesta conversa num documento dela: nada de memória, de conversa antiga, de estimativa ou de soma sua para tapar um buraco.',
      '"valor" é um número puro e positivo (ex.: 1200.5); "tipo" diz se o dinheiro entrou ou saiu.',
      '"situacao" é "realizado" para o que já foi pago ou recebido (com a "data" desse dia) e "aberto" para o que ainda vem (com "vencimento").',
      '"categoria" vai nas palavras da pessoa.',
      'Com "id", corrige um lançamento que já existe: mudam só os campos enviados, e a versão anterior fica guardada. É assim que se dá baixa numa conta em aberto ("situacao" "realizado" e a "data" do pagamento).',
      '"saldo" anota quanto havia em caixa no fim de um dia. É dele que o app tira o caixa; sem ele, o caixa fica sem leitura.',
      'Um item recusado derruba a chamada inteira, com o motivo.',
      'Lançamento igual a um que já existe não é repetido.',
      'Para muitos de uma vez, prefira um arquivo na pasta da empresa e financeiro_importar.',
      COM_GOOGLE,
    ),
    inputSchema: OBJ({
      empresa: EMPRESA,
      lancamentos: lista('Os lançamentos, até 50.', LANCAMENTO, { maxItems: 50 }),
      saldo: objeto(
        'Quanto havia em caixa no fim de um dia, como a pessoa disse (ou como o extrato mostra). O app soma as entradas e tira as saídas lançadas depois desse dia.',
        {
          data: texto('O dia do saldo, AAAA-MM-DD. Não pode estar no futuro.'),
          valor: numero('O saldo em reais, número puro. Pode ser negativo.'),
        },
        ['data', 'valor'],
      ),
      fonte: texto(
        'De onde a pessoa tirou os números (ex.: "ditado pela dona em 14/11", "recibos do mês"). Até 90 letras.',
      ),
    }),
    annotations: ESCRITA_LIVRO,
  },
  {
    name: 'financeiro_ler',
    title: 'Ler o financeiro',
    description: frases(
      'Lê as contas do livro financeiro, calculadas pelo app.',
      'Com "ver" "resumo" (o padrão): entradas, saídas e resultado de uma janela de datas, por categoria e por mês, as contas a pagar e a receber (as vencidas separadas das que ainda vão vencer) e o caixa (só quando a pessoa deu um saldo de partida).',
      'Com "em_aberto": a lista das contas em aberto. Com "lancamentos": os lançamentos da janela, cada um com o seu "id".',
      'Repita os números como vieram: sem soma nova, sem arredondar, sem preencher nada.',
      '"valor" null é "sem lançamento", nunca zero, e vem com o motivo. Cada número diz quantos lançamentos entraram nele e a data do mais recente.',
      'Sem "inicio" e "fim", vale a janela que a tela mostra.',
    ),
    inputSchema: OBJ({
      empresa: EMPRESA,
      ver: umDe(['resumo', 'em_aberto', 'lancamentos'], 'O que ler. Sem ele, "resumo".'),
      inicio: texto('Primeiro dia da janela, AAAA-MM-DD. Vai junto com "fim".'),
      fim: texto('Último dia da janela, AAAA-MM-DD.'),
      limite: inteiro('Só com "lancamentos": quantos devolver, de 1 a 300 (o padrão é 100).'),
    }),
    annotations: LEITURA,
  },
  {
    name: 'financeiro_cancelar',
    title: 'Cancelar lançamentos',
    description: frases(
      'Cancela lançamentos do livro sem apagar nada: a linha continua no arquivo, marcada como cancelada, e sai de todas as somas.',
      'Use quando a pessoa disser que um lançamento não vale (repetido, de outra empresa, gasto pessoal), ou para tirar um arquivo que não devia ter entrado ("arquivo": tudo o que veio dele).',
      // cancelled rows stay out of the next import too: the money would be missing
      'Importação feita com o mapa errado não se cancela: importe de novo com o mapa certo e siga os avisos.',
      'Só o que a pessoa pediu ou confirmou nesta conversa, sempre com o "motivo".',
      'Lançamento cancelado não volta numa nova importação do mesmo arquivo.',
      'Para mudar um campo (categoria, data, baixa de uma conta) não cancele: use financeiro_lancar com o "id".',
    ),
    inputSchema: OBJ(
      {
        empresa: EMPRESA,
        ids: lista(
          'O "id" de cada lançamento a cancelar (em financeiro_ler, com "lancamentos"). Mande "ids" ou "arquivo", não os dois.',
          ITEM_DE_TEXTO,
          { maxItems: 200 },
        ),
        arquivo: texto(
          'O caminho de um arquivo importado, igual ao que está em "fonte" (ex.: "financeiro/vendas-novembro.csv"): cancela todo lançamento que vale e veio dele.',
        ),
        motivo: texto('Por que está sendo cancelado, em uma frase. Até 200 letras.'),
      },
      ['motivo'],
    ),
    annotations: ESCRITA_LIVRO,
  },
]
