import { type ChildProcess, spawn } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import { setTimeout as esperar } from 'node:timers/promises'
import { criarCanal, type Sessao } from './canal.ts'

interface OpcoesDoNavegador {
  executavel: string
  /** Folder of its own for the browser's profile: it serves one browser at a time. */
  perfil: string
  /** Real windows; without a screen the same pages live in a headless browser. */
  comTela: boolean
  /** The only host names that the browser may look up. */
  permitidos: string[]
}

export type Navegador = Awaited<ReturnType<typeof abrirNavegador>>

const PRAZO_DO_PERFIL = 10_000
/** How a browser ends that finds its profile held: without windows it refuses, with windows it hands over. */
const PERFIL_OCUPADO = [21, 0]
const PRAZO_DO_FIM = 5_000

const OPCOES = [
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-breakpad',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-sync',
  // two more pages with every window, for an address bar that no window here has
  '--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup',
  '--metrics-recording-only',
  '--password-store=basic',
  '--use-mock-keychain',
  '--hide-crash-restore-bubble',
  // machines without a graphics card draw the 3D scenes in software
  '--enable-unsafe-swiftshader',
  // a covered window keeps its timers and its frames
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
]

// Chromium refuses its sandbox to the root user
const COMO_ROOT = process.getuid?.() === 0 ? ['--no-sandbox'] : []

/** Starts the browser and its remote-control pipe. It ends by itself when this process does. */
export async function abrirNavegador({ executavel, perfil, comTela, permitidos }: OpcoesDoNavegador) {
  // the browser looks up its maker's servers whatever it is told: no name but these resolves
  const rede = ['MAP * ~NOTFOUND', ...permitidos.map(nome => `EXCLUDE ${nome}`)].join(', ')
  const opcoes = [
    '--remote-debugging-pipe',
    `--user-data-dir=${perfil}`,
    `--host-resolver-rules=${rede}`,
    ...(comTela ? [] : ['--headless=new']),
    ...COMO_ROOT,
    ...OPCOES,
  ]
  const desistir = Date.now() + PRAZO_DO_PERFIL
  for (;;) {
    const processo = spawn(executavel, opcoes, { stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] })
    const fim = new Promise<number | null>((acabou, falhou) => {
      processo.on('exit', acabou)
      processo.on('error', falhou)
    })
    const canal = criarCanal(processo.stdio[4] as Readable, processo.stdio[3] as Writable)
    const raiz = canal.sessao()
    const respondeu = raiz.enviar('Browser.getVersion').then(
      () => 'abriu' as const,
      () => fim,
    )
    const codigo = await Promise.race([respondeu, fim])
    if (codigo === 'abriu') return { ...canal, raiz, fim, fechar: () => fechar(processo, raiz, fim), abrirAplicativo }
    // the browser of a copy that was killed an instant ago may still be leaving
    if (!PERFIL_OCUPADO.includes(codigo ?? -1) || Date.now() > desistir)
      throw new Error(`${executavel} ended with code ${codigo}`)
    await esperar(100)
  }

  /** A real window without address bar: a second start hands the address over to the running browser and ends. */
  function abrirAplicativo(endereco: string) {
    const pedido = ['--test-type', ...COMO_ROOT, `--user-data-dir=${perfil}`, `--app=${endereco}`]
    spawn(executavel, pedido, { stdio: 'ignore' })
  }
}

async function fechar(processo: ChildProcess, raiz: Sessao, fim: Promise<unknown>) {
  raiz.enviar('Browser.close').catch(() => {})
  const prazo = setTimeout(() => processo.kill('SIGKILL'), PRAZO_DO_FIM)
  await fim
  clearTimeout(prazo)
}
