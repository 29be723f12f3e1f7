import assert from 'node:assert/strict'
import { test } from 'node:test'
import { criarDesktop } from '../../testes/desktop-falso.ts'
import type { Casca } from './casca.ts'
import { confirmarEntrada } from './confirmar-entrada.ts'

test('whoever enters another company is asked once about all that would be lost, and goes back to their form', async () => {
  const { shell, perguntas } = criarDesktop({ pasta: '/', respostas: [1, 0, 0] })
  const abertas: unknown[] = []
  const casca = {
    shell,
    produto: { nome: 'App' },
    partida: { plataforma: 'win32' },
    janelas: { abertas: () => [] },
    pecas: { abrirFicha: (id: string) => void abertas.push(id) },
  } as unknown as Casca
  const entra = (fichas: string[], quantos: number) =>
    confirmarEntrada(casca, {
      operacao: {
        fichasPelaMetade: async () => fichas.map(id => ({ id, nome: `Empresa ${id}`, pasta: '', aberta: false })),
      },
      especialistas: { emAndamento: () => quantos },
    })
  assert.deepEqual(
    [await entra([], 0), await entra([], 1), await entra([], 2), await entra(['loja'], 1)],
    [true, true, false, false],
  )
  assert.deepEqual(
    perguntas.map(({ message, buttons }) => [message, buttons?.[0]]),
    [
      ['Um especialista ainda está trabalhando', 'Esperar ele terminar'],
      ['Um especialista ainda está trabalhando', 'Esperar ele terminar'],
      ['A ficha da empresa está pela metade', 'Voltar à ficha'],
    ],
  )
  assert.match(perguntas[2]!.detail!, /^Empresa loja\n\n.+na ficha.+\n\n.+pedido do seu Claude/)
  assert.deepEqual(abertas, ['loja'])
})
