import { guardar, lerGuardado } from '../comum/guardado.ts'
import { porId } from '../comum/html.ts'

const CHAVE = 'claude:open'
const JANELA_LARGA = 1100

/** Opens and closes the panel, and remembers which. */
export function criarMoldura({ focar }: { focar(): void }) {
  const painel = porId('claude-panel')
  const botao = porId('btn-claude')

  function togglePanel(abrir = !document.body.classList.contains('claude-open')) {
    guardar(CHAVE, abrir ? '1' : '0')
    if (!abrir && painel.contains(document.activeElement)) (document.activeElement as HTMLElement).blur()
    document.body.classList.toggle('claude-open', abrir)
    painel.ariaHidden = String(!abrir)
    botao.ariaPressed = String(abrir)
    if (!abrir) return
    const focado = document.activeElement
    setTimeout(() => {
      // who went on to write elsewhere stays there
      if ([focado, document.body].includes(document.activeElement)) focar()
    }, 240)
  }

  function abrirDepoisDaEntrada() {
    if (document.body.classList.contains('landing-on')) setTimeout(abrirDepoisDaEntrada, 300)
    else togglePanel(true)
  }

  return {
    togglePanel,
    abrirNoInicio() {
      const aberto = lerGuardado(CHAVE) ?? (innerWidth >= JANELA_LARGA ? '1' : '0')
      if (aberto === '1') abrirDepoisDaEntrada()
    },
  }
}
