import { type Definicao, EMPRESA, ESCRITA_PAINEL, frases, LEITURA, lista, numero, OBJ, texto, umDe } from './formato.ts'

export const DEFINICOES_DO_GRUPO: Definicao[] = [
  {
    name: 'grupo_ler',
    title: 'Ler o grupo de empresas',
    description: frases(
      'Lê o grupo de empresas da pessoa: cada empresa com o identificador, o nome, o lugar, a situação da leitura e os indicadores (receita, despesas, resultado, margem, caixa, pessoas, metas), mais os totais do grupo, a comparação entre as empresas e os meses consolidados.',
      'Número null é "não lido", nunca zero, e cada total diz quantas empresas entraram na soma e por que as outras ficaram de fora.',
      'Use para comparar empresas, para montar a visão ou o plano do grupo e para achar o identificador de uma empresa antes de agir nela.',
    ),
    inputSchema: OBJ(),
    annotations: LEITURA,
  },
  {
    name: 'grupo_plano_salvar',
    title: 'Salvar o plano do grupo',
    description: frases(
      'Grava o plano do grupo, que aparece na tela "Plano do grupo" do app: o nome do grupo, as metas e a nota do plano.',
      'Só o que a pessoa definiu ou aprovou nesta conversa.',
      'Muda só o que você manda; "metas", quando vai, substitui a lista inteira.',
      'Meta ligada a um "indicador" do grupo (receita, despesas, resultado, margem, caixa) vai sem "atual": o app usa o total que ele já calcula das empresas e diz quantas entraram na soma.',
      'Meta livre (sem "indicador") leva "atual" com um número lido numa fonte, ou vai sem ele: nunca zero no lugar de não lido.',
      'Números puros (ex.: 1200000), nunca texto.',
      'A nota é texto simples, em parágrafos curtos; texto vazio apaga a nota.',
    ),
    inputSchema: OBJ({
      nome: texto('O nome do grupo, como a pessoa chama o conjunto das empresas dela. Até 80 letras.'),
      metas: lista(
        'As metas do grupo. Substituem a lista anterior inteira.',
        OBJ(
          {
            rotulo: texto('O nome da meta. Até 80 letras.'),
            indicador: umDe(
              ['receita', 'despesas', 'resultado', 'margem', 'caixa'],
              'O indicador do grupo a que a meta está ligada. Com ele, o valor atual é o total do grupo.',
            ),
            alvo: numero('O alvo, em número puro. Para "margem", em pontos percentuais (18 para 18%).'),
            atual: numero('Só em meta livre: o valor atual, lido numa fonte nesta conversa.'),
            formato: umDe(['brl', 'pct', 'inteiro'], 'Só em meta livre: como mostrar o número. Sem ele, "inteiro".'),
            prazo: texto('AAAA-MM ou AAAA-MM-DD.'),
          },
          ['rotulo', 'alvo'],
        ),
        { maxItems: 12 },
      ),
      nota: texto('A nota do plano, nas palavras da pessoa. Até 4000 letras.'),
    }),
    annotations: ESCRITA_PAINEL,
  },
  {
    name: 'empresa_lugar',
    title: 'Marcar o lugar da empresa no mapa',
    description: frases(
      'Marca no mapa do grupo a cidade onde a empresa fica, pela lista de municípios do Brasil que vem com o app.',
      'Use a cidade que a pessoa disse ou que já está nas notas dela; não deduza.',
      'Só é gravado quando o nome bate com uma única cidade. Com várias de mesmo nome, ou nenhuma, a resposta vem com "salvo" false, o motivo e as opções: pergunte o estado (ou o nome certo) à pessoa e chame de novo.',
      'Lugar fora do Brasil é a pessoa quem marca, na tela do grupo.',
      'Chamar de novo troca o lugar anterior.',
    ),
    inputSchema: OBJ(
      {
        empresa: EMPRESA,
        cidade: texto('O nome da cidade. Também vale "Campinas SP" ou "Campinas, SP".'),
        uf: texto('A sigla do estado, com duas letras, para um nome que se repete (ex.: "SP").'),
      },
      ['cidade'],
    ),
    annotations: ESCRITA_PAINEL,
  },
]
