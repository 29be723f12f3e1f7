import { MOUSE, PerspectiveCamera, Quaternion, Vector3 } from 'three'
import { OrbitControls } from 'three/addons/controls/OrbitControls.js'
import { efeitosReduzidos } from '../../comum/efeitos.ts'
import { areaDoPalco, distanciaDeEnquadre, escalaDoCerebro } from './enquadre.ts'
import { CENTRO, lerp } from './forma.ts'
import type { Ponto3D } from './tipos.ts'

const VOLTA_DO_GIRO = 5000
export const GIRO = 0.45
/** Part of the swing that stays after 1/60 s. */
const EMBALO = 0.92
/** Radians, or parts of the distance: a view that changed less looks the same. */
const IMPERCEPTIVEL = 0.001
const ABERTURA = 50

interface Voo {
  inicio: number
  duracao: number
  de: Vector3
  para: Vector3
  alvoDe: Vector3
  alvoPara: Vector3
}

interface Opcoes {
  tela: HTMLElement
  /** Whether the automatic rotation may come back by itself now. */
  podeGirar: () => boolean
  aoPegar: () => void
}

/** Where the brain's middle lies from the window's, and the lens that lets it fill the free stage from the fit distance. */
function vistaDoPalco() {
  const { x, y } = areaDoPalco()
  const alcance = 2 * Math.tan((ABERTURA / 360) * Math.PI) * distanciaDeEnquadre()
  return { x: x - innerWidth / 2, y: y - innerHeight / 2, zoom: (escalaDoCerebro() * alcance) / innerHeight }
}

const suave = (t: number) => (t < 0.5 ? 4 * t ** 3 : 1 - (2 - 2 * t) ** 3 / 2)

/** The camera that circles the brain: under the pointer, by itself, and on its flights. */
export function criarCamera({ tela, podeGirar, aoPegar }: Opcoes) {
  const camera = new PerspectiveCamera(ABERTURA, 1, 1, 10_000)
  const controles = new OrbitControls(camera, tela)
  controles.enableDamping = true
  controles.enablePan = false
  controles.autoRotateSpeed = GIRO
  controles.minDistance = 25
  controles.maxDistance = 3000
  // the right button belongs to the radial menu
  controles.mouseButtons = { LEFT: MOUSE.ROTATE, MIDDLE: MOUSE.DOLLY, RIGHT: null }

  let voo: Voo | null = null
  let voltaDoGiro: ReturnType<typeof setTimeout> | undefined
  let vista = vistaDoPalco()
  let largura = 1
  let altura = 1
  const lugarVisto = new Vector3()
  const rumoVisto = new Quaternion()

  controles.addEventListener('start', () => {
    voo = null
    girar(false)
    aoPegar()
  })
  controles.addEventListener('end', retomarGiro)

  function girar(ligado: boolean) {
    clearTimeout(voltaDoGiro)
    controles.autoRotate = ligado
  }

  function retomarGiro() {
    clearTimeout(voltaDoGiro)
    voltaDoGiro = setTimeout(() => {
      if (podeGirar()) controles.autoRotate = true
    }, VOLTA_DO_GIRO)
  }

  function enquadrar(nova: typeof vista) {
    vista = nova
    camera.zoom = vista.zoom
    camera.setViewOffset(largura, altura, -vista.x, -vista.y, largura, altura)
  }

  /** Follows what the pieces around the stage leave free; tells whether it had to. */
  function acompanharPalco(dt: number) {
    const alvo = vistaDoPalco()
    const falta = Math.hypot(alvo.x - vista.x, alvo.y - vista.y, (alvo.zoom - vista.zoom) * 500)
    if (!falta) return false
    const passo = 1 - Math.exp(-dt * 10)
    enquadrar(
      falta < 0.5 || efeitosReduzidos()
        ? alvo
        : {
            x: lerp(vista.x, alvo.x, passo),
            y: lerp(vista.y, alvo.y, passo),
            zoom: lerp(vista.zoom, alvo.zoom, passo),
          },
    )
    return true
  }

  /** Whether the view looks different from when it last did: a swing dies away long after it can be seen. */
  function mexeu() {
    const passo = camera.position.distanceTo(lugarVisto) / controles.getDistance()
    if (Math.max(passo, camera.quaternion.angleTo(rumoVisto)) < IMPERCEPTIVEL) return false
    lugarVisto.copy(camera.position)
    rumoVisto.copy(camera.quaternion)
    return true
  }

  /** Around the brain, never through it: the direction turns while the distance changes. */
  function voar({ inicio, duracao, de, para, alvoDe, alvoPara }: Voo, agora: number) {
    const t = Math.min(1, Math.max(0, agora - inicio) / duracao)
    const volta = new Quaternion().setFromUnitVectors(de.clone().normalize(), para.clone().normalize())
    camera.position.copy(de).applyQuaternion(new Quaternion().slerp(volta, suave(t)))
    camera.position.setLength(de.length() + (para.length() - de.length()) * suave(t))
    controles.target.lerpVectors(alvoDe, alvoPara, suave(t))
    if (t === 1) voo = null
  }

  function mover(posicao: Ponto3D, duracao = 0, alvo = CENTRO) {
    voo = null
    if (duracao)
      voo = {
        inicio: performance.now(),
        duracao,
        de: camera.position.clone(),
        para: new Vector3().copy(posicao),
        alvoDe: controles.target.clone(),
        alvoPara: new Vector3().copy(alvo),
      }
    else {
      camera.position.copy(posicao)
      controles.target.copy(alvo)
    }
  }

  return {
    camera,
    /** From the centre, at the end of a flight that is under way. */
    distancia: () => (voo?.para ?? camera.position).length(),
    distanciaDoAlvo: () => controles.getDistance(),
    /** Whether it looks at the brain's middle, or is on its way there; else a note stands where the view has its middle. */
    olhaOMeio: () => (voo?.alvoPara ?? controles.target).length() < 1,
    mover,
    definirDistancia(distancia: number, duracao?: number) {
      mover(camera.position.clone().setLength(distancia), duracao)
    },
    girar,
    retomarGiro,
    definirVelocidadeDoGiro(velocidade: number) {
      controles.autoRotateSpeed = velocidade
    },
    ligarControles(ligado: boolean) {
      controles.enabled = ligado
    },
    redimensionar(novaLargura: number, novaAltura: number) {
      largura = novaLargura
      altura = novaAltura
      camera.aspect = largura / altura
      enquadrar(vistaDoPalco())
    },
    /** One frame on; tells whether the view changed. */
    avancar(dt: number, agora: number) {
      if (voo) voar(voo, agora)
      const mudouOPalco = acompanharPalco(dt)
      // by time, not by frame: a slow machine's swing would last longer
      controles.dampingFactor = 1 - EMBALO ** (60 * dt)
      controles.update(dt)
      // what hangs at points of the scene is placed before the next drawing brings this up to date
      camera.updateMatrixWorld()
      return mexeu() || mudouOPalco
    },
    desfazer() {
      clearTimeout(voltaDoGiro)
      controles.dispose()
    },
  }
}
