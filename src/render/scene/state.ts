/** What can be turned on and off: a bit each. */
export const Switch = {
  depth: 1,
  blend: 2,
  stencil: 4,
  scissor: 8,
  /** Only half of the samples of a pixel are drawn. */
  half: 16,
  /** The alpha of a pixel decides how many of its samples are drawn. */
  alphaToSamples: 32,
} as const
export type Switch = (typeof Switch)[keyof typeof Switch]

const switchNames = {
  [Switch.depth]: 'DEPTH_TEST',
  [Switch.blend]: 'BLEND',
  [Switch.stencil]: 'STENCIL_TEST',
  [Switch.scissor]: 'SCISSOR_TEST',
  [Switch.half]: 'SAMPLE_COVERAGE',
  [Switch.alphaToSamples]: 'SAMPLE_ALPHA_TO_COVERAGE',
} as const satisfies Record<Switch, string>

/**
 * What the graphics processor was told last. Each call costs more than the comparison that makes it needless, and most
 * of a frame is told again what held for the one before.
 */
export class GlState {
  /** The switches that are on. At first there are none. */
  private on = 0
  private depthWritten?: boolean
  private depthFunction?: number
  private program?: WebGLProgram
  private array?: WebGLVertexArrayObject
  private width = -1
  private height = -1

  constructor(private readonly gl: WebGL2RenderingContext) {}

  turn(one: Switch, on: boolean): void {
    if (((this.on & one) !== 0) === on) return
    this.on ^= one
    const name = this.gl[switchNames[one]]
    if (on) this.gl.enable(name)
    else this.gl.disable(name)
  }

  depthMask(on: boolean): void {
    if (on === this.depthWritten) return
    this.depthWritten = on
    this.gl.depthMask(on)
  }

  depthFunc(name: number): void {
    if (name === this.depthFunction) return
    this.depthFunction = name
    this.gl.depthFunc(name)
  }

  viewport(width: number, height: number): void {
    if (width === this.width && height === this.height) return
    this.width = width
    this.height = height
    this.gl.viewport(0, 0, width, height)
  }

  use(program: WebGLProgram): void {
    if (program === this.program) return
    this.program = program
    this.gl.useProgram(program)
  }

  bindArray(array: WebGLVertexArrayObject): void {
    if (array === this.array) return
    this.array = array
    this.gl.bindVertexArray(array)
  }

  dropArray(array: WebGLVertexArrayObject): void {
    if (array === this.array) this.array = undefined
    this.gl.deleteVertexArray(array)
  }
}
