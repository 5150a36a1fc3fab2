import { FramebufferTexture, ShaderMaterial, Vector2, type WebGLRenderer } from 'three'
import { FullScreenQuad } from 'three/addons/postprocessing/Pass.js'

const size = new Vector2()

/** The last full picture, so that a frame in which only marks changed needn't draw the model. */
export class KeptPicture {
  private texture?: FramebufferTexture
  private quad?: FullScreenQuad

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
  }

  show(renderer: WebGLRenderer): void {
    this.quad ??= new FullScreenQuad(createCopyMaterial())
    ;(this.quad.material as ShaderMaterial).uniforms.picture.value = this.texture
    this.quad.render(renderer)
  }

  dispose(): void {
    this.texture?.dispose()
    this.quad?.material.dispose()
    this.quad?.dispose()
    this.texture = this.quad = undefined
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
