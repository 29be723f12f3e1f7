import { motivoDe } from '../negocio/sistema.ts'
import type { Contexto, Empresa } from './contexto.ts'
import { marcarLugarSeUnico } from './instancia/lugar.ts'
import { preencherNotas } from './instancia/notas.ts'
import { anotarNotas } from './instancia/notas-da-ficha.ts'
import type { Instancia } from './instancia/tipos.ts'

/** What follows from a form that is stored by now: it may fail without a word to the person. `antes` is the form before. */
export function criarDepoisDaFicha({ edicao, municipios, log, agora }: Contexto) {
  async function tentar<T>(falha: string, fazer: () => Promise<T>, senao: T) {
    try {
      return await fazer()
    } catch (erro) {
      log(`${falha} (${motivoDe(erro)})`)
      return senao
    }
  }

  return {
    async preencherNotas({ pasta }: Empresa, ficha: Instancia, antes: Instancia | null) {
      const notas = await tentar(
        'ficha: as notas não foram preenchidas',
        () => preencherNotas(pasta, ficha, { dirModelo: edicao.dirModelo, edicaoId: edicao.id, agora, log }),
        { preenchidas: [], mantidas: [] },
      )
      const anotar = () => anotarNotas(pasta, notas, { ficha, anterior: antes })
      await tentar('ficha: as notas mantidas não foram anotadas', anotar, undefined)
      return notas
    },

    marcarNoMapa: ({ pasta }: Empresa, { negocio }: Instancia, antes: Instancia | null) =>
      tentar(
        'ficha: o lugar no mapa não foi marcado',
        async () => {
          const opcoes = { indice: await municipios(), anterior: antes?.negocio, agora }
          return (await marcarLugarSeUnico(pasta, negocio, opcoes)).marcado
        },
        false,
      ),
  }
}
