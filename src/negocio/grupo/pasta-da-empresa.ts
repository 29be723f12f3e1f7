import { lstat, readdir, realpath } from 'node:fs/promises'
import { basename, dirname, join, resolve } from 'node:path'
import { O_CADASTRO } from '../empresa-json.ts'
import { EMPRESA_JSON, registroDa } from '../interna.ts'
import { lerNomeEmpresa } from '../pasta-cliente.ts'
import { lerJsonEstrito } from '../registro/json-estrito.ts'
import { entradasDe, mesmoCaminho } from '../sistema.ts'
import { emUmaLinha, type Objeto, objeto, semAcento, textoDe } from '../texto.ts'
import { nomeDePasta } from './ficha.ts'
import { existe, soTemOComeco } from './pastas.ts'
import { type EmpresaRegistrada, ErroGrupo } from './registro.ts'

const LIMITE_PASTAS = 50

interface Procura {
  nome: string
  pastaPrincipal: string
  dirModelo: string
  registradas: EmpresaRegistrada[]
}

interface PastaDaEmpresa {
  pasta: string
  /** The company's own record, where the folder has one. */
  cadastro?: Objeto
  /** Somebody has worked there already. */
  usada: boolean
}

/** A link may lead into another company. */
const semLink = async (pasta: string) => mesmoCaminho(await realpath(pasta).catch(() => ''), pasta)

const nomeParaComparar = (nome: unknown) => semAcento(emUmaLinha(textoDe(nome)))

/** How much lies in a folder, in bytes. */
async function tamanhoDe(pasta: string): Promise<number> {
  const tamanhos = (await entradasDe(pasta)).map(async ({ name, pasta: ehPasta, arquivo }) => {
    const caminho = join(pasta, name)
    if (ehPasta) return tamanhoDe(caminho)
    return arquivo ? (await lstat(caminho)).size : 0
  })
  return (await Promise.all(tamanhos)).reduce((soma, tamanho) => soma + tamanho, 0)
}

/** A double that was opened by mistake may have a form or a note by now: the company is where most of its work is. */
async function comMaisTrabalho(achadas: PastaDaEmpresa[]) {
  const usadas = achadas.filter(({ usada }) => usada)
  if (usadas.length < 2) return usadas[0] ?? achadas[0]
  const tamanhos = await Promise.all(usadas.map(({ pasta }) => tamanhoDe(pasta).catch(() => 0)))
  return usadas[tamanhos.indexOf(Math.max(...tamanhos))]
}

type Grupo = Pick<Procura, 'pastaPrincipal' | 'registradas'>

/** The folders beside the main one that are named like a company's and belong to none of the group. */
async function pastasDeFora({ pastaPrincipal, registradas }: Grupo) {
  const lugar = dirname(pastaPrincipal)
  const inicio = `${basename(pastaPrincipal)} - `
  const pastas: string[] = []
  for (const irma of (await readdir(lugar)).sort()) {
    const pasta = join(lugar, irma)
    if (!irma.startsWith(inicio) || registradas.some(empresa => mesmoCaminho(empresa.pasta, pasta))) continue
    if (await semLink(pasta)) pastas.push(pasta)
  }
  return pastas
}

/**
 * The companies beside the main one that have left the group, or that the cloud has brought to a new computer. Of a copy that
 * the person made of a company the name tells.
 */
export async function empresasDeFora(grupo: Grupo) {
  const nomeDe = async (pasta: string) => nomeParaComparar(await lerNomeEmpresa(pasta, null))
  const noGrupo = [grupo.pastaPrincipal, ...grupo.registradas.map(({ pasta }) => pasta)]
  const nomes = ['', ...(await Promise.all(noGrupo.map(nomeDe)))]
  const pastas = await pastasDeFora(grupo)
  const deles = await Promise.all(pastas.map(nomeDe))
  return pastas.filter((_, i) => !nomes.includes(deles[i]!))
}

/** The folder that a company of this name has had. One that was renamed keeps its first folder's name: the records tell. */
async function pastaDeAntes(base: string, { nome, dirModelo, ...grupo }: Procura) {
  const achadas: PastaDaEmpresa[] = []
  for (const pasta of await pastasDeFora(grupo)) {
    const { dados } = await lerJsonEstrito(registroDa(pasta, EMPRESA_JSON), { oQue: O_CADASTRO }).catch(erro => {
      // beside what may well be its own folder the company would begin anew
      if (pasta.startsWith(base)) throw erro
      return { dados: null }
    })
    const cadastro = objeto(dados)
    if (nomeParaComparar(cadastro.nome) !== nomeParaComparar(nome)) continue
    const usada = !(await soTemOComeco(pasta, { dirModelo, ficha: cadastro }).catch(() => false))
    achadas.push({ pasta, cadastro, usada })
  }
  return comMaisTrabalho(achadas)
}

/** The folder of a company that is being added: its own from before, or a new one under a name that nothing uses. */
export async function pastaDaEmpresa(procura: Procura): Promise<PastaDaEmpresa> {
  const { nome, pastaPrincipal, dirModelo, registradas } = procura
  const base = `${pastaPrincipal} - ${nomeDePasta(nome)}`
  if (dirname(resolve(base)) !== dirname(resolve(pastaPrincipal)))
    throw new ErroGrupo('Esse nome de empresa não serve para nome de pasta. Use letras e números.')
  const deAntes = await pastaDeAntes(base, procura)
  if (deAntes) return deAntes
  for (let n = 1; n <= LIMITE_PASTAS; n++) {
    const pasta = n === 1 ? base : `${base} ${n}`
    // a company's folder may be away for now
    if (registradas.some(empresa => mesmoCaminho(empresa.pasta, pasta))) continue
    const livre = !(await existe(pasta))
    // adding may have been cut off before the company had its record
    if (livre || ((await semLink(pasta)) && (await soTemOComeco(pasta, { dirModelo }).catch(() => false))))
      return { pasta, usada: false }
  }
  throw new ErroGrupo('Já existem pastas demais com esse nome.')
}
