import { montarIcones, type NomeDeIcone } from '../comum/icones.ts'

export function rotularBotao(id: string, rotulo: string, icone: NomeDeIcone, pressionado: boolean) {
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
