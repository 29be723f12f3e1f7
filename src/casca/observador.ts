import { type FSWatcher, lstatSync, watch } from 'node:fs'
import { join, sep } from 'node:path'
import { semNotas } from '../negocio/arquivos.ts'
import { entradasJa } from '../negocio/sistema.ts'

const SOSSEGO_MS = 2500

type Ouvir = (evento: string, nome: string | null) => void

// a folder that goes away would otherwise take the process with it
const vigiar = (pasta: string, recursive: boolean, ouvir: Ouvir) =>
  watch(pasta, { recursive, persistent: false }, ouvir).on('error', () => {})

function ehPasta(caminho: string) {
  try {
    return lstatSync(caminho).isDirectory()
  } catch {
    return false
  }
}

/**
 * Linux tells of one folder at a time, and Node's way around that loses a file that a rename has replaced: each folder
 * gets a watch of its own. `aoMudarPasta` tells of one that came or went: notes may have come or gone with it.
 */
function vigiarCadaPasta(raiz: string, ouvir: Ouvir, aoMudarPasta: () => void) {
  const vigias = new Map<string, FSWatcher>()

  function entrar(pasta: string) {
    try {
      const vigia = vigiar(pasta, false, (evento, nome) => {
        ouvir(evento, nome)
        if (evento === 'rename' && nome && !semNotas(nome)) renovar(join(pasta, nome))
      })
      vigias.set(pasta, vigia)
      for (const { name, pasta: ehPasta } of entradasJa(pasta))
        if (ehPasta && !semNotas(name)) entrar(join(pasta, name))
    } catch {
      // gone again, or closed to this person: the folders beside it are watched all the same
    }
  }

  function renovar(caminho: string) {
    const antigas = [...vigias.keys()].filter(pasta => pasta === caminho || pasta.startsWith(caminho + sep))
    for (const pasta of antigas) {
      vigias.get(pasta)!.close()
      vigias.delete(pasta)
    }
    const nova = ehPasta(caminho)
    if (!nova && !antigas.length) return
    aoMudarPasta()
    if (nova) entrar(caminho)
  }
  entrar(raiz)
}

/** Folders may end in a date, "Aula 12.05": a file's ending begins with a letter. */
const COM_EXTENSAO = /\.[a-z]\w*$/i

/**
 * Whether notes may have changed. A folder that came, went or got another name is told of by that name alone, and an
 * event without a name says that others were lost.
 */
export const tocaNotas = (evento: string, nome: string | null) =>
  !nome || /\.(md|txt)$/i.test(nome) || (evento === 'rename' && !COM_EXTENSAO.test(nome))

/** Tells, once a burst of writes is over, that notes of the folder changed: other programs write them too. */
export function observarNotas(pasta: string, aoMudar: () => void, sossego = SOSSEGO_MS) {
  let espera: NodeJS.Timeout
  function mudou() {
    clearTimeout(espera)
    espera = setTimeout(aoMudar, sossego).unref()
  }
  const ouvir: Ouvir = (evento, nome) => {
    if (tocaNotas(evento, nome)) mudou()
  }
  try {
    if (process.platform === 'linux') vigiarCadaPasta(pasta, ouvir, mudou)
    else vigiar(pasta, true, ouvir)
  } catch {
    // the graph then shows other programs' notes at the next start, or when it is asked to read again
  }
}
