import { isDeepStrictEqual } from 'node:util'
import { mudarEmpresaJson } from '../../negocio/empresa-json.ts'
import { textoDe } from '../../negocio/texto.ts'
import type { Marca } from '../../paginas/identidade/registro.ts'
import { lerInstancia, salvarInstancia } from './instancia.ts'
import { sugestaoDeFicha } from './sugestao.ts'
import type { Ficha } from './tipos.ts'

/** What a new form suggests from the brand, and the company's own record keeps too. The name is the person's in any case. */
type Respostas = Pick<Ficha['negocio'], 'oQueVende' | 'paraQuem' | 'site' | 'cor'>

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

/** The brand was never this company's: what only it said goes out of the form. Answers the form before and after, or null. */
export function tirarMarcaDaFicha(pasta: string, marca: Marca, agora: () => Date) {
  const dela = sugestaoDeFicha({ identidade: marca }).negocio
  const sem = (campo: keyof Respostas, valor: string) => (valor === dela[campo] ? '' : valor)
  return corrigir(
    pasta,
    ({ oQueVende, paraQuem, site, cor }) => ({
      oQueVende: sem('oQueVende', oQueVende),
      paraQuem: sem('paraQuem', paraQuem),
      site: sem('site', site),
      cor: sem('cor', cor),
    }),
    agora,
  )
}

/** While the company is linked the brand's colour shows; afterwards the form's would come first, an older one maybe. */
export const guardarCorDaMarca = (pasta: string, { cores }: Marca, agora: () => Date) =>
  corrigir(pasta, respostas => ({ ...respostas, cor: (respostas.cor && cores.primaria) || respostas.cor }), agora)
