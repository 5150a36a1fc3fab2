/**
 * What the graphics processor was told last. Each call costs more than the comparison that makes it needless, and most
 * of a frame is told again what held for the one before.
 */
export class GlState {
  private readonly switches = new Map<number, boolean>()
  private depthWritten?: boolean
  private depthFunction?: number
  private program?: WebGLProgram
  private array?: WebGLVertexArrayObject
  private width = -1
  private height = -1

  constructor(private readonly gl: WebGL2RenderingContext) {}

  turn(capability: number, on: boolean): void {
    if (this.switches.get(capability) === on) return
    this.switches.set(capability, on)
    if (on) this.gl.enable(capability)
    else this.gl.disable(capability)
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
