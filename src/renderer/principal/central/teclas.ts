import { escrevendo } from '../../comum/teclas.ts'
import { ABAS_DA_CENTRAL, type IdDaAba } from './estado.ts'
import { controle, type Mesa } from './mesa.ts'

interface Opcoes {
  mesa: Mesa
  abrir(): void
  fechar(): void
  trocarAba(aba: IdDaAba): void
  fecharFrente(): void
}

/** The Central's keys. They come before the window's own, which belong to what it covers. */
export function atenderTeclas({ mesa, abrir, fechar, trocarAba, fecharFrente }: Opcoes) {
  const { secao, estado } = mesa

  /** One press takes one step, however long it lasts. */
  function umaVez(tecla: KeyboardEvent, fazer: () => void) {
    tecla.preventDefault()
    tecla.stopPropagation()
    if (!tecla.repeat) fazer()
  }

  function aberta(tecla: KeyboardEvent) {
    const letra = tecla.key.toLowerCase()
    const aba = ABAS_DA_CENTRAL[Number(letra) - 1]
    if (letra === 'escape')
      umaVez(tecla, estado.aba === 'mapa' && estado.retrato && estado.frente ? fecharFrente : fechar)
    else if (letra.length > 1 || escrevendo()) return
    else if (letra === 'o') umaVez(tecla, fechar)
    else if (aba) umaVez(tecla, () => trocarAba(aba.id))
    else tecla.stopPropagation()
  }

  function fechada(tecla: KeyboardEvent) {
    const deOutros = document.querySelector('.mm.open') || (tecla.target as Element).closest?.('.xterm')
    if (tecla.key.toLowerCase() === 'o' && !escrevendo() && !deOutros) umaVez(tecla, abrir)
  }

  window.addEventListener(
    'keydown',
    tecla => {
      if (!estado.disponivel || tecla.ctrlKey || tecla.metaKey || tecla.altKey) return
      if (document.body.matches('.landing-on, .pd-open, :has(dialog:modal)')) return
      if (estado.aberta) aberta(tecla)
      else fechada(tecla)
    },
    true,
  )

  secao.addEventListener('keydown', tecla => {
    const { key, target, repeat } = tecla
    // held down, it would go on to press whatever gets the focus next
    if (key === 'Enter' && repeat) return tecla.preventDefault()
    const passo = { ArrowRight: 1, ArrowLeft: -1 }[key]
    if (!passo || !(target as Element).closest('[role="tablist"]')) return
    const lugar = ABAS_DA_CENTRAL.findIndex(({ id }) => id === estado.aba) + passo
    const { id } = ABAS_DA_CENTRAL.at(lugar % ABAS_DA_CENTRAL.length)!
    trocarAba(id)
    controle(secao, `aba:${id}`)?.focus()
  })
}
