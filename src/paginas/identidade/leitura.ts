import type { FileHandle } from 'node:fs/promises'
import { insistir } from '../../negocio/registro/json-estrito.ts'
import { codigoDe, naoExiste, type Sistema, sistemaReal } from '../../negocio/sistema.ts'
import { ehObjeto, type Objeto, objetoDoJson } from '../../negocio/texto.ts'

/** No JSON file and no logo larger than this is loaded. */
export const MAIOR_ARQUIVO = 1024 * 1024
const TENTATIVAS = 3
/** What is still torn this long after it was saved stays so. */
const SALVANDO_MS = 2 * 60_000

/**
 * Opens a regular file for reading, never through a link, also not one that takes the file's place at that moment.
 * Null for a link, a folder or a file that is too large; what is missing or held fails.
 */
export async function abrirSemAtalho<T>(
  arquivo: string,
  ler: (aberto: FileHandle, tamanho: number) => Promise<T>,
  { fs }: Pick<Sistema, 'fs'>,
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

/** Whether a program may still be saving this file. */
export const podeEstarSalvando = (arquivo: string, { fs }: Pick<Sistema, 'fs'>) =>
  fs.stat(arquivo).then(
    ({ mtimeMs }) => Math.abs(Date.now() - mtimeMs) < SALVANDO_MS,
    () => true,
  )

/** Whether a file that could not be read is worth waiting for: it is held, or was caught while it is saved. */
export async function podeMelhorar(arquivo: string, erro: unknown, sistema: Pick<Sistema, 'fs'>) {
  if (naoExiste(erro)) return false
  return codigoDe(erro) !== undefined || podeEstarSalvando(arquivo, sistema)
}

const lerTexto = (arquivo: string, sistema: Sistema) =>
  abrirSemAtalho(arquivo, async aberto => (await aberto.readFile('utf8')).replace(/^\uFEFF/, ''), sistema)

/** The JSON object in a file, null when it holds something else. What is no JSON, such as half a file, fails. */
export async function lerJson(arquivo: string, sistema: Sistema): Promise<Objeto | null> {
  const texto = await lerTexto(arquivo, sistema)
  if (texto === null) return null
  const dados: unknown = JSON.parse(texto)
  return ehObjeto(dados) ? dados : null
}

/** The same of a company's own record, for showing: one that is held is waited for, and what stays wrong gives nothing. */
export async function lerObjeto(arquivo: string, sistema: Sistema = sistemaReal) {
  const ler = () => lerTexto(arquivo, sistema)
  const texto = await insistir(ler, null, 'a identidade desta empresa', sistema).catch(() => null)
  return objetoDoJson(texto ?? '')
}
