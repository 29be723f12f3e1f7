import { ehEnderecoDePagina } from '../../negocio/atividade.ts'
import { ErroFerramenta } from '../../negocio/erro.ts'
import { slug, textoDe } from '../../negocio/texto.ts'

const FRASES = {
  endereco:
    'endereco precisa ter de 3 a 40 letras minúsculas sem acento, números ou hífen, começando e terminando por letra ou número, sem dois hífens seguidos (ex.: "clinica-modelo"). É o começo do endereço da página.',
  numeros:
    'endereco não pode ser só números com 8 dígitos ou mais (parece telefone ou documento, e o endereço é público). Use o nome do negócio (ex.: "clinica-modelo").',
}

const MAIOR_ENDERECO = 40
const MAIOR_DOMINIO = 100
const MAIOR_LINK = 200
const PADRAO = 'pagina'

// "xn--" would be a name in another alphabet in disguise
const DOMINIO = /^(?:(?!xn--)[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?\.)+[a-z]{2,24}$/

const pareceDocumento = (endereco: string) => /^\d{8,}$/.test(endereco)

/** The start of a page's public address, as the person's Claude gave it. */
export function conferirEndereco(valor: unknown) {
  const endereco = textoDe(valor).trim().toLowerCase()
  if (!ehEnderecoDePagina(endereco) || endereco.includes('--')) throw new ErroFerramenta(FRASES.endereco)
  return endereco
}

/** Taking a page down is always allowed; putting one there is not. */
export function enderecoParaPublicar(valor: unknown) {
  const endereco = conferirEndereco(valor)
  if (pareceDocumento(endereco)) throw new ErroFerramenta(FRASES.numeros)
  return endereco
}

/** An address made from the name of a business. */
export function sugerirEndereco(nome: unknown) {
  const endereco = slug(nome, PADRAO, MAIOR_ENDERECO).replace(/-$/, '')
  return ehEnderecoDePagina(endereco) && !pareceDocumento(endereco) ? endereco : PADRAO
}

/** The domain under which the pages stand, or null. */
export function conferirDominio(valor: unknown) {
  const dominio = textoDe(valor).trim().toLowerCase()
  return dominio.length <= MAIOR_DOMINIO && DOMINIO.test(dominio) ? dominio : null
}

export const linkDaPagina = (endereco: string, dominio: string) => `https://${endereco}.${dominio}/`

/** The domain of a link that is, to the letter, the one the app would build for this address; otherwise null. */
export function dominioDoLink(link: unknown, endereco: string) {
  if (typeof link !== 'string' || link.length > MAIOR_LINK) return null
  const dominio = conferirDominio(link.slice(linkDaPagina(endereco, '').length - 1, -1))
  return dominio && link === linkDaPagina(endereco, dominio) ? dominio : null
}
