import { isDeepStrictEqual } from 'node:util'
import { mudarEmpresaJson } from '../../negocio/empresa-json.ts'
import { type Objeto, objeto, textoDe } from '../../negocio/texto.ts'
import type { Marca } from '../../paginas/identidade/registro.ts'
import { lerInstancia, salvarInstancia } from './instancia.ts'
import { sugestaoDeFicha } from './sugestao.ts'
import type { Ficha } from './tipos.ts'

/** What a new form suggests from the brand, and the company's own record keeps too. The name is the person's in any case. */
type Respostas = Pick<Ficha['negocio'], 'oQueVende' | 'paraQuem' | 'site' | 'cor'>

/** What only a brand that was never the company's had said, and what the right one says in its place. */
interface Troca {
  de: Partial<Respostas>
  para: Partial<Respostas>
}

const respostasDa = (marca: Marca | null): Partial<Respostas> => sugestaoDeFicha({ identidade: marca }).negocio

function trocar(respostas: Respostas, { de, para }: Troca): Respostas {
  const certa = (campo: keyof Respostas) =>
    de[campo] && respostas[campo] === de[campo] ? (para[campo] ?? '') : respostas[campo]
  return { oQueVende: certa('oQueVende'), paraQuem: certa('paraQuem'), site: certa('site'), cor: certa('cor') }
}

async function corrigir(pasta: string, mudar: (respostas: Respostas) => Respostas, agora: () => Date) {
  await mudarEmpresaJson(
    pasta,
    atual => {
      const { nicho, site, cor } = atual
      const antes = { oQueVende: textoDe(nicho), paraQuem: '', site: textoDe(site), cor: textoDe(cor) }
      const depois = mudar(antes)
      if (isDeepStrictEqual(antes, depois)) return null
      return { ...atual, nicho: depois.oQueVende, site: depois.site, cor: depois.cor }
    },
    { semArquivo: 'deixar', agora },
  )
  const antes = await lerInstancia(pasta)
  if (!antes) return null
  const { oQueVende, paraQuem, site, cor } = antes.negocio
  const negocio = { ...antes.negocio, ...mudar({ oQueVende, paraQuem, site, cor }) }
  if (isDeepStrictEqual(negocio, antes.negocio)) return null
  return { antes, depois: await salvarInstancia(pasta, { ...antes, negocio }, { agora }) }
}

/** While the company is linked the brand's colour shows; afterwards the form's would come first, an older one maybe. */
export const guardarCorDaMarca = (pasta: string, { cores }: Marca, agora: () => Date) =>
  corrigir(pasta, respostas => ({ ...respostas, cor: (respostas.cor && cores.primaria) || respostas.cor }), agora)

export type MarcasAlheias = ReturnType<typeof criarMarcasAlheias>

/**
 * Brands that were another company's, by the folder of the one that had them. A form that was open or half-filled then
 * still has their answers, the colour unseen: as long as the app runs, none of them comes back with it.
 */
export function criarMarcasAlheias() {
  const trocas = new Map<string, Troca[]>()
  const daPasta = (pasta: string) => trocas.get(pasta) ?? []

  return {
    /**
     * Takes out of form and record what only the brand said; answers the form before and after, or null. Where another
     * took its place, what the company sells and to whom stays: the person has read it in the form.
     */
    async tirar(pasta: string, marca: Marca, outra: Marca | null, agora: () => Date) {
      const { site, cor, ...resto } = respostasDa(marca)
      const troca = { de: { site, cor, ...(!outra && resto) }, para: respostasDa(outra) }
      const ficha = await corrigir(pasta, respostas => trocar(respostas, troca), agora)
      trocas.set(pasta, [...daPasta(pasta), troca])
      return ficha
    },

    /** The person says that the brand is the company's after all. */
    aceitar(pasta: string, marca: Marca) {
      const { site, cor } = respostasDa(marca)
      const outras = daPasta(pasta).filter(({ de }) => de.site !== site || de.cor !== cor)
      trocas.set(pasta, outras)
    },

    /** The form as the window sent it, without them. */
    semElas(pasta: string, ficha: unknown): unknown {
      const { negocio, ...resto } = objeto(ficha)
      if (!daPasta(pasta).length || !negocio) return ficha
      const certo = daPasta(pasta).reduce(trocar, negocio as Respostas)
      return { ...resto, negocio: { ...(negocio as Objeto), ...certo } }
    },
  }
}
