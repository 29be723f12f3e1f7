import { efeitosReduzidos } from '../../comum/efeitos.ts'
import { avisoNaTela } from '../aviso.ts'
import { estado } from '../cerebro/estado.ts'
import { rotularBotao } from '../rotular-botao.ts'

const VELOCIDADE_DAS_PARTICULAS = 0.004
const SEM_EFEITOS = 'Efeitos parados: o cérebro fica em repouso.'

export function mostrarMovimento() {
  document.body.classList.toggle('motion-paused', !estado.emMovimento)
  if (estado.emMovimento) rotularBotao('btn-rotate', 'Pausar movimento', 'pause', true)
  else rotularBotao('btn-rotate', 'Retomar movimento', 'rotate-cw', false)
}

/**
 * Lets the brain turn and its links flow, or holds them still; the demo's clock stands still with them. With reduced
 * effects nothing moves, whatever is asked for.
 */
export function definirMovimento(ligado: boolean) {
  estado.emMovimento = ligado && !efeitosReduzidos()
  const cena = estado.cena!
  cena.camera.girar(estado.emMovimento && !estado.notaAberta)
  cena.definirVelocidadeDasParticulas(estado.emMovimento ? VELOCIDADE_DAS_PARTICULAS : 0)
  cena.restilizar()
  mostrarMovimento()
}

export function alternarMovimento() {
  const ligar = !estado.emMovimento
  definirMovimento(ligar)
  if (ligar !== estado.emMovimento) avisoNaTela(SEM_EFEITOS)
  else avisoNaTela(ligar ? 'Movimento ligado' : 'Movimento pausado')
}
