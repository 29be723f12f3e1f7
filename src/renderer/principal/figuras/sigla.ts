/** A company's initials: "PA" of "Padaria da Ana". What stands in parentheses and small words between do not count. */
export function siglaDaEmpresa(nome: string) {
  const palavras = nome
    .replace(/\([^)]*\)/g, ' ')
    .split(/\s+/)
    .filter(palavra => palavra.length > 2 || /^[A-Z\d]/.test(palavra))
    .map(palavra => [...palavra])
  const [primeira, segunda] = palavras
  if (!primeira) return '·'
  return [primeira[0], segunda?.[0] ?? primeira[1]].join('').toUpperCase()
}
