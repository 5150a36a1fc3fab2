import type { Mesh, MeshKind } from '../meshes/mesh.ts'
import {
  COMMON_KINDS,
  fragmentShader,
  sheetFragmentShader,
  sheetVertexShader,
  startLink,
  vertexShader,
} from './shaders.ts'
import type { GlState } from './state.ts'

export const PIECES_UNIT = 0
export const DASHES_UNIT = 1
export const PICTURE_UNIT = 2
export const GRADIENTS_UNIT = 3

/** Lays a picture over the canvas. */
export interface SheetProgram {
  program: WebGLProgram
  across: WebGLUniformLocation | null
  corner: WebGLUniformLocation | null
}

/** Where a mesh lies on the screen. Most of them share a frame, so it is told once for many. */
export interface MeshProgram {
  program: WebGLProgram
  told: { frame?: Mesh['frame']; view: number }
  near: WebGLUniformLocation | null
  at: WebGLUniformLocation | null
  linear: WebGLUniformLocation | null
  shift: WebGLUniformLocation | null
}

/** Programs that are being built already. */
export type StartedPrograms = Partial<Record<MeshKind | 'sheet', WebGLProgram>>

/** A canvas whose page was quicker than its program. */
export interface PreparedCanvas extends HTMLCanvasElement {
  programs?: StartedPrograms
}

/** What runs on the graphics processor. */
export class Programs {
  private readonly made: Partial<Record<MeshKind, MeshProgram>> = {}
  readonly sheet: SheetProgram

  constructor(
    private readonly gl: WebGL2RenderingContext,
    private readonly state: GlState,
    private readonly started: StartedPrograms = {},
  ) {
    const kinds = COMMON_KINDS.filter((kind) => started[kind])
    // The first frames need these two. Asked for in the middle of one, they would wait for what it draws.
    this.sheet = this.makeSheet()
    for (const kind of kinds.length ? kinds : (['line'] as const)) this.make(kind)
    for (const kind of COMMON_KINDS)
      if (!this.made[kind]) started[kind] = startLink(gl, vertexShader(kind), fragmentShader(kind))
  }

  private finishLink(program: WebGLProgram): WebGLProgram {
    const { gl } = this
    if (!gl.getProgramParameter(program, gl.LINK_STATUS) && !gl.isContextLost()) {
      const logs = (gl.getAttachedShaders(program) ?? []).map((shader) => gl.getShaderInfoLog(shader))
      throw new Error(`Shader: ${[...logs, gl.getProgramInfoLog(program)].join('\n')}`)
    }
    this.state.use(program)
    return program
  }

  private makeSheet(): SheetProgram {
    const { gl } = this
    const program = this.finishLink(this.started.sheet ?? startLink(gl, sheetVertexShader, sheetFragmentShader))
    const place = (name: string) => gl.getUniformLocation(program, name)
    gl.uniform1i(place('uPicture'), PICTURE_UNIT)
    return { program, across: place('uAcross'), corner: place('uCorner') }
  }

  of(kind: MeshKind): MeshProgram {
    return this.made[kind] ?? this.make(kind)
  }

  private make(kind: MeshKind): MeshProgram {
    const { gl } = this
    const program = this.finishLink(this.started[kind] ?? startLink(gl, vertexShader(kind), fragmentShader(kind)))
    const place = (name: string) => gl.getUniformLocation(program, name)
    gl.uniform1i(place('uPieces'), PIECES_UNIT)
    gl.uniform1i(place('uDashes'), DASHES_UNIT)
    gl.uniform1i(place('uPicture'), PICTURE_UNIT)
    gl.uniform1i(place('uGradients'), GRADIENTS_UNIT)
    gl.uniformBlockBinding(program, gl.getUniformBlockIndex(program, 'View'), 0)
    const [near, at, linear, shift] = ['uNear', 'uAt', 'uLinear', 'uShift'].map(place)
    const own = { program, told: { view: -1 }, near, at, linear, shift }
    this.made[kind] = own
    return own
  }

  /**
   * Finishes one of the programs that nothing was drawn with yet, and answers whether there was one. In the middle of a
   * stroke that would wait for everything that is being drawn.
   */
  prepare(): boolean {
    const next = COMMON_KINDS.find((kind) => !this.made[kind])
    if (next) this.make(next)
    return next !== undefined
  }
}
