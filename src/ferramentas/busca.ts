import { readFile, stat } from 'node:fs/promises'
import { basename, extname } from 'node:path'
import { arquivos, relativoA } from '../negocio/arquivos.ts'
import { vemDoGoogle } from '../negocio/pasta-cliente.ts'
import { emUmaLinha, semAcento } from '../negocio/texto.ts'

export interface PedidoDeBusca {
  pasta: string
  termos: string[]
  limite: number
  /** Leaves out what came from Google. */
  semGoogle: boolean
}

interface NotaAchada {
  caminho: string
  titulo: string
  trecho: string
}

export interface Achado {
  encontradas: number
  notas: NotaAchada[]
}

const MAIOR_NOTA = 1024 * 1024
const MENOR_TERMO = 2
const MAIS_TERMOS = 12
const ANTES = 120
const DEPOIS = 200

export const termosDe = (consulta: unknown) =>
  semAcento(String(consulta ?? ''))
    .split(/\s+/)
    .filter(termo => termo.length >= MENOR_TERMO)
    .slice(0, MAIS_TERMOS)

async function lerInteira(arquivo: string) {
  const { size } = await stat(arquivo)
  // without accents a text must be as long as with them: the excerpt is cut by places in the one from the other
  return size > MAIOR_NOTA ? null : (await readFile(arquivo, 'utf8')).normalize('NFC')
}

const vezes = (texto: string, termo: string) => texto.split(termo).length - 1

function tituloDe(texto: string, caminho: string) {
  const [, titulo] = /^\uFEFF?#[^\S\n]+(\S.*)/m.exec(texto) ?? []
  return titulo?.trimEnd() ?? basename(caminho, extname(caminho)).replace(/[-_]/g, ' ')
}

function trechoDe(texto: string, dobrado: string, termos: string[]) {
  const inicio = dobrado.indexOf(termos.find(termo => dobrado.includes(termo))!)
  return emUmaLinha(texto.slice(Math.max(0, inicio - ANTES), inicio + DEPOIS))
}

/** Counts the notes that hold the terms and gives the first ones, those that hold them most often first. */
export async function buscarNotas({ pasta, termos, limite, semGoogle }: PedidoDeBusca): Promise<Achado> {
  const primeiras: { nota: NotaAchada; pontos: number }[] = []
  let encontradas = 0
  for await (const arquivo of arquivos(pasta)) {
    const caminho = relativoA(pasta, arquivo)
    if (semGoogle && vemDoGoogle(caminho)) continue
    const texto = await lerInteira(arquivo).catch(() => null)
    if (!texto) continue
    const dobrado = semAcento(texto)
    const pontos = termos.reduce((soma, termo) => soma + vezes(dobrado, termo), 0)
    if (!pontos) continue
    encontradas++
    primeiras.push({
      nota: { caminho, titulo: tituloDe(texto, caminho), trecho: trechoDe(texto, dobrado, termos) },
      pontos,
    })
    // a title or an excerpt keeps its whole note in memory: drop at once what will not be shown
    primeiras.sort((a, b) => b.pontos - a.pontos || a.nota.caminho.localeCompare(b.nota.caminho))
    primeiras.splice(limite)
  }
  return { encontradas, notas: primeiras.map(({ nota }) => nota) }
}
