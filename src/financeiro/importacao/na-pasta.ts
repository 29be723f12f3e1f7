import { join } from 'node:path'
import { pastaDentro, relativoA } from '../../negocio/arquivos.ts'
import { entradasDe, sistemaReal } from '../../negocio/sistema.ts'

const { fs } = sistemaReal

const MAIS_NOVOS = 20

/** Also what the import refuses: there it says how the person gets one that it reads. */
const PLANILHA_OU_EXTRATO = /^[^.].*\.(csv|tsv|ofx|qfx|xlsx?|ods|pdf)$/i

/** The sheets and statements where people put them, the newest first: nothing else tells their names. */
export async function arquivosParaImportar(pasta: string) {
  const raiz = await fs.realpath(pasta)
  const achados: { nome: string; hora: number }[] = []
  for (const lugar of [raiz, await pastaDentro(raiz, 'financeiro').catch(() => null)])
    for (const { name, arquivo } of lugar ? await entradasDe(lugar) : []) {
      if (!arquivo || !PLANILHA_OU_EXTRATO.test(name)) continue
      const caminho = join(lugar!, name)
      achados.push({ nome: relativoA(raiz, caminho), hora: (await fs.stat(caminho)).mtimeMs })
    }
  achados.sort((a, b) => b.hora - a.hora)
  return achados.slice(0, MAIS_NOVOS).map(({ nome }) => nome)
}
