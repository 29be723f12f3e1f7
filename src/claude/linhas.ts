import type { Readable } from 'node:stream'

/** Reads messages of one line each. Only "\n" ends one: line ends of other kinds may stand inside its texts. */
export function ouvirLinhas(entrada: Readable, aoLer: (linha: string) => void) {
  let resto = ''
  entrada.setEncoding('utf8')
  entrada.on('data', (parte: string) => {
    const linhas = (resto + parte).split('\n')
    resto = linhas.pop()!
    for (const linha of linhas) aoLer(linha)
  })
  entrada.on('end', () => aoLer(resto))
}
