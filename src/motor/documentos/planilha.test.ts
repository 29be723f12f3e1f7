import assert from 'node:assert/strict'
import { test } from 'node:test'
import { pastaTemporaria, semear } from '../../../testes/pasta-temporaria.ts'
import { lerPlanilha, type Tabela, tabelaDeCsv } from './planilha.ts'

const repetir = (vezes: number, linha: (i: number) => string) => Array.from({ length: vezes }, (_, i) => linha(i))

test('a sheet gives its table, and tells what was left out of it', async () => {
  const casos: Record<string, [csv: string, tabela: Tabela, avisos?: RegExp[]]> = {
    'title above, total below': [
      'Vendas de março\n\nNome;Valor\nAna;4\nBia;6\nTotal;10\n',
      {
        colunas: ['Nome', 'Valor'],
        linhas: [
          ['Ana', '4'],
          ['Bia', '6'],
        ],
      },
      [
        /^A linha antes do cabeçalho da planilha foi ignorada\.$/,
        /^Uma linha de total da planilha foi tirada das contas, para não somar em dobro\.$/,
      ],
    ],
    'totals are whole words, wherever they stand': [
      'Loja\nMarço\nMês;Valor\nSubtotal do mês;5\nSomatório;5\nTotalizador;6\n;total\nTOTAL: geral;11',
      {
        colunas: ['Mês', 'Valor'],
        linhas: [
          ['Somatório', '5'],
          ['Totalizador', '6'],
        ],
      },
      [
        /^As 2 linhas antes do cabeçalho da planilha foram ignoradas\.$/,
        /^3 linhas de total da planilha foram tiradas das contas/,
      ],
    ],
    'clients and products with the name of a total': [
      'Cliente;Valor\nSoma Engenharia;10000\nTotal Fit;500\nAna;50\nTotal Fit;500\nTotal;11050',
      {
        colunas: ['Cliente', 'Valor'],
        linhas: [
          ['Soma Engenharia', '10000'],
          ['Total Fit', '500'],
          ['Ana', '50'],
          ['Total Fit', '500'],
        ],
      },
      [
        /^Uma linha de total/,
        /^"Soma Engenharia" e "Total Fit" ficaram nas contas\. Se forem totais ou saldos, tire essas linhas da planilha e peça de novo\.$/,
      ],
    ],
    'a total that only its sheet knows': [
      'Mês;Valor\nLoja;50\nTotal Ana;50\nTotal novembro;50\nTotal: Conta;50',
      {
        colunas: ['Mês', 'Valor'],
        linhas: [
          ['Loja', '50'],
          ['Total Ana', '50'],
        ],
      },
      [
        /^2 linhas de total/,
        /^"Total Ana" ficou nas contas\. Se for um total ou um saldo, tire essa linha da planilha e peça de novo\.$/,
      ],
    ],
    'totals and balances beside their day': [
      'Data;Texto;Quem;Valor\n13/11;Pix;Ana;50\n14/11;Saldo da mentoria;Bia;20\n15/11;Saldo anterior;Caio;9\n30/11;Total do mês;;79\n30/11;S A L D O;;179',
      {
        colunas: ['Data', 'Texto', 'Quem', 'Valor'],
        linhas: [
          ['13/11', 'Pix', 'Ana', '50'],
          ['14/11', 'Saldo da mentoria', 'Bia', '20'],
          ['15/11', 'Saldo anterior', 'Caio', '9'],
          ['30/11', 'Total do mês', '', '79'],
        ],
      },
      [
        /^Uma linha de saldo da planilha foi tirada das contas: /,
        /^"Saldo anterior" e "Total do mês" ficaram nas contas\. Se forem totais ou saldos, tire essas linhas/,
      ],
    ],
    'results among the months of a year': [
      'Conta;Jan;Fev\nReceita bruta;90;80\nLucro bruto;60;50\nSaldo final;70;60',
      {
        colunas: ['Conta', 'Jan', 'Fev'],
        linhas: [
          ['Receita bruta', '90', '80'],
          ['Lucro bruto', '60', '50'],
          ['Saldo final', '70', '60'],
        ],
      },
      [/^"Lucro bruto" e "Saldo final" ficaram nas contas/],
    ],
    'no headings at all': [
      'Ana;R$ 50,00\nBia;R$ 20,00',
      {
        colunas: ['Coluna 1', 'Coluna 2'],
        linhas: [
          ['Ana', 'R$ 50,00'],
          ['Bia', 'R$ 20,00'],
        ],
      },
      [/^A planilha não tem cabeçalho: as colunas ficaram com os nomes "Coluna 1"/],
    ],
    'headings printed again on each page': [
      'Data;Valor\n13/11;50\nData;Valor\n14/11;20',
      {
        colunas: ['Data', 'Valor'],
        linhas: [
          ['13/11', '50'],
          ['14/11', '20'],
        ],
      },
    ],
    'columns without a name or without anything': [
      'Nome;;;Valor;;\nAna;x;;1;;\nTotal;;;1;;9',
      { colunas: ['Nome', 'Coluna 2', 'Valor'], linhas: [['Ana', 'x', '1']] },
      [/^Uma linha de total/],
    ],
    "white space in cells, and a survey's long question and answer": [
      `"Nome\n do   cliente";${'v'.repeat(400)}\n${'a'.repeat(9000)};  1 \u00a0 2 `,
      { colunas: ['Nome do cliente', 'v'.repeat(400)], linhas: [['a'.repeat(9000), '1 2']] },
    ],
    'a quote that took the lines below into its cell': [
      'Nome;Cidade;Valor\nAna;"Santos;1\nBia;Ubá;2\nCaio;"Belém";3',
      { colunas: ['Nome', 'Cidade', 'Valor'], linhas: [['Ana', 'Santos;1 Bia;Ubá;2 Caio;Belém"', '3']] },
      [/^A linha 2 da planilha abre aspas que não fecham: as linhas de baixo, até as próximas aspas, /],
    ],
  }
  for (const [nome, [csv, tabela, avisos = []]] of Object.entries(casos)) {
    const lida = await tabelaDeCsv(csv)
    assert.deepEqual(lida.tabela, tabela, nome)
    assert.equal(lida.avisos.length, avisos.length, nome)
    for (const [i, aviso] of avisos.entries()) assert.match(lida.avisos[i]!, aviso)
  }
})

test('headings are found below what banks, exports and people write above them, and by nothing else', async () => {
  const casos: Record<string, [csv: string, colunas: string]> = {
    'a title with the month beside it': [
      'CONTROLE DE VENDAS,,,Mês:,Dezembro\nData,Produto,Cliente,Qtd,Valor\n01/12/2026,Bolo,Ana,2,"120,00"',
      'Data Produto Cliente Qtd Valor',
    ],
    'the facts of an account, in a quiet month': [
      'Extrato\nConta ;12345678\nPeríodo ;01/11/2026 a 30/11/2026\n\nData;Histórico;Valor;Saldo\n16/11/2026;Pix;60,00;90,00',
      'Data Histórico Valor Saldo',
    ],
    'a title and names of groups, in a list without figures': [
      'Alunas;;Turma A\nContato;;Curso;\nNome;E-mail;Módulo;Situação\nAna;a@a.com;Massas;Ativa\nBia;b@b.com;Bolos;Ativa',
      'Nome E-mail Módulo Situação',
    ],
    'a header of two rows': [
      'Campanha;Resultados;;Custos;\n;Impressões;Cliques;Gasto;CPC\nNatal;12000;340;210,00;0,62',
      'Campanha Impressões Cliques Gasto CPC',
    ],
    'remarks that have no heading': [
      'Produto;Preço\nBolo;a combinar;só por encomenda\nTorta;80,00;às sextas\nPão;10,00;todo dia',
      'Produto Preço Coluna 3',
    ],
    'remarks beside a list without figures': [
      'Nome;Cidade\nAna;Santos;gosta de flores\nBia;Ubá;ligar à tarde\nCaio;Belém;vegano',
      'Nome Cidade Coluna 3',
    ],
    'facts above a table no wider than they are': [
      'Conta;12345\nPeríodo;novembro\nData;Valor\n01/11/2026;10,00',
      'Data Valor',
    ],
    'a filter above the headings': [
      'Filtro:;Todos;Loja:;Centro\nPedido;Cliente;Total;Status\n1001;Ana;90,00;pago\n1002;Bia;45,00;pago',
      'Pedido Cliente Total Status',
    ],
    'a column without a name': [
      'Nome;;Turma;Situação\nAna;Souza;A;pago\nBia;Lima;B;pendente\nCaio;Reis;A;pago',
      'Nome Coluna 2 Turma Situação',
    ],
    'an empty corner': [';Manhã;Tarde\nSegunda;Massas;Recheios\nTerça;Tortas;Roscas', 'Coluna 1 Manhã Tarde'],
    'years for headings': ['Produto;2025;2026\nBolo;10;20', 'Produto 2025 2026'],
  }
  for (const [nome, [csv, colunas]] of Object.entries(casos))
    assert.equal((await tabelaDeCsv(csv)).tabela.colunas.join(' '), colunas, nome)
})

test('a cell is cut only as far as the whole sheet asks for, and the person hears of it', async () => {
  const linhas = repetir(3000, i => `${i % 3 ? 'b' : 'a'.repeat(2000)};1`)
  const { tabela, avisos } = await tabelaDeCsv(['Resposta;Nota', ...linhas].join('\n'))
  const [[longa], [curta]] = tabela.linhas as [[string], [string]]
  assert.deepEqual([longa.length, longa.endsWith('a…'), curta], [1195, true, 'b'])
  assert.equal(avisos.length, 1)
  assert.match(avisos[0]!, /^1000 células da planilha não couberam inteiras no relatório e terminam em "…"\. Para ter/)
})

test('a sheet without a table, or with more than a report takes, is refused with the reason', async () => {
  const cabecalho = 'Nome;Valor'
  const cheia = [cabecalho, ...repetir(10_000, i => `Cliente ${i};1`)]
  const umaPorLinha = repetir(41, i => `${';'.repeat(i)}x;y`)
  const casos: Record<string, [csv: string, frase: RegExp]> = {
    empty: ['', /^Não achei uma tabela nesse arquivo/],
    'titles only': ['Vendas\nMarço', /^Não achei uma tabela/],
    'a header alone': [cabecalho, /^A planilha tem cabeçalho, mas nenhuma linha de dados\.$/],
    'totals only': [`${cabecalho}\nTotal;1`, /^A planilha só tem linhas de total: faltam as linhas de dados\.$/],
    'all rows inside a quote of the header': ['"Nome;Valor\nAna;1\nBia;2', /^A linha 1 da planilha abre aspas/],
    '41 columns in a row': [
      repetir(41, String).join(';'),
      /^A planilha tem pelo menos 41 colunas\. O relatório aceita até 40\. Deixe só/,
    ],
    '41 columns over several rows': [umaPorLinha.join('\n'), /pelo menos 41 colunas/],
    'a row too many': [
      [...cheia, 'Mais;1'].join('\n'),
      /^A planilha tem pelo menos 10001 linhas\. O relatório aceita até 10000\. Envie/,
    ],
    'too many letters': [
      [cabecalho, ...repetir(4001, () => `${'a'.repeat(299)};1`)].join('\n'),
      /^A planilha é grande demais para um relatório só\. Envie/,
    ],
  }
  for (const [nome, [csv, message]] of Object.entries(casos))
    await assert.rejects(tabelaDeCsv(csv), { name: 'ErroFerramenta', message }, nome)
  assert.equal((await tabelaDeCsv([...cheia, 'Total;9'].join('\n'))).tabela.linhas.length, 10_000)
})

test('sheets are read from text files of the business folder only', async () => {
  const pasta = await pastaTemporaria()
  await semear(pasta, {
    'notas/preços.CSV': Buffer.from('Item;Preço\nPão;1', 'latin1'),
    'a.tsv': '\uFEFFItem\tPreço\nPão\t1',
    'a.xlsx': '',
    'renomeada.csv': Buffer.from('PK\x03\x04...', 'latin1'),
    'antiga.csv': Buffer.from('d0cf11e0a1b11ae1', 'hex'),
    'a.pdf': '',
    'pasta.csv/a.txt': '',
    'maior.csv': Buffer.alloc(4 * 1024 * 1024 + 1),
  })
  const tabela = { colunas: ['Item', 'Preço'], linhas: [['Pão', '1']] }
  for (const origem of ['notas/preços.CSV', 'a.tsv'])
    assert.deepEqual(await lerPlanilha(pasta, `./${origem}`), { tabela, avisos: [], origem })
  const recusas: Record<string, RegExp> = {
    'a.xlsx': /^Arquivo do Excel ainda não é lido direto\..+Depois ponha o \.csv na pasta do negócio\.$/,
    'renomeada.csv': /^Arquivo do Excel ainda não é lido direto/,
    'antiga.csv': /^Arquivo do Excel ainda não é lido direto/,
    'a.pdf': /^A planilha precisa estar num arquivo \.csv/,
    'pasta.csv': /^Isso não é um arquivo de planilha\.$/,
    'maior.csv': /\(máximo 4 MB\)/,
    '../a.csv': /fora da pasta do negócio/,
  }
  for (const [caminho, message] of Object.entries(recusas))
    await assert.rejects(lerPlanilha(pasta, caminho), { message })
})
