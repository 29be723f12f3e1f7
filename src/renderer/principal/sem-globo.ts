import { elemento } from '../comum/html.ts'
import { ehTeclaDoChat } from '../comum/teclas.ts'
import { carregarPainelDoAssistente } from './painel-do-assistente.ts'

const RESTO = 'O painel, a Visão Empresa, o grupo e o chat funcionam normalmente.'
const SEM_3D = {
  titulo: 'O globo 3D não abre neste computador',
  texto: `O vídeo 3D deste computador está desligado ou não é compatível. ${RESTO} Atualizar o driver de vídeo costuma resolver.`,
}
const SEM_DADOS = {
  titulo: 'O globo não carregou',
  texto: `${RESTO} Feche e abra o app de novo; se continuar, fale com o suporte.`,
}

/** The window goes on without its brain: what happened, what still works, and the one key left to the chat. */
export function semGlobo(erro: unknown) {
  const mensagem = erro instanceof Error ? erro.message : String(erro)
  const { titulo, texto } = /webgl/i.test(mensagem) ? SEM_3D : SEM_DADOS
  document.getElementById('splash')?.remove()
  document.body.classList.add('sem-globo')

  const aviso = elemento(
    'div',
    'sem-globo-aviso vazio',
    elemento('b', '', titulo),
    elemento('p', '', texto),
    elemento('small', '', `Detalhe para o suporte: ${mensagem.slice(0, 160)}`),
  )
  aviso.role = 'status'
  ;(document.getElementById('graph') ?? document.body).append(aviso)

  document.addEventListener('keydown', tecla => {
    if (!ehTeclaDoChat(tecla)) return
    tecla.preventDefault()
    window.__claude?.toggle?.()
  })
  carregarPainelDoAssistente()
}
