import type { Imagem } from '../contrato.ts'

export const criarImagem = (png: Buffer): Imagem => ({ isEmpty: () => png.length === 0, toPNG: () => png })

export const SEM_IMAGEM = criarImagem(Buffer.alloc(0))
