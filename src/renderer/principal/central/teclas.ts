import { ABAS_DA_CENTRAL } from './estado.ts'
import { controle, type Mesa } from './mesa.ts'

const EDITAVEL = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'

interface Opcoes {
  mesa: Mesa
  abrir(): void
  fechar(): void
  trocarAba(aba: (typeof ABAS_DA_CENTRAL)[number]['id']): void
  fecharFrente(): void
}

/** The Central's keys. They come before the window's own, which belong to what it covers. */
export function atenderTeclas({ mesa, abrir, fechar, trocarAba, fecharFrente }: Opcoes) {
  const { secao, estado } = mesa

  function consumir(tecla: KeyboardEvent) {
    tecla.preventDefault()
    tecla.stopPropagation()
  }

  function aberta(tecla: KeyboardEvent, escrevendo: boolean) {
    const letra = tecla.key.toLowerCase()
    if (letra === 'escape') {
      consumir(tecla)
      if (estado.aba === 'mapa' && estado.frente && estado.retrato) fecharFrente()
      else fechar()
    } else if (letra.length === 1 && !escrevendo) {
      tecla.stopPropagation()
      const aba = ABAS_DA_CENTRAL[Number(letra) - 1]
      if (letra === 'o') fechar()
      else if (aba) trocarAba(aba.id)
    }
  }

  window.addEventListener(
    'keydown',
    tecla => {
      if (!estado.disponivel || tecla.ctrlKey || tecla.metaKey || tecla.altKey) return
      if (document.body.matches('.landing-on, .pd-open')) return
      const escrevendo = document.activeElement?.matches(EDITAVEL) ?? false
      if (estado.aberta) return aberta(tecla, escrevendo)
      const deOutros = escrevendo || document.querySelector('.mm.open') || (tecla.target as Element).closest?.('.xterm')
      if (tecla.key.toLowerCase() !== 'o' || deOutros) return
      consumir(tecla)
      abrir()
    },
    true,
  )

  secao.addEventListener('keydown', ({ key, target }) => {
    const passo = { ArrowRight: 1, ArrowLeft: -1 }[key]
    if (!passo || !(target as Element).closest('[role="tablist"]')) return
    const lugar = ABAS_DA_CENTRAL.findIndex(({ id }) => id === estado.aba) + passo
    const { id } = ABAS_DA_CENTRAL.at(lugar % ABAS_DA_CENTRAL.length)!
    trocarAba(id)
    controle(secao, `aba:${id}`)?.focus()
  })
}
