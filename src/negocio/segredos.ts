// What the person's Claude reports stays in records and on screens: it must never carry a password, a code or a key.

/** A word for a secret with a value after it; the word alone says nothing secret ("esperando a senha"). */
export const SEGREDO = /(?:senha|token|api[ _-]?key|chave de (?:acesso|api))\s*[:=]\s*\S/i

/** A parameter with a secret's value; a page whose path names one ("/redefinir-senha") is a page like any other. */
const SEGREDO_NO_LINK =
  /[?&#;](?:password|passwd|pwd|(?:client_)?secret|(?:api_?)?key|code|sig|signature|(?:access|id|refresh)_token|auth|otp)=[^&#]/i

/** Whether a text or an address looks as if it carried a secret. */
export const temSegredoNoLink = (endereco: string) => SEGREDO.test(endereco) || SEGREDO_NO_LINK.test(endereco)
