import { buscarMunicipios } from '../../../negocio/grupo/municipios.ts'
import { preencher } from '../../comum/html.ts'
import { vidroLiquido } from '../../comum/vidro.ts'
import type { avisoNaTela } from '../aviso.ts'
import { type EstadoDoGrupo, type Formulario, lugarDoFormulario } from './estado.ts'
import { corpoDaEmpresa, topoDaEmpresa } from './ficha.ts'
import { fichaPorLer, lerAcoes, lerPaginas } from './ficha-da-empresa.ts'
import {
  corpoDoFormulario,
  linhaDoLugar,
  novoFormulario,
  sugestoesDoFormulario,
  topoDoFormulario,
} from './formulario.ts'
import { municipioDigitado, municipios } from './lugares.ts'
import type { Palco } from './palco.ts'
import { NAO_DEU, pedir, podeMexer } from './pedidos.ts'
import { type Empresa, empresaDe } from './regras.ts'

const DISTANCIA_DO_VOO = { perto: 1.75, longe: 2.25 }
const SUGESTOES = 6

interface Opcoes {
  secao: HTMLElement
  estado: EstadoDoGrupo
  palco: Palco
  toast: typeof avisoNaTela
  /** Reads the group again after a change, and draws all of it anew. */
  recarregar(): Promise<void>
  verGlobo(): void
  fecharTela(): void
}

/** The panel at the right: the selected company, or a form, and all that the person changes there. */
export function criarLateral({ secao, estado, palco, toast, recarregar, verGlobo, fecharTela }: Opcoes) {
  const achar = <E extends HTMLElement>(seletor: string) => secao.querySelector<E>(seletor)!
  const [ficha, topo, corpo] = [achar('.grp-ficha'), achar('.grp-ficha-topo'), achar('.grp-ficha-corpo')]
  const vidro = vidroLiquido(ficha, { bevel: 20, scale: 38, blur: 2.4, sat: 1.5 })
  let lido = fichaPorLer('')

  const selecionada = () => empresaDe(estado.resumo, estado.selecionada)

  function desenharFormulario(formulario: Formulario) {
    preencher(topo, topoDoFormulario(formulario))
    preencher(corpo, corpoDoFormulario(formulario))
    // what was typed is no longer what the markup says
    for (const campo of corpo.querySelectorAll<HTMLInputElement>('[data-campo]'))
      campo.value = formulario.valores[campo.dataset.campo as 'nome']
  }
  function desenharEmpresa(empresa: Empresa) {
    preencher(topo, topoDaEmpresa(estado.resumo!, empresa, estado.entrando))
    preencher(corpo, corpoDaEmpresa(estado.resumo!, empresa, lido))
  }

  /** Shows the form, else the company, else nothing. */
  function desenhar() {
    const empresa = selecionada()
    const { formulario } = estado
    const mostrava = !ficha.hidden
    ficha.hidden = !formulario && !empresa
    secao.classList.toggle('com-ficha', !ficha.hidden)
    achar('.grp-mapa').classList.toggle('marcando', formulario?.marcando === true)
    corpo.classList.toggle('grp-form', formulario !== null)
    if (formulario) desenharFormulario(formulario)
    else if (empresa) desenharEmpresa(empresa)
    else for (const parte of [topo, corpo]) parte.replaceChildren()
    if (mostrava === !ficha.hidden) return
    if (!ficha.hidden) requestAnimationFrame(vidro.refresh)
    palco.medir()
  }

  /** Reads what the sheet shows besides the summary; until it has come, what was read before stays. */
  async function ler() {
    const empresa = selecionada()
    if (!empresa || estado.resumo?.demonstracao) return
    if (lido.id !== empresa.id) lido = fichaPorLer(empresa.id)
    const desta = lido
    const chegou = (partes: object) => {
      if (lido !== desta) return
      Object.assign(desta, partes)
      if (!estado.formulario) desenhar()
    }
    await Promise.all([
      lerAcoes(empresa.id).then(chegou),
      empresa.ativa && lerPaginas().then(paginas => chegou({ paginas })),
    ])
  }

  /** After every change of the summary. */
  function atualizar() {
    desenhar()
    if (!estado.formulario) ler()
  }

  const aoTopo = () => {
    corpo.scrollTop = 0
  }
  const distanciaDoVoo = () => {
    const { distancia } = palco.mapa()!.camera()
    return Math.min(DISTANCIA_DO_VOO.longe, Math.max(DISTANCIA_DO_VOO.perto, distancia))
  }
  function voarPara(lugar: { lat: number; lon: number }, ms: number) {
    palco.mapa()?.voarPara({ lat: lugar.lat, lon: lugar.lon, distancia: distanciaDoVoo() }, { ms })
  }

  function abrirFicha(id: string, { voar = true } = {}) {
    const empresa = empresaDe(estado.resumo, id)
    if (!empresa) return
    verGlobo()
    Object.assign(estado, { formulario: null, selecionada: id, leque: '' })
    lido = fichaPorLer(id)
    atualizar()
    palco.apontar(null)
    const { lat = null, lon = null } = empresa.local ?? {}
    if (voar && lat !== null && lon !== null) voarPara({ lat, lon }, 1200)
    aoTopo()
    palco.arrumar()
  }

  /** What the person was looking at takes the focus back. */
  function fecharFicha() {
    const comFoco = ficha.contains(document.activeElement)
    const linha = secao.querySelector<HTMLElement>(`.grp-item[data-id="${CSS.escape(estado.selecionada ?? '')}"]`)
    Object.assign(estado, { formulario: null, selecionada: null })
    desenhar()
    palco.apontar(null)
    palco.arrumar()
    if (comFoco) (linha ?? secao).focus({ preventScroll: true })
  }

  function focarFormulario() {
    corpo.querySelector<HTMLElement>('[data-campo]')?.focus({ preventScroll: true })
  }

  function abrirFormulario(empresa: Empresa | null) {
    if (!podeMexer(estado, toast)) return
    verGlobo()
    estado.formulario = novoFormulario(empresa)
    if (!empresa) estado.selecionada = null
    municipios()
    desenhar()
    palco.apontar(null)
    palco.arrumar()
    aoTopo()
    focarFormulario()
  }

  function cancelarFormulario() {
    const { id } = estado.formulario!
    estado.formulario = null
    if (!empresaDe(estado.resumo, id)) return fecharFicha()
    abrirFicha(id!, { voar: false })
    ficha.focus({ preventScroll: true })
  }

  /** Looks for what is being typed; typing alone leaves the fields as they are. */
  async function procurarCidade(formulario: Formulario) {
    const { valores } = formulario
    if (!valores.marcadoNaMao) Object.assign(valores, { lat: null, lon: null })
    palco.arrumar()
    const indice = await municipios()
    if (estado.formulario !== formulario || formulario.ocupado) return
    const buscar = (uf: string) => buscarMunicipios(indice, valores.cidade, { uf, limite: SUGESTOES })
    const doEstado = buscar(valores.uf)
    // who moves a company to another state types the city first
    formulario.sugestoes = doEstado.length ? doEstado : buscar('')
    const lista = achar('.grp-sugestoes')
    lista.hidden = !formulario.sugestoes.length
    preencher(lista, sugestoesDoFormulario(formulario))
    achar('.grp-lugar small').textContent = linhaDoLugar(formulario)
  }

  function escolherSugestao(formulario: Formulario, qual: number) {
    const municipio = formulario.sugestoes[qual]
    if (!municipio) return
    const { nome: cidade, uf, lat, lon } = municipio
    Object.assign(formulario.valores, { cidade, uf, pais: 'Brasil', lat, lon, marcadoNaMao: false })
    Object.assign(formulario, { sugestoes: [], marcando: false })
    desenhar()
    palco.arrumar()
    voarPara({ lat, lon }, 1000)
    corpo.querySelector<HTMLElement>('[data-fazer="salvar"]')?.focus({ preventScroll: true })
  }

  function marcarLugar(formulario: Formulario, lugar: { lat: number; lon: number } | null) {
    if (!lugar) return toast('Clique em cima do globo para marcar o lugar.', 2400)
    const [lat, lon] = [lugar.lat, lugar.lon].map(graus => Math.round(graus * 1000) / 1000)
    Object.assign(formulario.valores, { lat, lon, marcadoNaMao: true })
    formulario.marcando = false
    desenhar()
    palco.arrumar()
  }

  async function salvar() {
    const { formulario } = estado
    if (!formulario || formulario.ocupado) return
    // from the first click on: what follows is waited for
    Object.assign(formulario, { ocupado: true, erro: '', sugestoes: [], marcando: false })
    desenhar()
    const { valores, id, tipo } = formulario
    const indice = await municipios()
    // nobody wants what they have cancelled
    if (estado.formulario !== formulario) return
    const municipio = valores.lat === null ? municipioDigitado(indice, valores) : null
    if (municipio) Object.assign(valores, { lat: municipio.lat, lon: municipio.lon, uf: valores.uf || municipio.uf })
    const { nome, cidade, uf, pais } = valores
    const lugar = { cidade, uf, pais, ...lugarDoFormulario(formulario) }
    const resposta = await pedir<{ ok: boolean; mensagem: string; id?: string }>(grupo =>
      tipo === 'nova' ? grupo.adicionar({ nome, ...lugar }) : grupo.lugar({ id: id!, ...lugar }),
    )
    if (estado.formulario !== formulario) return
    formulario.ocupado = false
    if (!resposta.ok) {
      formulario.erro = resposta.mensagem || `${NAO_DEU} Tente de novo.`
      desenhar()
      return focarFormulario()
    }
    toast(resposta.mensagem || 'Feito.', 2800)
    estado.formulario = null
    await recarregar()
    const alvo = (tipo === 'nova' ? resposta.id : id) ?? null
    if (!empresaDe(estado.resumo, alvo)) return fecharFicha()
    abrirFicha(alvo!)
    ficha.focus({ preventScroll: true })
  }

  async function entrar({ id, ativa }: Empresa) {
    if (estado.resumo?.demonstracao)
      return toast('Empresa de exemplo. Nas suas empresas, este botão abre a empresa escolhida.', 3200)
    if (ativa) {
      fecharTela()
      window.dispatchEvent(new CustomEvent('empresa:abrir', { detail: { view: 'geral' } }))
      return
    }
    if (!podeMexer(estado, toast) || estado.entrando) return
    estado.entrando = true
    desenhar()
    const { ok, reabrindo, mensagem } = await pedir(grupo => grupo.entrar(id))
    // while the app starts again the button keeps saying so
    if (!ok || !reabrindo) {
      estado.entrando = false
      desenhar()
    }
    toast(mensagem || NAO_DEU, ok ? 6000 : 3600)
  }

  async function pausar({ id, acoesPausadas }: Empresa) {
    if (!podeMexer(estado, toast)) return
    const { ok, mensagem } = await pedir(grupo => grupo.pausar(id, !acoesPausadas))
    toast(mensagem || NAO_DEU, 3200)
    if (ok) await recarregar()
  }

  async function remover({ id }: Empresa) {
    if (!podeMexer(estado, toast)) return
    const { ok, cancelado, mensagem } = await pedir(grupo => grupo.remover(id))
    if (cancelado) return
    toast(mensagem || NAO_DEU, 3200)
    if (!ok) return
    // the person may have gone on to another company meanwhile
    if (estado.selecionada === id) fecharFicha()
    await recarregar()
  }

  /** Takes back a note's change or takes a page off the air. */
  async function retirar({ id }: Empresa, fazer: string, alvo: string) {
    const chave = `${fazer} ${alvo}`
    const { ocupados } = lido
    if (ocupados.has(chave)) return
    ocupados.add(chave)
    desenhar()
    const { ok, mensagem } = await pedir(grupo =>
      fazer === 'desfazer' ? grupo.desfazerNota(id, alvo) : grupo.tirarPaginaDoAr(id, alvo),
    )
    toast(mensagem || NAO_DEU, 5200)
    if (ok) await recarregar()
    ocupados.delete(chave)
    desenhar()
  }

  const NO_FORMULARIO: Record<string, (formulario: Formulario) => void> = {
    fechar: cancelarFormulario,
    salvar,
    marcar(formulario) {
      Object.assign(formulario, { marcando: !formulario.marcando, sugestoes: [] })
      desenhar()
    },
  }
  const NA_FICHA: Record<string, (empresa: Empresa) => void> = {
    fechar: fecharFicha,
    entrar,
    todas() {
      lido.todas = !lido.todas
      desenhar()
    },
    lugar: abrirFormulario,
    pausa: pausar,
    tirar: remover,
  }

  ficha.addEventListener('click', ({ target }) => {
    const botao = (target as Element).closest<HTMLElement>('button')
    const { fazer, acao, alvo, sugestao } = botao?.dataset ?? {}
    const { formulario } = estado
    if (formulario) {
      if (sugestao) escolherSugestao(formulario, Number(sugestao))
      else NO_FORMULARIO[fazer ?? '']?.(formulario)
      return
    }
    const empresa = selecionada()
    if (!empresa) return
    if (alvo) retirar(empresa, fazer!, alvo)
    else NA_FICHA[acao ?? fazer ?? '']?.(empresa)
  })
  ficha.addEventListener('input', ({ target }) => {
    const { dataset, value } = target as HTMLInputElement
    const { formulario } = estado
    const campo = dataset.campo as 'nome' | 'cidade' | 'uf' | 'pais' | undefined
    if (!campo || !formulario) return
    formulario.valores[campo] = value
    if (campo === 'cidade' || (campo === 'uf' && formulario.valores.cidade)) procurarCidade(formulario)
  })
  ficha.addEventListener('keydown', tecla => {
    if (tecla.key !== 'Enter' || tecla.isComposing || !(tecla.target as Element).matches('[data-campo]')) return
    tecla.preventDefault()
    salvar()
  })

  return {
    ficha,
    desenhar,
    atualizar,
    abrirFicha,
    fecharFicha,
    cancelarFormulario,
    adicionar: () => abrirFormulario(null),
    renovarVidro: vidro.refresh,
    clicarNoMapa(lugar: { lat: number; lon: number } | null) {
      const { formulario, selecionada } = estado
      if (formulario?.marcando) marcarLugar(formulario, lugar)
      else if (!formulario && selecionada) fecharFicha()
    },
  }
}
