import { montarIcones } from '../comum/icones.ts'

let apagar: ReturnType<typeof setTimeout> | undefined

/** The window's one toast: a new text replaces the one that shows. */
export function avisoNaTela(texto: string, duracao = 2200) {
  const aviso = document.getElementById('toast')
  if (!aviso) return
  aviso.textContent = texto
  aviso.hidden = false
  clearTimeout(apagar)
  apagar = setTimeout(() => {
    aviso.hidden = true
  }, duracao)
}

/** Shows a toggle's state. */
export function rotularBotao(id: string, rotulo: string, icone: string, pressionado: boolean) {
  const botao = document.getElementById(id)
  if (!botao) return
  botao.setAttribute('aria-pressed', String(pressionado))
  if (botao.classList.contains('dock-item')) {
    const dica = botao.querySelector('.dock-tip')
    if (dica) dica.textContent = rotulo
    botao.setAttribute('aria-label', rotulo)
  } else botao.textContent = rotulo
  botao.dataset.icon = icone
  delete botao.dataset.iconMounted
  montarIcones(botao.parentElement ?? document)
}
