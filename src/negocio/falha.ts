import { ErroComFrase } from './erro.ts'
import { ehSegurado } from './registro/paciencia.ts'
import { codigoDe } from './sistema.ts'

/** What a window's request answers when nobody foresaw its failure. */
export const NAO_DEU_CERTO = 'Não deu certo. Tente de novo; se continuar, fale com o suporte.'
const DISCO_CHEIO = 'O disco deste computador está cheio. Nada foi gravado: libere espaço e tente de novo.'

const EM_USO =
  'Outro programa está usando o arquivo agora, ou o sistema não deixa o app mexer nele. Nada foi gravado: feche esse programa e tente de novo.'

/** A write that failed, in the room's words: a full disk is called one. */
export const fraseDaGravacao = (erro: unknown, frase: string) => (codigoDe(erro) === 'ENOSPC' ? DISCO_CHEIO : frase)

/** What the person, or their Claude, reads of a failure; `semNome` of one that nobody foresaw. */
export function fraseDaFalha(erro: unknown, semNome = NAO_DEU_CERTO) {
  if (erro instanceof ErroComFrase) return erro.message
  return ehSegurado(erro) ? EM_USO : fraseDaGravacao(erro, semNome)
}
