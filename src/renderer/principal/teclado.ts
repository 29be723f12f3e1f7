import { escrevendo } from '../comum/escrita.ts'
import { porId } from '../comum/html.ts'
import { ehTeclaDoChat } from '../comum/teclas.ts'
import { voltarUmPasso } from './camadas.ts'
import { estado } from './cerebro/estado.ts'
import { alternarCinema } from './efeitos/cinema.ts'
import { definirMovimento } from './efeitos/movimento.ts'
import { focarBusca } from './leitura/busca.ts'
import { alternarTela, coberturasAbertas, telaAberta, telaDaLetra, tomarLetra } from './telas.ts'

interface Atalho {
  agir(): unknown
  /** Over which screens it works: the others keep their letters to themselves. */
  sobre?: string[]
  /** With the brain's menu open it does nothing; other shortcuts close the menu. */
  esperaOMenu?: boolean
}

/** As long as the brain does not stand, its buttons do nothing. */
const DO_CEREBRO: Record<string, Atalho> = {
  '/': { agir: focarBusca },
  d: { agir: () => porId('btn-demo').click() },
  c: { agir: () => porId('btn-cinema').click() },
  ' ': { agir: () => estado.cena && definirMovimento(!estado.emMovimento) },
  m: { agir: () => estado.cena?.menu?.abrirPeloTeclado(), sobre: ['empresa', 'detalhe'], esperaOMenu: true },
}

function atalhoDe(letra: string): Atalho | undefined {
  const aberta = telaAberta()
  if (aberta && /^[1-9]$/.test(letra))
    return { agir: () => aberta.escolherVista(Number(letra)), sobre: [aberta.id], esperaOMenu: true }
  const tela = telaDaLetra(letra)
  if (!tela) return DO_CEREBRO[letra]
  const { id, sobre = [], esperaOMenu } = tela
  return { agir: () => alternarTela(tela), sobre: [id, ...sobre], esperaOMenu }
}

/** What a key means as a shortcut, if it is one here and now. */
function atalhoDaTecla({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) {
  if (escrevendo()) return
  // some Brazilian keyboards write "/" with AltGr, which counts as Ctrl and Alt
  if (key !== '/' && (ctrlKey || metaKey || altKey)) return
  // it presses the button in focus
  if (key === ' ' && document.activeElement !== document.body) return
  const atalho = atalhoDe(key.toLowerCase())
  const { menu } = estado.cena ?? {}
  if (!atalho || (menu?.isOpen && atalho.esperaOMenu)) return
  if (!coberturasAbertas().every(({ id }) => atalho.sobre?.includes(id))) return
  return () => {
    menu?.close()
    atalho.agir()
  }
}

/** One press takes one step back. */
function voltar() {
  if (coberturasAbertas().length) voltarUmPasso()
  else if (estado.modoCinema) alternarCinema()
  else if (estado.demo) estado.demo.parar()
  else voltarUmPasso()
}

/** In a field it means something only on a screen of the dock: there the field is part of what one leaves. */
const podeVoltar = () => !escrevendo() || telaAberta()?.elemento.contains(document.activeElement)

function atenderTecla(tecla: KeyboardEvent) {
  // a click on a dialog's text leaves the focus outside: its keys come here all the same
  if (tecla.repeat || document.querySelector('dialog:modal')) return
  if (ehTeclaDoChat(tecla)) {
    tecla.preventDefault()
    // it would take the digits that the person types in the chat
    estado.cena?.menu?.close()
    window.__claude?.toggle?.()
    return
  }
  if (tecla.defaultPrevented) return
  const agir = tecla.key === 'Escape' ? podeVoltar() && voltar : atalhoDaTecla(tecla)
  if (!agir) return
  tecla.preventDefault()
  agir()
}

/** The window's keys, with or without the brain. What takes every key while it is open, such as the menu, reads its own. */
export function ligarTeclado() {
  Object.keys(DO_CEREBRO).forEach(tomarLetra)
  window.addEventListener('keydown', atenderTecla)
}
