import { codigoDe } from '../negocio/sistema.ts'
import type { Casca } from './casca.ts'

const AJUSTES_DE_ARQUIVOS = 'x-apple.systempreferences:com.apple.preference.security?Privacy_FilesAndFolders'

/** Start-up failed: tells the person what they can do about it, then ends the process. */
export async function avisarFalha(casca: Casca, erro: unknown) {
  console.error(erro)
  const { instalado, verificar } = casca.partida
  // whoever started it from a terminal reads it there
  if (instalado && !verificar) await dizer(casca, erro).catch(() => {})
  casca.shell.app.exit(1)
}

async function dizer({ shell: { dialog, shell }, produto: { nome, pasta }, partida }: Casca, erro: unknown) {
  const detalhe = `Detalhe: ${(erro as Error | null)?.message ?? erro}`
  if (!['EPERM', 'EACCES'].includes(codigoDe(erro) ?? ''))
    return dialog.showErrorBox(
      nome,
      `O ${nome} não conseguiu abrir. Feche e abra de novo; se continuar, fale com o suporte.\n\n${detalhe}`,
    )
  if (partida.plataforma !== 'darwin')
    return dialog.showErrorBox(
      nome,
      `O ${nome} não conseguiu criar a pasta dele em Documentos.\n\nSe a Segurança do Windows estiver com "Acesso controlado a pastas" ligado, permita o ${nome} ali e abra o app de novo.\n\n${detalhe}`,
    )
  const { response } = await dialog.showMessageBox({
    type: 'warning',
    message: `O ${nome} não tem acesso à pasta Documentos.`,
    detail: `É lá que fica a pasta "${pasta}". Em Ajustes do Sistema → Privacidade e Segurança → Arquivos e Pastas, ative "Pasta Documentos" para o ${nome} e abra o app de novo.`,
    buttons: ['Abrir Ajustes do Sistema', 'Fechar'],
    defaultId: 0,
    cancelId: 1,
  })
  if (response === 0) await shell.openExternal(AJUSTES_DE_ARQUIVOS)
}
