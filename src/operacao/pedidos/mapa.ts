import { limpoDaOperacao } from '../../negocio/limpeza.ts'
import type { Objeto } from '../../negocio/texto.ts'
import type { Contexto } from '../contexto.ts'
import { lerCatalogo } from '../solucoes/catalogo.ts'
import { escolher, pular } from '../solucoes/estado.ts'

export const criarPedidosDoMapa = ({ resolver, mudou, agora }: Contexto) => ({
  async 'solucao-escolher'(dados: Objeto) {
    const empresa = await resolver(dados.empresa)
    const escolha = { frente: limpoDaOperacao(dados.frente, 40), solucao: limpoDaOperacao(dados.solucao, 40) }
    await escolher(empresa.pasta, escolha, { catalogo: await lerCatalogo(), agora })
    mudou('mapa', empresa)
    return { ok: true }
  },

  async 'solucao-pular'(dados: Objeto) {
    const empresa = await resolver(dados.empresa)
    const escolha = { frente: limpoDaOperacao(dados.frente, 40), pular: dados.pular !== false }
    await pular(empresa.pasta, escolha, { agora })
    mudou('mapa', empresa)
    return { ok: true }
  },
})
