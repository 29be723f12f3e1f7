import { execFile, spawnSync } from 'node:child_process'
import { promisify } from 'node:util'

const executar = promisify(execFile)

/** Whether this machine has the programs by which PDFs are read. */
export const temLeitorDePdf = !spawnSync('pdftotext', ['-v']).error

/** What programs that have nothing to do with the app find in a PDF. */
export async function lerPdf(arquivo: string) {
  const ler = async (programa: string, ...argumentos: string[]) => (await executar(programa, argumentos)).stdout
  const [texto, info, fontes] = await Promise.all([
    ler('pdftotext', arquivo, '-'),
    ler('pdfinfo', arquivo),
    ler('pdffonts', arquivo),
  ])
  // embedded, subset, with Unicode, and the object's number
  const embutidas = fontes.matchAll(/ (yes|no) +(?:yes|no) +(?:yes|no) +\d+ +\d+$/gm)
  return {
    /** One blank between the words, whatever the lines. */
    texto: texto.replace(/\s+/g, ' '),
    paginas: Number(/^Pages: +(\d+)$/m.exec(info)?.[1]),
    folha: /^Page size: .*\((.+)\)$/m.exec(info)?.[1],
    /** It tells screen readers what is a title, a list or a table. */
    marcado: /^Tagged: +yes$/m.test(info),
    /** Of each font, whether it travels in the file. */
    fontes: [...new Set([...embutidas].map(([, sim]) => sim))],
  }
}
