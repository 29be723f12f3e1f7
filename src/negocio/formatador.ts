interface Formatador<V> {
  format(valor: V): string
}

/** One that is made at its first use: a program's first formatter takes some 20 ms, which must not hold its start up. */
export function adiado<V>(criar: () => Formatador<V>): Formatador<V> {
  let feito: Formatador<V> | undefined
  return {
    format(valor) {
      feito ??= criar()
      return feito.format(valor)
    },
  }
}
