import { DIA_MS, hojeEmBrasilia } from '../src/negocio/datas.ts'
import { r2 } from '../src/negocio/numeros.ts'

// The figures of a small business, as its records hold them. Days count back from today.

export const LIVRO = '.produto/financeiro/lancamentos.jsonl'
export const PAINEL = '.produto/painel.json'
export const ACOES = '.produto/atividade.jsonl'

/** The calendar day so many days ago. */
const diaAtras = (dias: number) => hojeEmBrasilia(new Date(Date.now() - dias * DIA_MS))
const agora = () => new Date().toISOString()
export const emLinhas = (registros: object[]) => registros.map(registro => `${JSON.stringify(registro)}\n`).join('')

/** Entries as [days ago, type, amount, category, due in so many days when it is still open]. */
type Entrada = [dias: number, tipo: 'entrada' | 'saida', valor: number, categoria: string, vence?: number]

export const livroCom = (entradas: Entrada[], saldo?: number) =>
  emLinhas([
    ...(saldo === undefined ? [] : [{ saldoEm: diaAtras(400), valor: saldo, fonte: 'informado', em: agora() }]),
    ...entradas.map(([dias, tipo, valor, categoria, vence], i) => ({
      id: `m${String(i).padStart(16, '0')}-1`,
      data: diaAtras(vence === undefined ? dias : -vence),
      tipo,
      valor,
      categoria,
      situacao: vence === undefined ? 'realizado' : 'aberto',
      ...(vence !== undefined && { vencimento: diaAtras(-vence) }),
      em: agora(),
    })),
  ])

/** A year of sales on every day, and of bills on some. */
export function livroDeUmAno() {
  const entradas = Array.from({ length: 365 }, (_, dias): Entrada[] => [
    [dias, 'entrada', r2(900 + 700 * Math.sin(dias)), 'Cursos'],
    [dias, 'entrada', r2(600 + 300 * Math.cos(dias)), 'Comunidade'],
    ...(dias % 4 ? [] : ([[dias, 'entrada', 380, 'Oficinas']] satisfies Entrada[])),
    ...(dias % 9 ? [] : ([[dias, 'entrada', 120, 'Consultoria']] satisfies Entrada[])),
    ...(dias % 7 === 2 ? ([[dias, 'saida', 3820, 'Anúncios']] satisfies Entrada[]) : []),
    ...(dias % 15 === 5 ? ([[dias, 'saida', 6450, 'Pessoas e freelancers']] satisfies Entrada[]) : []),
    ...(dias % 30 === 8 ? ([[dias, 'saida', 3350, 'Aluguel do ateliê']] satisfies Entrada[]) : []),
  ]).flat()
  const abertas = Array.from({ length: 11 }, (_, i): Entrada => [0, 'saida', 1000 + i, 'Anúncios', i - 2])
  return livroCom([...entradas, ...abertas, [0, 'entrada', 2880, 'Oficinas', 3]], 12_000)
}

const serie = (tipo: string, de: number, ate: number) => ({
  tipo,
  rotulo: 'por dia',
  inicio: diaAtras(29),
  valores: Array.from({ length: 30 }, (_, i) => Math.round(de + ((ate - de) * i) / 29 + ((i * 7) % 5))),
})

/** The areas of the business that no ledger knows. */
export const cartoes = () => [
  {
    id: 'vendas',
    rotulo: 'Vendas',
    valor: 139,
    formato: 'inteiro',
    unidade: 'vendas',
    conta: 'cursos gravados',
    cor: '#D4A017',
    variacao: { valor: 11, rotulo: 'sobre o mês anterior' },
    serie: serie('barras', 3, 6),
    linhas: [{ rotulo: 'ticket médio', valor: 297, formato: 'brl' }],
    fonte: 'plataforma de cursos',
  },
  {
    id: 'instagram',
    rotulo: 'Instagram',
    valor: 48_210,
    unidade: 'seguidores',
    cor: '#B5179E',
    variacao: { valor: 1140, rotulo: 'em 30 dias' },
    serie: serie('linha', 47_000, 48_210),
  },
  {
    id: 'comunidade',
    rotulo: 'Comunidade',
    valor: 3918,
    formato: 'inteiro',
    cor: '#7B2CBF',
    serie: serie('linha', 3790, 3918),
    progresso: { atual: 3918, alvo: 4500, rotulo: '87% da meta de 4.500' },
  },
  { id: 'youtube', rotulo: 'YouTube', valor: 9870, cor: '#D62828', aviso: 'Número de 23/12' },
  { id: 'email', rotulo: 'E-mail', valor: null, cor: '#FF9F43' },
]

export const painelCom = (registro: object) =>
  JSON.stringify({ origem: 'claude', atualizado: agora(), cartoes: cartoes(), leituras: {}, empresa: {}, ...registro })

/** A dashboard with all that only an edition's example can hold. */
export function painelCheio() {
  const entradas = Array.from({ length: 30 }, (_, i) => 2000 + 100 * (i % 9))
  const saidas = entradas.map((_, i) => (i % 7 === 5 ? 4120 : 180))
  const detalhe = {
    kpis: [{ rotulo: 'Vendas', valor: 139, formato: 'inteiro', nota: '11 a mais' }],
    graficos: [{ titulo: 'Vendas por dia', ...serie('barras', 3, 6) }],
    tabelas: [{ titulo: 'Por curso', colunas: ['Curso', 'Vendas'], alinhar: ['', 'r'], linhas: [['Torno', '71']] }],
    notas: ['O maior dia foi ontem.'],
    agente: 'analista',
    pedido: 'Compare as vendas deste mês com as do anterior.',
  }
  const [vendas, ...outras] = cartoes()
  return painelCom({
    janela: 'últimos 30 dias',
    cartoes: [
      {
        id: 'receita',
        rotulo: 'Receita',
        valor: 72_300,
        formato: 'brl',
        lado: 'topo',
        serie: serie('linha', 900, 2000),
      },
      { ...vendas, lobo: 'notas', detalhe },
      ...outras,
      { id: 'equipe', rotulo: 'Equipe', valor: 3, unidade: 'pessoas', so: 'empresa' },
    ],
    leituras: { financeiro: { fonte: 'planilha do financeiro', em: agora() } },
    empresa: {
      fluxo: {
        inicio: diaAtras(29),
        entradas,
        saidas,
        totalEntradas: 72_300,
        totalSaidas: 20_960,
        dia: entradas.map(() => ({ k: 1500, v: 1, e: { Afiliados: 100 }, s: { Anúncios: 100, Plataformas: 80 } })),
      },
      resultado: 51_340,
      caixa: 118_240,
      emAberto: 1890,
      previsto: null,
      metas: [
        { rotulo: 'Novas vendas', dono: 'Time', atual: 70, alvo: 100, minimo: 80, formato: 'inteiro' },
        { rotulo: 'Assinantes', dono: 'Comunidade', atual: 120, alvo: 100, formato: 'inteiro' },
        { rotulo: 'Valor das vendas', atual: 700, alvo: 3000, formato: 'brl' },
      ],
      categorias: [{ rotulo: 'Anúncios', valor: 16_480, itens: [{ data: '22/12', status: 'PENDENTE', valor: 4120 }] }],
      foraDaConta: [
        { rotulo: 'Transferência', valor: 12_000, nota: 'Só mudou de conta.' },
        { rotulo: 'Nada', valor: 0 },
      ],
      pessoas: [
        {
          nome: 'Bruno Tavares',
          papel: 'Vendas',
          iniciais: 'BT',
          tipo: 'time',
          vendas: 42,
          metas: { vend: { fez: 42, max: 45 } },
        },
        { nome: 'Estúdio Lia', tipo: 'apoio' },
      ],
      atividade: [
        {
          tipo: 'saida',
          cor: '#D62828',
          icone: 'receipt',
          titulo: 'Anúncios',
          data: diaAtras(1),
          valor: 4120,
          formato: 'brl',
          sinal: -1,
        },
      ],
    },
  })
}
