// Starts the built app in folders of its own and fails unless its first window loads without an error of the app's.
import { setTimeout as esperar } from 'node:timers/promises'
import { prepararApp } from './preparar.mjs'

const DEPOIS_DA_PAGINA_MS = 2000

await prepararApp()
const { carregar } = await import('./modulo.mjs')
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
