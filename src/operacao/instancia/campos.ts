import { limpoDaFicha } from '../../negocio/limpeza.ts'
import { lista, objeto } from '../../negocio/texto.ts'

/** The form's texts, and how many letters each holds. The page, the checks, the record and the person's Claude follow. */
export const LETRAS = {
  negocio: {
    nome: 80,
    oQueVende: 240,
    paraQuem: 240,
    /** Free text such as "a partir de R$ 90": never a number. */
    ticket: 60,
    site: 200,
    cidade: 80,
  },
  pessoa: { nome: 60, papel: 60, cuida: 120 },
  limites: { observacoes: 400 },
  avisar: { nome: 60, canal: 80 },
  /** One line of what must not be touched. */
  naoMexer: 120,
  /** A tool's name. */
  ferramenta: 60,
}

export type Textos<Campos> = { [Campo in keyof Campos]: string }

/** Reads all texts of one part of the form by the same rule. */
export function lerTextos<Campos extends Record<string, number>, Lido>(
  campos: Campos,
  dados: unknown,
  ler: (valor: unknown, letras: number) => Lido,
) {
  const valores = objeto(dados)
  const lidos = Object.entries(campos).map(([campo, letras]) => [campo, ler(valores[campo], letras)])
  return Object.fromEntries(lidos) as { [Campo in keyof Campos]: Lido }
}

/** The people about whom anything is written. */
export const pessoasEscritas = (valor: unknown) =>
  lista(valor)
    .map(pessoa => lerTextos(LETRAS.pessoa, pessoa, limpoDaFicha))
    .filter(pessoa => Object.values(pessoa).some(Boolean))
