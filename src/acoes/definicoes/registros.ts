import { FRENTES_DO_REGISTRO } from '../../negocio/atividade.ts'
import { type Definicao, EMPRESA, ESCRITA_NOVA, frases, lista, OBJ, texto, umDe } from './formato.ts'

/** What the person's Claude tells the app of its own work. */
export const DEFINICOES_DOS_REGISTROS: Definicao[] = [
  {
    name: 'acao_registrar',
    title: 'Registrar uma ação',
    description: frases(
      'Registra no app uma ação que você ACABOU de executar para uma empresa (publicou, agendou, enviou, respondeu, ajustou). É por este registro que a pessoa acompanha o que foi feito.',
      'Uma chamada logo depois de cada ação.',
      'Só o essencial, em texto curto: sem listas de contatos, conteúdo de mensagens ou credenciais.',
      'Não serve para planos nem para o que ainda vai ser feito.',
      'A resposta traz "autonomia": quando ela vier pausada, pare de agir nesta empresa.',
    ),
    inputSchema: OBJ(
      {
        empresa: EMPRESA,
        frente: umDe(FRENTES_DO_REGISTRO, 'A frente de trabalho da ação. "outro" só quando nenhuma serve.'),
        o_que: texto('O que foi feito, em uma frase. Até 240 letras.'),
        onde: texto('Em qual conta ou ferramenta. Até 120 letras.'),
        link: texto('Um endereço https onde a pessoa vê o resultado.'),
        resultado: texto('O que aconteceu (ex.: "agendado para amanhã às 9h"). Até 300 letras.'),
      },
      ['o_que'],
    ),
    annotations: ESCRITA_NOVA,
  },
  {
    name: 'rotina_registrar',
    title: 'Registrar a rotina do dia',
    description: frases(
      'Registra a rotina diária de uma empresa. Por este registro o app mostra à pessoa quando ela rodou pela última vez ("a rotina rodou hoje às 7h02") e avisa quando ela não rodou.',
      'Chame com "situacao" "agendada" e o "horario" combinado quando criar ou mudar a tarefa agendada no Claude da pessoa; com "iniciada" no começo de cada rodada; e no fim com "concluida", "parcial" (diga no resumo o que ficou) ou "falhou" (não deu para trabalhar; diga por quê).',
      'Uma chamada por empresa.',
      'Só o essencial, em texto curto: sem listas de contatos, conteúdo de mensagens ou credenciais.',
      'Não substitui acao_registrar: cada ação continua sendo registrada lá.',
    ),
    inputSchema: OBJ(
      {
        empresa: EMPRESA,
        situacao: umDe(
          ['agendada', 'iniciada', 'concluida', 'parcial', 'falhou'],
          'agendada: a tarefa foi criada ou mudou de horário; iniciada: a rodada começou; concluida: fez tudo; parcial: fez uma parte; falhou: não deu para trabalhar.',
        ),
        horario: texto(
          'Obrigatório com "agendada": a hora combinada, em 24 horas, no relógio do computador da pessoa (ex.: "07:00"). Nas outras situações, só se o horário mudou.',
        ),
        resumo: texto('O que aconteceu nesta rodada, em uma ou duas frases. Até 400 letras.'),
        frentes: lista(
          'Como cada frente terminou nesta rodada.',
          OBJ(
            {
              frente: texto('A frente, em palavras comuns (ex.: "redes sociais", "e-mail"). Até 40 letras.'),
              situacao: umDe(
                ['feita', 'conferida', 'pendente', 'erro'],
                'feita: fez o combinado; conferida: só conferiu o que já estava agendado; pendente: ficou para depois; erro: tentou e não conseguiu.',
              ),
              nota: texto('Uma frase sobre a pendência ou o erro. Até 160 letras.'),
            },
            ['frente', 'situacao'],
          ),
          { maxItems: 12 },
        ),
      },
      ['situacao'],
    ),
    annotations: ESCRITA_NOVA,
  },
]
