import { html } from '../../../comum/html.ts'
import { numeroBr } from '../../../comum/texto.ts'
import type { Resumo } from './resumo.ts'

const SEM_ETAPA = 'Inclua uma coluna chamada Status ou Etapa na exportação para ver a distribuição.'

export const tabelasDoResumo = ({ registros, colunas, grupos }: Resumo) => html`
  <header>
    <h3 class="titulo">Distribuição dos registros</h3>
    <p class="miudo">${numeroBr(registros)} registros · ${numeroBr(colunas)} colunas</p>
  </header>
  ${!grupos.length && html`<p>${SEM_ETAPA}</p>`}
  ${grupos.map(
    ({ nome, categorias }) => html`
      <table class="tabela csv-tabela">
        <caption>${nome}</caption>
        <thead>
          <tr><th scope="col">Categoria</th><th scope="col" class="n">Registros</th><th scope="col">Participação</th></tr>
        </thead>
        <tbody>
          ${categorias.map(
            categoria => html`
              <tr>
                <th scope="row">${categoria.nome}</th>
                <td class="n">${numeroBr(categoria.quantidade)}</td>
                <td>
                  <div>
                    <meter min="0" max="${registros}" value="${categoria.quantidade}" aria-hidden="true"></meter>
                    ${categoria.percentual}
                  </div>
                </td>
              </tr>`,
          )}
        </tbody>
      </table>`,
  )}`
