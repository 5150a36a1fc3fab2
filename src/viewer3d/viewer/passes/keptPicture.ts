import {
  DepthStencilFormat,
  DepthTexture,
  FramebufferTexture,
  ShaderMaterial,
  UnsignedInt248Type,
  Vector2,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three'
import { FullScreenQuad } from 'three/addons/postprocessing/Pass.js'

const size = new Vector2()

/** The last full picture, so that a frame in which only marks changed needn't draw the model. */
export class KeptPicture {
  private texture?: FramebufferTexture
  private quad?: FullScreenQuad
  private depthTarget?: WebGLRenderTarget
  /** A graphics processor may keep its depth in another form. Then what lights up shines through what stands before it. */
  private canKeepDepth = true

  isThere(renderer: WebGLRenderer): boolean {
    const { x, y } = renderer.getDrawingBufferSize(size)
    return this.texture?.image.width === x && this.texture.image.height === y
  }

  /** Copies what was just drawn. */
  keep(renderer: WebGLRenderer): void {
    if (!this.isThere(renderer)) {
      this.texture?.dispose()
      this.texture = new FramebufferTexture(size.x, size.y)
    }
    renderer.copyFramebufferToTexture(this.texture as FramebufferTexture)
    if (this.canKeepDepth) this.keepDepth(renderer)
  }

  /** How far away each pixel of the picture is. */
  get depth(): DepthTexture | null {
    return (this.canKeepDepth && this.depthTarget?.depthTexture) || null
  }

  private keepDepth(renderer: WebGLRenderer): void {
    const gl = renderer.getContext() as WebGL2RenderingContext
    const { state, properties } = renderer
    const { x, y } = size
    const isNew = this.depthTarget?.width !== x || this.depthTarget.height !== y
    if (isNew) {
      this.depthTarget?.dispose()
      const depthTexture = new DepthTexture(x, y, UnsignedInt248Type)
      depthTexture.format = DepthStencilFormat
      this.depthTarget = new WebGLRenderTarget(x, y, { depthTexture, stencilBuffer: true })
      renderer.initRenderTarget(this.depthTarget)
    }
    const { __webglFramebuffer } = properties.get(this.depthTarget) as { __webglFramebuffer: WebGLFramebuffer }
    state.bindFramebuffer(gl.READ_FRAMEBUFFER, null)
    state.bindFramebuffer(gl.DRAW_FRAMEBUFFER, __webglFramebuffer)
    gl.blitFramebuffer(0, 0, x, y, 0, 0, x, y, gl.DEPTH_BUFFER_BIT, gl.NEAREST)
    state.bindFramebuffer(gl.FRAMEBUFFER, null)
    if (isNew && gl.getError() !== gl.NO_ERROR) this.canKeepDepth = false
  }

  show(renderer: WebGLRenderer): void {
    this.quad ??= new FullScreenQuad(createCopyMaterial())
    ;(this.quad.material as ShaderMaterial).uniforms.picture.value = this.texture
    this.quad.render(renderer)
  }

  /** The graphics processor has lost it already. */
  forget(): void {
    this.texture = this.depthTarget = undefined
  }

  dispose(): void {
    this.texture?.dispose()
    this.depthTarget?.dispose()
    this.quad?.material.dispose()
    this.quad?.dispose()
    this.texture = this.depthTarget = this.quad = undefined
  }
}

/** Pixel for pixel, without another change of colours. */
const createCopyMaterial = () =>
  new ShaderMaterial({
    uniforms: { picture: { value: null } },
    vertexShader: 'varying vec2 at; void main() { at = uv; gl_Position = vec4(position.xy, 0.0, 1.0); }',
    fragmentShader:
      'uniform sampler2D picture; varying vec2 at; void main() { gl_FragColor = texture2D(picture, at); }',
    depthTest: false,
    depthWrite: false,
  })
