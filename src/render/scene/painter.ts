import { isSameMatrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord } from '#geometry/base/types.ts'
import { colorRgb } from '../color.ts'
import { MAX_DASHES } from '../lines/dashes.ts'
import type { DashBook, GradientBook } from '../meshes/lookBooks.ts'
import { HALF, type Mesh, type MeshKind, meshKinds, REACH } from '../meshes/mesh.ts'
import { HIDDEN, LEVELS, PIECES_PER_ROW, type PieceTable, zoomStep } from '../meshes/pieces.ts'
import { type DrawList, indexTypeOf, isSameFrame, modeOf } from './drawList.ts'
import { MeshMemory, type MeshPart } from './meshMemory.ts'
import { DASHES_UNIT, GRADIENTS_UNIT, PICTURE_UNIT, PIECES_UNIT, Programs, type StartedPrograms } from './programs.ts'
import { GlState, Switch } from './state.ts'
import { type PixelRect, Target } from './target.ts'

export type { MeshPart, PixelRect }

/** Which pieces a pass shows; a sorted one shows all it is given, from bottom to top. */
export const Pass = { opaque: 0, blended: 1, all: 2, sorted: 3 } as const
export type Pass = (typeof Pass)[keyof typeof Pass]

/** From drawing units to device pixels, y downwards. */
export interface Camera {
  matrix: MatrixRecord
  width: number
  height: number
  /** Device pixels in a screen pixel. */
  resolution: number
  /** Device pixels for a pixel of line width. */
  weight: number
  /** How much of the background is mixed into the colours. */
  fade?: number
  /** Shows only what lies from the first level up to, without, the second. */
  levels?: readonly [from: number, to: number]
}

/** Browsers draw lines one device pixel wide. On finer screens they are drawn again beside themselves. */
const FINE_SCREEN = 1.5
const BESIDE = [
  [1, 0],
  [0, 1],
]

const ALL_LEVELS = [0, LEVELS] as const

/** The difference of any two places has to fit into the words of the shader. */
const withinReach = (place: number) => Math.max(HALF - REACH, Math.min(place, REACH - HALF))

const isSameView = (a: Camera, b: Camera) =>
  a.width === b.width && a.height === b.height && isSameMatrix(a.matrix, b.matrix)

/** So few pieces are compared before they are sent again. */
const FEW_PIECES = 64

/** What pieces and vertices name by number. */
interface Tables {
  table: PieceTable
  dashes: DashBook
  gradients: GradientBook
}

/**
 * All that speaks to the graphics processor. It knows meshes and pieces, nothing of entities or containers. After a lost
 * context a new painter takes over: everything can be sent again from what the page holds.
 */
export class Painter {
  private readonly state: GlState
  readonly programs: Programs
  readonly memory: MeshMemory
  private sheetMatrix?: MatrixRecord
  private readonly empty: WebGLVertexArrayObject
  private readonly view: WebGLBuffer
  private readonly viewBytes = new ArrayBuffer(96)
  private readonly viewFloats = new Float32Array(this.viewBytes)
  private readonly viewInts = new Int32Array(this.viewBytes)
  /** As the graphics memory holds them. */
  private readonly sentInts = new Int32Array(this.viewBytes.byteLength / 4)
  private readonly linear = new Float32Array(4)
  private readonly pieces: WebGLTexture
  private pieceRows = 0
  /** The few pieces that were sent last, and from which place on. */
  private lastPieces: { from: number; words?: Uint32Array } = { from: 0 }
  private readonly hidings = new Map<string, { texture: WebGLTexture; version: number }>()
  /** Both are needed whole after a lost context. */
  private booksSent = false
  private camera!: Camera
  /** Changes with every other matrix or size. */
  private viewNumber = 0
  /** The drawing point in the middle of the view. */
  private middleX = 0
  private middleY = 0
  /** Nothing else was bound since the canvas itself. */
  private isOnCanvas = false
  private canvasWidth = 0
  private canvasHeight = 0
  private picture?: WebGLTexture
  private clearColor?: string
  private pass: Pass = Pass.opaque
  private isDepthClear = false

  constructor(
    readonly gl: WebGL2RenderingContext,
    started?: StartedPrograms,
  ) {
    this.state = new GlState(gl)
    this.programs = new Programs(gl, this.state, started)
    this.memory = new MeshMemory(gl, this.state)
    this.empty = gl.createVertexArray()
    this.view = gl.createBuffer()
    gl.bindBuffer(gl.UNIFORM_BUFFER, this.view)
    gl.bufferData(gl.UNIFORM_BUFFER, this.viewBytes.byteLength, gl.DYNAMIC_DRAW)
    gl.bindBufferBase(gl.UNIFORM_BUFFER, 0, this.view)
    this.pieces = this.dataTexture(PIECES_UNIT)
    this.dataTexture(DASHES_UNIT)
    this.dataTexture(GRADIENTS_UNIT, gl.LINEAR)
    gl.pixelStorei(gl.UNPACK_ALIGNMENT, 1)
    gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA)
    gl.sampleCoverage(0.5, false)
    this.measureCanvas()
  }

  /** After each change of its size: asking in every frame would take longer than most of what is drawn. */
  measureCanvas(): void {
    this.canvasWidth = this.gl.drawingBufferWidth
    this.canvasHeight = this.gl.drawingBufferHeight
    this.isOnCanvas = false
  }

  private dataTexture(unit: number, filter: number = this.gl.NEAREST): WebGLTexture {
    const { gl } = this
    const texture = gl.createTexture()
    gl.activeTexture(gl.TEXTURE0 + unit)
    gl.bindTexture(gl.TEXTURE_2D, texture)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, filter)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, filter)
    gl.activeTexture(gl.TEXTURE0 + PICTURE_UNIT)
    return texture
  }

  /** A preview that follows the pointer goes and comes back with the look that it had. */
  private isKnown({ from, to }: PieceTable['changed'], words: Uint32Array): boolean {
    const { lastPieces: last } = this
    if (!last.words || from < last.from || from >= to || 2 * (to - last.from) > last.words.length) return false
    for (let i = 2 * from; i < 2 * to; i++) if (words[i] !== last.words[i - 2 * last.from]) return false
    return true
  }

  /** Sends what changed in the tables. */
  sync({ table, dashes, gradients }: Tables): void {
    const { gl } = this
    const { changed, rows, words } = table
    const grown = rows !== this.pieceRows
    if (!grown && this.isKnown(changed, words)) table.taken()
    else if (grown || changed.from < changed.to) {
      gl.activeTexture(gl.TEXTURE0 + PIECES_UNIT)
      gl.bindTexture(gl.TEXTURE_2D, this.pieces)
      const format = [gl.RG_INTEGER, gl.UNSIGNED_INT] as const
      if (grown) {
        gl.texImage2D(gl.TEXTURE_2D, 0, gl.RG32UI, PIECES_PER_ROW, rows, 0, ...format, words)
        this.pieceRows = rows
      } else {
        for (const { top, height } of table.runsOfRows()) {
          // Of one row only the part that changed is sent, as for a preview that follows the pointer.
          const from = Math.max(PIECES_PER_ROW * top, height === 1 ? changed.from : 0)
          const to = Math.min(PIECES_PER_ROW * (top + height), height === 1 ? changed.to : Number.POSITIVE_INFINITY)
          const width = height === 1 ? to - from : PIECES_PER_ROW
          const part = words.subarray(2 * from, 2 * to)
          gl.texSubImage2D(gl.TEXTURE_2D, 0, from % PIECES_PER_ROW, top, width, height, ...format, part)
        }
      }
      const count = changed.to - changed.from
      this.lastPieces = {
        from: changed.from,
        words: count <= FEW_PIECES ? words.slice(2 * changed.from, 2 * changed.to) : undefined,
      }
      table.taken()
      gl.activeTexture(gl.TEXTURE0 + PICTURE_UNIT)
    }
    if (dashes.changed || gradients.changed || !this.booksSent) {
      gl.activeTexture(gl.TEXTURE0 + DASHES_UNIT)
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RG32F, MAX_DASHES, dashes.rows, 0, gl.RG, gl.FLOAT, dashes.table)
      gl.activeTexture(gl.TEXTURE0 + GRADIENTS_UNIT)
      const { width, rows, table: ramps } = gradients
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA8, width, rows, 0, gl.RGBA, gl.UNSIGNED_BYTE, ramps)
      dashes.changed = false
      gradients.changed = false
      this.booksSent = true
      gl.activeTexture(gl.TEXTURE0 + PICTURE_UNIT)
    }
  }

  /**
   * Until `hideNothing`, these pieces aren't drawn. What is hidden under a key is asked again when the version changes.
   */
  hide(key: string, version: number, table: PieceTable, pieces: () => Iterable<number>): void {
    const { gl } = this
    let hiding = this.hidings.get(key)
    if (!hiding) {
      hiding = { texture: this.dataTexture(PIECES_UNIT), version: -1 }
      this.hidings.set(key, hiding)
    }
    gl.activeTexture(gl.TEXTURE0 + PIECES_UNIT)
    gl.bindTexture(gl.TEXTURE_2D, hiding.texture)
    if (hiding.version !== version) {
      const words = table.words.slice()
      for (const piece of pieces()) words[2 * piece + 1] |= HIDDEN
      const format = [gl.RG_INTEGER, gl.UNSIGNED_INT] as const
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RG32UI, PIECES_PER_ROW, table.rows, 0, ...format, words)
      hiding.version = version
    }
    gl.activeTexture(gl.TEXTURE0 + PICTURE_UNIT)
  }

  hideNothing(): void {
    const { gl } = this
    gl.activeTexture(gl.TEXTURE0 + PIECES_UNIT)
    gl.bindTexture(gl.TEXTURE_2D, this.pieces)
    gl.activeTexture(gl.TEXTURE0 + PICTURE_UNIT)
  }

  forgetHidings(): void {
    for (const { texture } of this.hidings.values()) this.gl.deleteTexture(texture)
    this.hidings.clear()
  }

  // ----- drawing -----

  /** Everything that follows goes there; nothing stands for the canvas. */
  bind(target: Target | undefined): void {
    const { gl } = this
    this.isDepthClear = false
    if (target) {
      this.isOnCanvas = false
      target.bind()
      this.state.viewport(target.width, target.height)
      return
    }
    if (this.isOnCanvas) return
    this.isOnCanvas = true
    gl.bindFramebuffer(gl.FRAMEBUFFER, null)
    this.state.viewport(this.canvasWidth, this.canvasHeight)
  }

  /** Nothing outside these pixels is touched, until the limit is taken away. */
  limit(pixels: PixelRect | undefined): void {
    const { gl } = this
    if (!pixels) {
      this.state.turn(Switch.scissor, false)
      return
    }
    this.state.turn(Switch.scissor, true)
    gl.scissor(pixels.x, this.canvasHeight - pixels.y - pixels.height, pixels.width, pixels.height)
  }

  clear(color: string | undefined): void {
    const { gl } = this
    if (color !== this.clearColor) {
      this.clearColor = color
      const [r, g, b] = color ? colorRgb(color) : [0, 0, 0]
      gl.clearColor(r / 255, g / 255, b / 255, color ? 1 : 0)
    }
    this.state.depthMask(true)
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT | gl.STENCIL_BUFFER_BIT)
    this.isDepthClear = true
  }

  clearDepth(): void {
    if (this.isDepthClear) return
    this.state.depthMask(true)
    this.gl.clear(this.gl.DEPTH_BUFFER_BIT | this.gl.STENCIL_BUFFER_BIT)
    this.isDepthClear = true
  }

  /**
   * What `draw` covers stays as it is until `openAll`. Depth wouldn't keep everything out: lines shorter than a fraction
   * of a pixel have none that can be relied on.
   */
  close(draw: () => void): void {
    const { gl, state } = this
    state.turn(Switch.stencil, true)
    gl.stencilFunc(gl.ALWAYS, 1, 1)
    gl.stencilOp(gl.REPLACE, gl.REPLACE, gl.REPLACE)
    gl.colorMask(false, false, false, false)
    draw()
    gl.colorMask(true, true, true, true)
    gl.stencilFunc(gl.EQUAL, 0, 1)
    gl.stencilOp(gl.KEEP, gl.KEEP, gl.KEEP)
  }

  openAll(): void {
    this.state.turn(Switch.stencil, false)
  }

  /** Cameras are never written into: the same one shows the same. */
  begin(camera: Camera, pass: Pass): void {
    const { gl, state, viewInts } = this
    this.isDepthClear = false
    if (camera !== this.camera || pass !== this.pass) {
      if (camera !== this.camera) this.look(camera)
      viewInts[13] = Math.min(pass, Pass.all)
      this.sendView()
      this.pass = pass
    }
    state.turn(Switch.depth, true)
    state.depthMask(pass !== Pass.blended)
    // In order, parts of one translucent piece that overlap are drawn once.
    state.depthFunc(pass === Pass.sorted ? gl.LESS : gl.LEQUAL)
    state.turn(Switch.blend, pass !== Pass.opaque)
  }

  private look(camera: Camera): void {
    if (!this.camera || !isSameView(camera, this.camera)) this.viewNumber++
    this.camera = camera
    const { a, b, c, d, tx, ty } = camera.matrix
    const det = a * d - b * c
    const px = camera.width / 2 - tx
    const py = camera.height / 2 - ty
    this.middleX = (d * px - c * py) / det
    this.middleY = (a * py - b * px) / det
    const scale = Math.sqrt(Math.abs(det))
    const { viewFloats, viewInts } = this
    viewFloats[0] = 2 / camera.width
    viewFloats[1] = -2 / camera.height
    viewFloats[2] = scale
    viewFloats[3] = camera.weight
    viewFloats[4] = a / scale
    viewFloats[5] = b / scale
    viewFloats[8] = c / scale
    viewFloats[9] = d / scale
    const square = Math.min(Math.abs(a) + Math.abs(d), Math.abs(b) + Math.abs(c)) <= 1e-9 * scale
    const levels = camera.levels ?? ALL_LEVELS
    viewInts[12] = zoomStep(scale / camera.resolution)
    viewInts[14] = square ? 1 : 0
    viewInts[16] = levels[0]
    viewInts[17] = levels[1]
    const { fade = 0 } = camera
    if (fade)
      viewFloats.set(
        colorRgb(this.clearColor ?? '#000000').map((part) => part / 255),
        20,
      )
    viewFloats[23] = fade
  }

  private sendView(): void {
    const { gl, viewInts, sentInts } = this
    let i = 0
    while (i < viewInts.length && viewInts[i] === sentInts[i]) i++
    if (i === viewInts.length) return
    sentInts.set(viewInts)
    // The only buffer that is ever bound there.
    gl.bufferSubData(gl.UNIFORM_BUFFER, 0, this.viewBytes)
  }

  /** Draws meshes where they reach into the view. */
  drawList(list: DrawList, { minX, minY, maxX, maxY }: Bbox): void {
    const { gl, state } = this
    const { groups, boxes, counts, arrays } = list
    let i = 0
    for (const { first, end, mode, type } of groups) {
      const isSimple = !this.isDrawnTwice(first.kind) && !this.hasSoftEnds(first.kind)
      let isSetUp = false
      for (; i < end; i++) {
        const at = 4 * i
        if (boxes[at] > maxX || boxes[at + 1] > maxY || boxes[at + 2] < minX || boxes[at + 3] < minY) continue
        const array = (arrays[i] ??= this.memory.of(list.meshes[i]).array)
        if (!isSetUp) this.setUp(first)
        isSetUp = true
        state.bindArray(array)
        if (isSimple) gl.drawElements(mode, counts[i], type, 0)
        else this.drawElements(list.meshes[i], 0, counts[i])
      }
    }
  }

  /** Draws `count` indices of a mesh from `start` on. */
  draw(mesh: Mesh, start: number, count: number): void {
    if (count <= 0) return
    const buffers = this.memory.of(mesh)
    this.setUp(mesh)
    this.state.bindArray(buffers.array)
    this.drawElements(mesh, start, count)
  }

  /** Draws part of a mesh by indices of its own. */
  drawPart(mesh: Mesh, part: MeshPart): void {
    this.memory.of(mesh)
    this.setUp(mesh)
    this.state.bindArray(part.array)
    this.drawElements(mesh, 0, part.count)
  }

  private hasSoftEnds(kind: MeshKind): boolean {
    return kind === 'wideDash' && this.pass === Pass.opaque
  }

  private isDrawnTwice(kind: MeshKind): boolean {
    return this.camera.resolution >= FINE_SCREEN && meshKinds[kind].corners === 2
  }

  private drawElements(mesh: Mesh, start: number, count: number): void {
    const { gl } = this
    const { kind } = mesh
    const mode = modeOf(gl, kind)
    const type = indexTypeOf(gl, mesh)
    const offset = start * (mesh.large ? 4 : 2)
    const hasSoftEnds = this.hasSoftEnds(kind)
    if (hasSoftEnds) this.mixSamples(true)
    gl.drawElements(mode, count, type, offset)
    if (hasSoftEnds) this.mixSamples(false)
    if (!this.isDrawnTwice(kind)) return
    const { shift } = this.programs.of(kind)
    for (const [x, y] of BESIDE) {
      gl.uniform2f(shift, x, y)
      gl.drawElements(mode, count, type, offset)
    }
    gl.uniform2f(shift, 0, 0)
  }

  /** The alpha of a pixel decides how many of its samples are drawn, each of them fully. */
  private mixSamples(on: boolean): void {
    const { gl, state } = this
    state.turn(Switch.alphaToSamples, on)
    state.turn(Switch.blend, on)
    if (on) gl.blendFuncSeparate(gl.ONE, gl.ZERO, gl.ONE, gl.ONE)
    else gl.blendFunc(gl.ONE, gl.ONE_MINUS_SRC_ALPHA)
  }

  private setUp({ kind, frame }: Mesh): void {
    const { gl, state, viewNumber } = this
    const program = this.programs.of(kind)
    state.use(program.program)
    // Half the samples let through what lies behind.
    state.turn(Switch.half, kind === 'veil')
    const { told } = program
    if (told.view === viewNumber && told.frame && isSameFrame(told.frame, frame)) return
    told.view = viewNumber
    told.frame = frame
    const { unit } = frame
    const { a, b, c, d, tx, ty } = this.camera.matrix
    // The point next to the middle of the view that meshes can name: differences from it are small where it matters.
    const ix = withinReach(Math.round((this.middleX - frame.x) / unit))
    const iy = withinReach(Math.round((this.middleY - frame.y) / unit))
    const coarseX = Math.floor(ix / HALF)
    const coarseY = Math.floor(iy / HALF)
    gl.uniform4i(program.near, coarseX, coarseY, ix - coarseX * HALF, iy - coarseY * HALF)
    const x = frame.x + ix * unit
    const y = frame.y + iy * unit
    gl.uniform2f(program.at, a * x + c * y + tx, b * x + d * y + ty)
    this.linear[0] = a * unit
    this.linear[1] = b * unit
    this.linear[2] = c * unit
    this.linear[3] = d * unit
    gl.uniformMatrix2fv(program.linear, false, this.linear)
  }

  bindPicture(texture: WebGLTexture): void {
    if (texture === this.picture) return
    this.picture = texture
    // Its unit is the active one whenever nothing is being sent.
    this.gl.bindTexture(this.gl.TEXTURE_2D, texture)
  }

  /** Lays a texture over the canvas. The matrix takes its unit square, y up, to clip space. */
  drawSheet(texture: WebGLTexture, matrix: MatrixRecord, blend: boolean): void {
    const { gl, state, sheetMatrix } = this
    const { sheet } = this.programs
    state.use(sheet.program)
    this.bindPicture(texture)
    if (!sheetMatrix || !isSameMatrix(matrix, sheetMatrix)) {
      const { a, b, c, d, tx, ty } = matrix
      this.sheetMatrix = { a, b, c, d, tx, ty }
      gl.uniformMatrix2fv(sheet.across, false, [a, b, c, d])
      gl.uniform2f(sheet.corner, tx, ty)
    }
    state.turn(Switch.depth, false)
    state.turn(Switch.blend, blend)
    state.turn(Switch.half, false)
    state.bindArray(this.empty)
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4)
  }

  /** A place among all that the graphics processor has still to do. */
  mark(): WebGLSync | null {
    const mark = this.gl.fenceSync(this.gl.SYNC_GPU_COMMANDS_COMPLETE, 0)
    this.gl.flush()
    return mark
  }
  /** Of few questions the page needn't wait for the answer. */
  hasReached(mark: WebGLSync | null): boolean {
    const { gl } = this
    if (mark && gl.clientWaitSync(mark, 0, 0) === gl.TIMEOUT_EXPIRED) return false
    gl.deleteSync(mark)
    return true
  }

  createTarget(width: number, height: number): Target {
    this.isOnCanvas = false
    this.picture = undefined
    return new Target(this.gl, width, height)
  }

  createPicture(source: TexImageSource): WebGLTexture {
    const { gl } = this
    const texture = gl.createTexture()
    this.bindPicture(texture)
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true)
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, source)
    gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, false)
    gl.generateMipmap(gl.TEXTURE_2D)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE)
    return texture
  }
}
