import { readFileSync, statSync } from 'node:fs'
import { ErroOperacao } from '../negocio/erro.ts'
import { gravarArquivoJa } from '../negocio/gravar.ts'
import type { Shell } from '../plataforma/contrato.ts'

const NAO_E_CHAVE = 'Isso não parece uma chave de conta. Copie a chave de novo e cole aqui.'
const SEM_COFRE = 'Este computador não consegue guardar a chave com segurança agora. Reinicie o app e tente de novo.'

interface OpcoesChave {
  safeStorage: Shell['safeStorage']
  arquivo: string
}

/** Keeps the account key, encrypted for this user of this computer. No message of a failure ever holds it. */
export const criarChave = ({ safeStorage, arquivo }: OpcoesChave) => {
  /** Every line of the log asks for the key: it is decrypted once for each content of its file. */
  let lida = { versao: '', chave: '' }

  return {
    /** Null when there is none, or when it was encrypted on another computer. */
    ler(): string | null {
      try {
        const { mtimeMs, size, ino } = statSync(arquivo)
        const versao = [mtimeMs, size, ino].join()
        if (lida.versao !== versao)
          lida = { versao, chave: safeStorage.decryptString(Buffer.from(readFileSync(arquivo, 'utf8'), 'base64')) }
        return lida.chave
      } catch {
        return null
      }
    },
    guardar(digitada: unknown) {
      const chave = typeof digitada === 'string' ? digitada.trim() : ''
      // it travels in an HTTP header, which takes nothing else
      if (!/^[\x21-\x7e]{1,500}$/.test(chave)) throw new ErroOperacao(NAO_E_CHAVE)
      if (!safeStorage.isEncryptionAvailable()) throw new ErroOperacao(SEM_COFRE)
      gravarArquivoJa(arquivo, safeStorage.encryptString(chave).toString('base64'))
    },
  }
}
