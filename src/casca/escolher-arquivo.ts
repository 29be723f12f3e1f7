import type { Casca } from './casca.ts'

/** Lets the person choose a file of these kinds; null when they give up. */
export async function escolherArquivo(
  { shell: { app, dialog }, janelas }: Casca,
  { titulo, extensoes }: { titulo: string; extensoes: string[] },
) {
  const opcoes = {
    title: titulo,
    defaultPath: app.getPath('downloads'),
    filters: [{ name: 'Arquivo', extensions: extensoes }],
    properties: ['openFile' as const],
  }
  // on macOS a dialog without a window holds the whole app
  const abertas = janelas.abertas()
  const janela = abertas.find(janela => janela.isFocused()) ?? abertas[0]
  const { filePaths } = await (janela ? dialog.showOpenDialog(janela, opcoes) : dialog.showOpenDialog(opcoes))
  return filePaths[0] ?? null
}
