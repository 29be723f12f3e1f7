import { criarFila } from '../negocio/registro/fila.ts'
import { ehObjeto, type Objeto } from '../negocio/texto.ts'
import type { Contexto, Empresa } from './contexto.ts'

const MAX_RASCUNHO = 60_000
const MAX_RASCUNHOS = 12

/** Only what JSON can carry; nothing to keep when there is nothing in it, or too much. */
function copiar(dados: unknown): Objeto | null {
  if (!ehObjeto(dados)) return null
  try {
    const json = JSON.stringify(dados)
    return json.length > 2 && json.length <= MAX_RASCUNHO ? JSON.parse(json) : null
  } catch {
    return null
  }
}

export type Rascunhos = ReturnType<typeof criarRascunhos>

/** What the person wrote in the form's window and has not saved. It lives as long as the app runs, never on disk. */
export function criarRascunhos({ resolver, empresas }: Contexto) {
  /** By company, the one written longest ago first. */
  const rascunhos = new Map<string, Objeto>()
  // finding the company reads the disk: two drafts sent one after the other must arrive in that order
  const fila = criarFila()
  const naVez = <T>(fazer: () => Promise<T>) => fila('rascunhos', fazer)

  function trocar(id: string, dados: unknown) {
    rascunhos.delete(id)
    const novo = copiar(dados)
    if (!novo) return
    rascunhos.set(id, novo)
    const [maisAntigo] = rascunhos.keys()
    if (rascunhos.size > MAX_RASCUNHOS) rascunhos.delete(maisAntigo!)
  }

  return {
    ler: (empresa: unknown) => naVez(async () => rascunhos.get((await resolver(empresa)).id) ?? null),
    /** Without data the draft goes. */
    guardar: (empresa: unknown, dados: unknown) => naVez(async () => trocar((await resolver(empresa)).id, dados)),
    /** The companies whose form is half-filled, the one written last first. */
    empresas: () =>
      naVez(async () => {
        const todas = await empresas()
        return [...rascunhos.keys()].toReversed().flatMap(id => todas.find(empresa => empresa.id === id) ?? [])
      }),
    /** The form is saved. */
    apagar: ({ id }: Empresa) => naVez(async () => trocar(id, null)),
  }
}
