import { porId } from '../../comum/html.ts'
import { numeroBr } from '../../comum/texto.ts'
import { avisoNaTela } from '../aviso.ts'
import { escrever } from '../cerebro/contagens.ts'
import { estado } from '../cerebro/estado.ts'
import { notaEmFoco } from '../cerebro/foco.ts'
import { ganchos } from '../cerebro/ganchos.ts'
import type { NotaDoCerebro } from '../cerebro/tipos.ts'
import { sincronizarLegenda } from './legenda.ts'

const SO_ATENCAO = 'Mostrando só o que pede atenção'

export const passaNoFiltro = (nota: NotaDoCerebro | null | undefined) =>
  Boolean(nota && estado.fontesVisiveis.has(nota.source) && (!estado.soAtencao || nota.flags?.length))

export function aplicarFiltro() {
  ganchos.pararDemo()
  if (estado.notaAberta && !passaNoFiltro(estado.notaAberta)) ganchos.fecharNota()
  if (!passaNoFiltro(estado.notaSobPonteiro)) estado.notaSobPonteiro = null
  estado.cena?.focarEm(notaEmFoco())
  estado.cena?.restilizar()
  escrever('visible-status', `${numeroBr(estado.grafo.nodes.filter(passaNoFiltro).length)} em vista`)
}

export function mostrarFontes(ids: Iterable<string>) {
  estado.fontesVisiveis = new Set(ids)
  sincronizarLegenda()
  aplicarFiltro()
}

/** The sources that show after a click on one of them; at least one always does. */
export function fontesDepoisDoClique(visiveis: Set<string>, todas: string[], clicada: string, sozinha: boolean) {
  if (sozinha) return [clicada]
  if (!visiveis.has(clicada)) return [...visiveis, clicada]
  return visiveis.size === 1 ? todas : [...visiveis].filter(id => id !== clicada)
}

export function soEstaFonte(id: string) {
  mostrarFontes([id])
  const rotulo = estado.fontes.get(id)?.label ?? id
  avisoNaTela(`Só ${rotulo}. Clique de novo na fonte para ver todas.`, 3200)
}

const seletorDeAtencao = () => porId<HTMLInputElement>('toggle-attention')

export function mudarAtencao() {
  estado.soAtencao = seletorDeAtencao().checked
  aplicarFiltro()
  if (estado.soAtencao) avisoNaTela(SO_ATENCAO)
}

/** Lets a note that the filter hides show again. */
export function deixarVer(nota: NotaDoCerebro) {
  if (passaNoFiltro(nota)) return
  estado.soAtencao = seletorDeAtencao().checked = false
  mostrarFontes([...estado.fontesVisiveis, nota.source])
}
