/** Device pixels, y downwards. */
export interface PixelRect {
  x: number
  y: number
  width: number
  height: number
}

/** A picture in graphics memory: drawn with several samples a pixel and with depth, read as a texture. */
export class Target {
  readonly texture: WebGLTexture
  private readonly drawing: WebGLFramebuffer
  private readonly reading: WebGLFramebuffer
  private readonly buffers: WebGLRenderbuffer[] = []

  constructor(
    private readonly gl: WebGL2RenderingContext,
    readonly width: number,
    readonly height: number,
  ) {
    this.texture = gl.createTexture()
    gl.bindTexture(gl.TEXTURE_2D, this.texture)
    // There is a single level, so the minifying filter below is one that needs no mipmaps.
    gl.texStorage2D(gl.TEXTURE_2D, 1, gl.RGBA8, width, height)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE)
    // Multisampled renderbuffers can't be sampled as a texture. Drawing therefore goes to one
    // framebuffer, and resolve copies it into this one, which holds the texture.
    this.reading = gl.createFramebuffer()
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.reading)
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, this.texture, 0)
    this.drawing = gl.createFramebuffer()
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.drawing)
    // Colour and depth must have the same number of samples, or the framebuffer is incomplete.
    const samples = Math.min(4, gl.getParameter(gl.MAX_SAMPLES))
    for (const [attachment, format] of [
      [gl.COLOR_ATTACHMENT0, gl.RGBA8],
      [gl.DEPTH_STENCIL_ATTACHMENT, gl.DEPTH24_STENCIL8],
    ]) {
      const buffer = gl.createRenderbuffer()
      gl.bindRenderbuffer(gl.RENDERBUFFER, buffer)
      gl.renderbufferStorageMultisample(gl.RENDERBUFFER, samples, format, width, height)
      gl.framebufferRenderbuffer(gl.FRAMEBUFFER, attachment, gl.RENDERBUFFER, buffer)
      this.buffers.push(buffer)
    }
  }

  bind(): void {
    // Binds for drawing and for reading at once; resolve relies on the reading half.
    this.gl.bindFramebuffer(this.gl.FRAMEBUFFER, this.drawing)
  }

  /** Brings what was drawn into the texture, or only some pixels of it. Nothing else was bound since. */
  resolve(pixels?: PixelRect): void {
    const { gl } = this
    const left = pixels ? pixels.x : 0
    const right = pixels ? left + pixels.width : this.width
    // Framebuffer rows count from the bottom, so y is turned over: in a height of 100, y 10 with
    // height 20 becomes rows 70 to 90.
    const high = pixels ? this.height - pixels.y : this.height
    const low = pixels ? high - pixels.height : 0
    // Only the drawing side changes, so the samples are still read from the other framebuffer.
    // Call bind again before drawing more.
    gl.bindFramebuffer(gl.DRAW_FRAMEBUFFER, this.reading)
    // A multisampled source allows no scaling or shifting, hence the same rectangle twice.
    gl.blitFramebuffer(left, low, right, high, left, low, right, high, gl.COLOR_BUFFER_BIT, gl.NEAREST)
  }

  /** Gives back the memory that only drawing needs. */
  finish(): void {
    // Has to come first, as the samples are lost with their buffers.
    this.resolve()
    this.gl.deleteFramebuffer(this.drawing)
    // Emptying the list keeps dispose from deleting these again.
    for (const buffer of this.buffers.splice(0)) this.gl.deleteRenderbuffer(buffer)
  }

  /** Rows from bottom to top. */
  read(x: number, y: number, width: number, height: number): Uint8Array<ArrayBuffer> {
    const { gl } = this
    const bytes = new Uint8Array(4 * width * height)
    // Gives what was last resolved, not what was drawn since. Here y counts from the bottom,
    // unlike in PixelRect.
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.reading)
    gl.readPixels(x, y, width, height, gl.RGBA, gl.UNSIGNED_BYTE, bytes)
    return bytes
  }

  dispose(): void {
    const { gl } = this
    gl.deleteTexture(this.texture)
    gl.deleteFramebuffer(this.drawing)
    gl.deleteFramebuffer(this.reading)
    for (const buffer of this.buffers) gl.deleteRenderbuffer(buffer)
  }
}
