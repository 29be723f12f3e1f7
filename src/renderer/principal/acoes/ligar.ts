import { efeitosReduzidos } from '../../comum/efeitos.ts'
import { porId } from '../../comum/html.ts'
import { estado } from '../cerebro/estado.ts'
import { type Ganchos, ganchos } from '../cerebro/ganchos.ts'
import type { Cena } from '../cerebro/tipos.ts'
import { alternarCinema } from './cinema.ts'
import { estiloDoLinkNaDemo, iniciarDemo, pararDemo, passoDaDemo } from './demo.ts'
import { criarEfeitos } from './efeitos.ts'
import { interfaceDoCerebro } from './interface-do-cerebro.ts'
import { alternarMovimento, definirMovimento, mostrarMovimento } from './movimento.ts'
import { criarSeguidor } from './notas-tocadas.ts'

function ligarControles(cena: Cena) {
  const botoes = {
    'btn-demo': iniciarDemo,
    'btn-cinema': alternarCinema,
    'btn-rotate': alternarMovimento,
    'btn-reset': cena.recentralizar,
  }
  for (const [id, agir] of Object.entries(botoes)) {
    porId(id).addEventListener('click', agir)
    porId(id).hidden = false
  }
  const todosOsNomes = porId<HTMLInputElement>('toggle-labels')
  todosOsNomes.addEventListener('change', () => {
    estado.todosOsNomes = todosOsNomes.checked
    cena.restilizar()
  })
  window.addEventListener('motion-change', () => {
    pararDemo()
    definirMovimento(!efeitosReduzidos())
  })
  window.addEventListener('stage-change', cena.reenquadrar)
  new MutationObserver(cena.reenquadrar).observe(document.body, { attributeFilter: ['class'] })
  mostrarMovimento()
}

/** Gives the scene and the loading of the notes what this piece does for them. */
export function ligarAcoes() {
  Object.assign(ganchos, {
    pararDemo,
    passoDaDemo,
    estiloDoLinkNaDemo,
    montarEfeitos(cena: Cena) {
      const efeitos = criarEfeitos(cena)
      const seguidor = criarSeguidor(cena)
      Object.assign(ganchos, {
        pulsarNota: efeitos.pulsos.pulsarNota,
        nascerNota: efeitos.pulsos.nascerNota,
        arcosDoNucleo: efeitos.arcos.arcosDoNucleo,
        ondaDeChoque: efeitos.nucleo.ondaDeChoque,
        seguirNota: seguidor.seguirNota,
        publicarInterface() {
          window.__brain = interfaceDoCerebro(cena, efeitos, seguidor)
        },
      } satisfies Partial<Ganchos>)
    },
    ligarControles,
  } satisfies Partial<Ganchos>)
}
