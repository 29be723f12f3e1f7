// The browser takes no scheme from outside, so inside it the pages of app://local live at an https address that no
// network ever sees. Everyone else knows only the first.
const FORA = 'app://local'
const DENTRO = 'https://app.local'

const trocar = (endereco: string, de: string, para: string) =>
  endereco === de || endereco.startsWith(`${de}/`) ? para + endereco.slice(de.length) : endereco

export const paraDentro = (endereco: string) => trocar(endereco, FORA, DENTRO)
export const paraFora = (endereco: string) => trocar(endereco, DENTRO, FORA)
export const ehDoApp = (endereco: string) => endereco.startsWith(`${DENTRO}/`)
export const PADRAO_DO_APP = `${DENTRO}/*`

export const EM_BRANCO = 'about:blank'

/** A new window opens at an address of its own, by which it is told from any other, and never gets a page there. */
const NOVA = `${DENTRO}/.nova/`
let ultima = 0
export const enderecoDeJanelaNova = () => `${NOVA}${++ultima}`
/** The same for a page that nobody sees. An empty page goes on in the process that opened it, which saves a third. */
export const enderecoDePaginaNova = () => `${EM_BRANCO}#${++ultima}`
export const ehDeJanelaNova = (endereco: string) => endereco.startsWith(NOVA)
