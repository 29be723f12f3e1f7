import { textoDe } from '../../../negocio/texto.ts'

const MAIOR_FALA = 200

type Voz = Pick<SpeechSynthesisVoice, 'lang' | 'localService'>

/** Whether a voice will do, and which one: no list yet leaves the choice to the system. A remote voice hears the company. */
export function escolherVoz<V extends Voz>(vozes: V[]): { fala: boolean; voz?: V } {
  if (!vozes.length) return { fala: true }
  const locais = vozes.filter(({ localService }) => localService !== false)
  const voz =
    locais.find(({ lang }) => /^pt[-_]br/i.test(lang)) ?? locais.find(({ lang }) => lang.toLowerCase().startsWith('pt'))
  return voz ? { fala: true, voz } : { fala: false }
}

/** Says an alert aloud, in place of the one being said; where there is no voice for it, nothing is heard. */
export function speakNotice(texto: unknown) {
  const dito = textoDe(texto).trim().slice(0, MAIOR_FALA)
  if (!dito || !('speechSynthesis' in window) || !('SpeechSynthesisUtterance' in window)) return
  try {
    const { fala, voz } = escolherVoz(speechSynthesis.getVoices())
    if (!fala) return
    const frase = new SpeechSynthesisUtterance(dito)
    frase.lang = 'pt-BR'
    if (voz) frase.voice = voz
    speechSynthesis.cancel()
    speechSynthesis.speak(frase)
  } catch {
    // the alert shows too
  }
}
