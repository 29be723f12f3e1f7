/** What the page server wrote on the root element; a page served without names keeps the fallback. */
function daRaiz(atributo: 'produto' | 'empresa' | 'idDaEmpresa', padrao: string) {
  const valor = document.documentElement.dataset[atributo]
  return valor && !valor.startsWith('{{') ? valor : padrao
}

const SEM_NOME = 'Seu negócio'
export const nomeDoProduto = daRaiz('produto', 'Produto')
export const nomeDaEmpresa = daRaiz('empresa', SEM_NOME)
/** Stays when the company gets another name. */
export const idDaEmpresa = daRaiz('idDaEmpresa', '')
export const empresaSemNome = nomeDaEmpresa === SEM_NOME
