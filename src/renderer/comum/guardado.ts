/** `sessionStorage` outlives a reload, `localStorage` the app. */
type Deposito = 'localStorage' | 'sessionStorage'

/** What the window kept under a key. Storage that can't be read holds nothing. */
export function lerGuardado(chave: string, onde: Deposito = 'localStorage') {
  try {
    return window[onde].getItem(chave)
  } catch {
    return null
  }
}

export function guardar(chave: string, valor: string, onde: Deposito = 'localStorage') {
  try {
    window[onde].setItem(chave, valor)
  } catch {
    // the window works without it
  }
}

export function apagarGuardado(chave: string, onde: Deposito) {
  try {
    window[onde].removeItem(chave)
  } catch {
    // what can't be reached is not found again either
  }
}
