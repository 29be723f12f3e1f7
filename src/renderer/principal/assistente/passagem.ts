/** From where to where in a text. */
export type Passagem = [de: number, ate: number]

/** What an edit has left of a passage: nothing of one that was written over. */
export function passagemDepois([de, ate]: Passagem, antes: string, agora: string): Passagem {
  const menor = Math.min(antes.length, agora.length)
  let inicio = 0
  while (inicio < menor && antes[inicio] === agora[inicio]) inicio++
  let fim = antes.length
  const cresceu = agora.length - antes.length
  while (fim > inicio && fim + cresceu > inicio && antes[fim - 1] === agora[fim - 1 + cresceu]) fim--
  // from `inicio` to `fim` other letters stand now, which are no part of it
  return [de < inicio ? de : Math.max(de, fim) + cresceu, ate <= inicio ? ate : ate > fim ? ate + cresceu : inicio]
}
