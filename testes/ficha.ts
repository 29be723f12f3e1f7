import { conferirInstancia } from '../src/operacao/instancia/conferir.ts'
import type { Instancia } from '../src/operacao/instancia/tipos.ts'

/** A stored company form: beside the name, only what a test is about has an answer. */
export const fichaCom = (dados: object = {}): Instancia => ({
  ...conferirInstancia({ negocio: { nome: 'Ana' }, ...dados }),
  gravadoEm: null,
})
