// Starts the built app in folders of its own and fails unless its first window loads without an error of the app's.
import { setTimeout as esperar } from 'node:timers/promises'
import { prepararNavegador, prepararPacotes } from './preparar.mjs'

const DEPOIS_DA_PAGINA_MS = 2000

prepararPacotes()
process.env.CHROME_PATH = prepararNavegador()
const { construir, SAIDA } = await import('./construir.mjs')
const { carregar } = await import('./medidas/modulo.mjs')
await construir()
process.env.SAIDA_DOS_TESTES = SAIDA
const { abrirApp } = await carregar('testes/app.ts')

const app = await abrirApp()
let erros
try {
  await app.janela()
  // the brain and the panel load on their own after the page
  await esperar(DEPOIS_DA_PAGINA_MS)
  erros = app.erros.filter(({ origem }) => origem.startsWith('app://local/'))
} finally {
  await app.fechar()
}
for (const { texto, origem } of erros) console.error(`${origem}: ${texto}`)
console.log(erros.length ? 'The first window has errors.' : 'The first window loads.')
process.exit(erros.length ? 1 : 0)
