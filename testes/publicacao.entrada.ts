// The app with a small edition that publishes pages, and a road from a window's page to its page service.
import { join } from 'node:path'
import type { Pecas } from '../src/casca/casca.ts'
import { iniciar } from '../src/casca/iniciar.ts'
import { criarChromium } from '../src/plataforma/chromium/criar.ts'
import type { Shell } from '../src/plataforma/contrato.ts'

const saida = process.env.SAIDA_DOS_TESTES!
const ROTA = '/teste/paginas/'

const desktop = criarChromium({ raiz: join(saida, '..') })
const pecas: Pecas = {}

async function chamar(pedido: Request, nome: string) {
  const servico = pecas.paginas as unknown as Record<string, (...dados: unknown[]) => Promise<unknown>>
  try {
    return Response.json({ feito: await servico[nome]!(...(await pedido.json())) })
  } catch (erro) {
    return Response.json({ recusa: (erro as Error).message })
  }
}

const protocol: Shell['protocol'] = {
  ...desktop.protocol,
  handle: (esquema, atender) =>
    desktop.protocol.handle(esquema, pedido => {
      const { pathname } = new URL(pedido.url)
      return pathname.startsWith(ROTA) ? chamar(pedido, pathname.slice(ROTA.length)) : atender(pedido)
    }),
}

iniciar(
  { ...desktop, protocol },
  {
    raiz: join(saida, '../testes/publica'),
    pecas,
    carregarAtualizador() {
      throw new Error('a run for tests updates nothing')
    },
  },
)
