import { elemento, porId } from '../comum/html.ts'
import { svgDoIcone } from '../comum/icones.ts'
import { desenho } from './desenhos.ts'
import type { Estado } from './estado.ts'
import type { Tela } from './tela.ts'

interface Opcoes<Item> {
  desenhar(item: Item, n: number): HTMLButtonElement
  /** One at most: a click on the chosen one lets it go. */
  uma?: boolean
  /** Gets what is chosen now, in the order of the screen: a choice taken back leaves no trace. */
  aoEscolher(escolhidos: Item[]): void
}

/** Whatever the person used, a change of the form is heard as the event of a field. */
export const avisarMudanca = (onde: HTMLElement) => onde.dispatchEvent(new Event('input', { bubbles: true }))

/** Fills a place with one button for each item; they stay pressed. */
export function criarEscolhas<Item>(
  lugar: HTMLElement,
  itens: readonly Item[],
  { desenhar, uma = false, aoEscolher }: Opcoes<Item>,
) {
  const botoes = itens.map(desenhar)
  const estaMarcado = (botao: HTMLButtonElement) => botao.ariaPressed === 'true'
  const marcar = (serve: (item: Item) => boolean) => {
    for (const [n, botao] of botoes.entries()) botao.ariaPressed = String(serve(itens[n]!))
  }
  for (const botao of botoes) {
    botao.type = 'button'
    botao.addEventListener('click', () => {
      const marcado = !estaMarcado(botao)
      if (uma) marcar(() => false)
      botao.ariaPressed = String(marcado)
      aoEscolher(itens.filter((_, n) => estaMarcado(botoes[n]!)))
      avisarMudanca(botao)
    })
  }
  lugar.replaceChildren(...botoes)
  return {
    marcar,
    /** Keeps the person from choosing more. */
    fechar(cheio: boolean) {
      for (const botao of botoes) botao.disabled = cheio && !estaMarcado(botao)
    },
  }
}

/** A tag; its check mark shows while it is pressed. */
export const etiqueta = (nome: string) => elemento('button', 'botao', svgDoIcone('check', 12), nome)

/** A card with a drawing. */
const figurada = (...dentro: (Node | string)[]) =>
  elemento('button', 'figurada', ...dentro, elemento('span', 'visto', svgDoIcone('check', 12)))

/** Kind of business, sales channels and stage. */
export function criarEscolhasDoNegocio({ opcoes }: Estado) {
  let tela: Tela
  const modelos = criarEscolhas(porId('modelos'), opcoes.modelos ?? [], {
    desenhar: ({ id, titulo }) => figurada(...desenho(`tipo-${id}`, 40), titulo),
    uma: true,
    aoEscolher([modelo]) {
      tela.negocio.modelo = modelo?.id ?? ''
    },
  })
  const canais = criarEscolhas(porId('canais'), opcoes.comoVende ?? [], {
    desenhar: ({ titulo }) => etiqueta(titulo),
    aoEscolher(canais) {
      tela.negocio.comoVende = canais.map(({ id }) => id)
    },
  })
  const estagios = criarEscolhas(porId('estagios'), opcoes.estagios ?? [], {
    desenhar: ({ titulo, texto }, n) =>
      // there are four plants: the largest serves all later stages
      figurada(
        ...desenho(`estagio-${Math.min(n + 1, 4)}`, 128, 96),
        elemento('b', '', titulo),
        elemento('span', '', texto),
      ),
    uma: true,
    aoEscolher([estagio]) {
      tela.estagio = estagio?.id ?? ''
    },
  })
  return {
    preencher(nova: Tela) {
      tela = nova
      modelos.marcar(({ id }) => id === tela.negocio.modelo)
      canais.marcar(({ id }) => tela.negocio.comoVende.includes(id))
      estagios.marcar(({ id }) => id === tela.estagio)
    },
  }
}
