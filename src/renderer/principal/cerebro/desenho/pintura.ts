import { type Camera, type Scene, type WebGLRenderer, WebGLRenderTarget } from 'three'

const ENTRE_OLHADAS_MS = 4

export interface AoDesenhar {
  /** The picture shows: what follows the scene's points moves with it. */
  aoMostrar(): void
  /** The next one may begin. */
  aoTerminar(): void
}

/**
 * Without a graphics card a picture takes a tenth of a second, and a canvas that it is drawn on holds the whole page until
 * it is done. So it is painted beside the canvas, and only copied there once it is ready.
 */
export function criarPintura(renderer: WebGLRenderer) {
  const gl = renderer.getContext() as WebGL2RenderingContext
  const folha = new WebGLRenderTarget(1, 1, { samples: 4 })
  let ultima = 0

  function copiar() {
    const { width, height } = folha
    // the library copies only between textures of its own
    const { __webglFramebuffer: pintada } = renderer.properties.get(folha) as { __webglFramebuffer: WebGLFramebuffer }
    renderer.state.bindFramebuffer(gl.READ_FRAMEBUFFER, pintada)
    renderer.state.bindFramebuffer(gl.DRAW_FRAMEBUFFER, null)
    gl.blitFramebuffer(0, 0, width, height, 0, 0, width, height, gl.COLOR_BUFFER_BIT, gl.NEAREST)
  }

  function quandoPronta(sinal: WebGLSync | null, fazer: () => void) {
    const pronta = !sinal || gl.isContextLost() || gl.getSyncParameter(sinal, gl.SYNC_STATUS) === gl.SIGNALED
    if (!pronta) return void setTimeout(quandoPronta, ENTRE_OLHADAS_MS, sinal, fazer)
    gl.deleteSync(sinal)
    requestAnimationFrame(fazer)
  }

  return {
    /** `jaAgora` holds the page for it, and takes the place of one that is still being painted. */
    pintar(cena: Scene, camera: Camera, jaAgora: boolean, { aoMostrar, aoTerminar }: AoDesenhar) {
      const esta = ++ultima
      folha.setSize(gl.drawingBufferWidth, gl.drawingBufferHeight)
      renderer.setRenderTarget(folha)
      renderer.render(cena, camera)
      renderer.setRenderTarget(null)
      function mostrar() {
        if (esta !== ultima) return
        if (!gl.isContextLost()) copiar()
        aoMostrar()
        // what is painted before the page has taken the copy would hold it again
        setTimeout(aoTerminar)
      }
      if (jaAgora) return mostrar()
      const sinal = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0)
      gl.flush()
      quandoPronta(sinal, mostrar)
    },
    desfazer: () => folha.dispose(),
  }
}
