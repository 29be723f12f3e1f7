import type { FileHandle } from 'node:fs/promises'
import { type Sistema, sistemaReal } from '../../negocio/sistema.ts'
import { ehObjeto, type Objeto } from '../../negocio/texto.ts'

/** No JSON file and no logo larger than this is loaded. */
export const MAIOR_ARQUIVO = 1024 * 1024
const TENTATIVAS = 3

/**
 * Opens a regular file for reading, never through a link, also not one that takes the file's place at that moment.
 * Null for a link, a folder or a file that is too large; what is missing or held fails.
 */
export async function abrirSemAtalho<T>(
  arquivo: string,
  ler: (aberto: FileHandle, tamanho: number) => Promise<T>,
  { fs }: Pick<Sistema, 'fs'> = sistemaReal,
): Promise<T | null> {
  for (let tentativa = 1; tentativa <= TENTATIVAS; tentativa++) {
    const visto = await fs.lstat(arquivo)
    if (!visto.isFile() || visto.size > MAIOR_ARQUIVO) return null
    const aberto = await fs.open(arquivo, 'r')
    try {
      const { dev, ino, size } = await aberto.stat()
      // a file that was saved again in between is another one too: that one is looked at anew
      if (dev === visto.dev && ino === visto.ino) return size > MAIOR_ARQUIVO ? null : await ler(aberto, size)
    } finally {
      await aberto.close()
    }
  }
  throw new Error('the file is replaced again and again')
}

/** The JSON object in a file, null when it holds something else. What is no JSON, such as half a file, fails. */
export async function lerJson(arquivo: string, sistema: Sistema = sistemaReal): Promise<Objeto | null> {
  const texto = await abrirSemAtalho(arquivo, aberto => aberto.readFile('utf8'), sistema)
  if (texto === null) return null
  const dados: unknown = JSON.parse(texto.replace(/^\uFEFF/, ''))
  return ehObjeto(dados) ? dados : null
}

/** The same for showing: whatever goes wrong gives nothing. */
export const lerObjeto = (arquivo: string, sistema: Sistema = sistemaReal) =>
  lerJson(arquivo, sistema).catch(() => null)
