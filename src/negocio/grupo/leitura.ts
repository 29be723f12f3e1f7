import { lstat } from 'node:fs/promises'
import { PAINEL_JSON, registroDa } from '../interna.ts'
import type { Empresa } from '../pasta-cliente.ts'
import { criarFila } from '../registro/fila.ts'
import { ehPasta, naoExiste } from '../sistema.ts'
import type { EmpresaDoGrupo, Grupo } from './empresas.ts'
import { type ResumoDaEmpresa, resumoDaEmpresa } from './resumo-da-empresa.ts'
import { type ResumoDoGrupo, resumoDoGrupo } from './resumo-do-grupo.ts'

const LADO_A_LADO = 4

interface Leitores {
  lerEmpresa(pasta: string): Promise<Empresa>
  /** The dashboard's record, or null; it may fail. */
  lerPainel(pasta: string, empresa: EmpresaDoGrupo): unknown
}

/** Whether a dashboard is stored, readable or not. */
export const temPainel = (pasta: string) =>
  lstat(registroDa(pasta, PAINEL_JSON)).then(
    info => info.isFile(),
    erro => !naoExiste(erro),
  )

async function lerUma(empresa: EmpresaDoGrupo, ativa: boolean, leitores: Leitores): Promise<ResumoDaEmpresa> {
  const { id, pasta, principal, acoesPausadas } = empresa
  const entrada = { id, principal, ativa, acoesPausadas }
  if (!(await ehPasta(pasta))) return resumoDaEmpresa({ ...entrada, leitura: 'pasta-ausente' })
  const dados = { ...entrada, empresa: await leitores.lerEmpresa(pasta) }
  try {
    const painel = await leitores.lerPainel(pasta, empresa)
    // a dashboard that cannot be read differs from one that does not exist yet
    if (painel || !(await temPainel(pasta))) return resumoDaEmpresa({ ...dados, painel })
  } catch {
    // the company stays in the list, without figures
  }
  return resumoDaEmpresa({ ...dados, leitura: 'invalido' })
}

/** Reads all companies of the group from disk; one company's trouble never hides the others. */
export async function lerGrupo({
  grupo,
  agora = () => new Date(),
  lerEmpresa,
  lerPainel,
}: Leitores & { grupo: Grupo; agora?: () => Date }): Promise<ResumoDoGrupo> {
  // the folders may lie on a slow disk; all at once would hold the other files that windows and calls ask for
  const fila = criarFila()
  const resumos = await Promise.all(
    grupo.empresas.map((empresa, i) =>
      lerUma(empresa, empresa.id === grupo.ativa, {
        lerEmpresa,
        lerPainel: (...argumentos) => fila(String(i % LADO_A_LADO), () => lerPainel(...argumentos)),
      }),
    ),
  )
  return resumoDoGrupo({ grupo: grupo.grupo, ativa: grupo.ativa, resumos, geradoEm: agora().toISOString() })
}
