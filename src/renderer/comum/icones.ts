import {
  ArrowDown,
  ArrowLeft,
  ArrowRight,
  ArrowUp,
  ArrowUpRight,
  Banknote,
  BookOpen,
  Brain,
  Briefcase,
  Calendar,
  CalendarDays,
  ChartColumn,
  Check,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  ChevronUp,
  CircleAlert,
  Clapperboard,
  ClipboardList,
  Compass,
  Copy,
  Crosshair,
  Eye,
  FilePen,
  Focus,
  FolderOpen,
  Globe,
  History,
  type IconNode,
  KeyRound,
  Layers,
  LayoutGrid,
  List,
  Mail,
  MapPin,
  Megaphone,
  Menu,
  MessageSquare,
  Network,
  Orbit,
  PanelRightClose,
  PanelsTopLeft,
  Pause,
  Play,
  Plug,
  Plus,
  Pointer,
  Power,
  RefreshCw,
  RotateCw,
  Search,
  Send,
  Shield,
  Sparkles,
  Square,
  SquareTerminal,
  TrendingDown,
  TrendingUp,
  TriangleAlert,
  User,
  Users,
  Wallet,
  Wrench,
  X,
} from 'lucide'
import { Marcacao } from './html.ts'

/** The names that pages and editions use. */
const ICONES: Record<string, IconNode> = {
  alert: TriangleAlert,
  'arrow-down': ArrowDown,
  'arrow-left': ArrowLeft,
  'arrow-right': ArrowRight,
  'arrow-up': ArrowUp,
  'arrow-up-right': ArrowUpRight,
  'book-open': BookOpen,
  brain: Brain,
  briefcase: Briefcase,
  calendar: Calendar,
  'calendar-event': CalendarDays,
  cash: Banknote,
  'chart-bar': ChartColumn,
  check: Check,
  'chevron-down': ChevronDown,
  'chevron-left': ChevronLeft,
  'chevron-right': ChevronRight,
  'chevron-up': ChevronUp,
  'circle-alert': CircleAlert,
  clapperboard: Clapperboard,
  'clipboard-list': ClipboardList,
  compass: Compass,
  copy: Copy,
  crosshair: Crosshair,
  eye: Eye,
  'file-pen': FilePen,
  focus: Focus,
  'folder-open': FolderOpen,
  globe: Globe,
  history: History,
  key: KeyRound,
  layers: Layers,
  layout: PanelsTopLeft,
  'layout-grid': LayoutGrid,
  list: List,
  mail: Mail,
  'map-pin': MapPin,
  menu: Menu,
  'message-square': MessageSquare,
  network: Network,
  orbit: Orbit,
  'panel-close': PanelRightClose,
  pause: Pause,
  play: Play,
  plug: Plug,
  plus: Plus,
  pointer: Pointer,
  power: Power,
  refresh: RefreshCw,
  'rotate-cw': RotateCw,
  search: Search,
  send: Send,
  shield: Shield,
  sparkles: Sparkles,
  speakerphone: Megaphone,
  square: Square,
  'square-terminal': SquareTerminal,
  'trending-down': TrendingDown,
  'trending-up': TrendingUp,
  user: User,
  users: Users,
  'users-group': Users,
  wallet: Wallet,
  wrench: Wrench,
  x: X,
}

const SVG = 'http://www.w3.org/2000/svg'

/** A name that is not in the set draws the sparkles, as an edition may name icons freely. */
export function svgDoIcone(nome: string, tamanho = 16) {
  const svg = document.createElementNS(SVG, 'svg')
  const atributos = {
    class: 'i',
    width: tamanho,
    height: tamanho,
    viewBox: '0 0 24 24',
    fill: 'none',
    stroke: 'currentColor',
    'stroke-width': 1.75,
    'stroke-linecap': 'round',
    'stroke-linejoin': 'round',
    'aria-hidden': 'true',
  }
  for (const [chave, valor] of Object.entries(atributos)) svg.setAttribute(chave, String(valor))
  for (const [marca, dados] of (Object.hasOwn(ICONES, nome) && ICONES[nome]) || Sparkles) {
    const traco = document.createElementNS(SVG, marca)
    for (const [chave, valor] of Object.entries(dados)) traco.setAttribute(chave, String(valor))
    svg.append(traco)
  }
  return svg
}

/** The same for a template. */
export const icone = (nome: string, tamanho?: number) => new Marcacao(svgDoIcone(nome, tamanho).outerHTML)

/** Gives every element with data-icon its icon; elements that have it already stay as they are. */
export function montarIcones(raiz: ParentNode = document) {
  for (const elemento of raiz.querySelectorAll<HTMLElement>('[data-icon]')) {
    const nome = elemento.dataset.icon!
    if (elemento.dataset.iconMounted === nome) continue
    elemento.querySelector(':scope > svg.i')?.remove()
    elemento.dataset.iconMounted = nome
    elemento.prepend(svgDoIcone(nome, Number(elemento.dataset.iconSize) || 16))
  }
}
