import { enlarge } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { NO_BBOX } from './changes.ts'
import type { PieceTable } from './pieces.ts'

/**
 * Kinds of meshes: how many corners a primitive has, the words that a vertex holds beside its place and piece, and
 * which of them are numbers that change evenly from corner to corner.
 * `veil` covers half the pixels: it stands for letters and hatch lines that are too small to be told apart.
 */
export const meshKinds = {
  area: { corners: 3, extras: 0, smooth: [] },
  veil: { corners: 3, extras: 0, smooth: [] },
  /** Place in the gradient; its colours and how they lie. */
  gradient: { corners: 3, extras: 3, smooth: [0, 1] },
  /** Direction and share of the width by which the vertex is moved on the screen. */
  wide: { corners: 3, extras: 1, smooth: [] },
  /** Way along the line in patterns; which pattern; the same as for `wide`. */
  wideDash: { corners: 3, extras: 3, smooth: [0] },
  line: { corners: 2, extras: 0, smooth: [] },
  /** Way along the line in patterns; which pattern. */
  dash: { corners: 2, extras: 2, smooth: [0] },
  /** Place in the picture. */
  picture: { corners: 3, extras: 2, smooth: [0, 1] },
} as const satisfies Record<string, { corners: 2 | 3; extras: number; smooth: readonly number[] }>
export type MeshKind = keyof typeof meshKinds
export const kindNames = Object.keys(meshKinds) as MeshKind[]
/** What is drawn whole meshes at a time; pictures need a texture each. */
export const drawnKinds = kindNames.filter((kind) => kind !== 'picture')

/** 16-bit indices reach no farther. */
export const MAX_VERTICES = 65_000

/** Set in the piece word of a vertex that is shown in the middle of a pixel, so that level lines are crisp. */
export const ON_PIXEL = 1 << 24
/** The same for lines at 45°, rising or falling: they run through the middles of pixels, so that all are equally strong. */
export const ON_RISING = 1 << 25
export const ON_FALLING = 1 << 26
const FLAG_SHIFT = 24
const PIECE_BITS = (1 << FLAG_SHIFT) - 1

/** Below this length an array grows in larger steps: copying it costs more than the room. */
const QUICK_GROWTH = 2 ** 16
/** From this length on a mesh gets all the room that it may have. Memory that nobody writes to is never taken. */
const FULL_GROWTH = 2 ** 14

function enlarged<T extends Float64Array | Int32Array | Uint16Array | Uint32Array>(old: T, size: number, most = 0): T {
  const growth = old.length < QUICK_GROWTH ? 4 : 2
  const full = old.length >= FULL_GROWTH && Number.isFinite(most) ? most : 0
  const next = new (old.constructor as new (length: number) => T)(Math.max(size, full || growth * old.length))
  next.set(old as never)
  return next
}

/** The vertices of one piece on their way into a mesh, in drawing units. Made once and used again and again. */
export class Shape {
  kind: MeshKind = 'line'
  extras = 0
  vertexCount = 0
  indexCount = 0
  xy = new Float64Array(512)
  flags = new Int32Array(256)
  extra = new Int32Array(1024)
  indices = new Uint32Array(1024)
  /** The same memory as `extra`. */
  extraFloats = new Float32Array(this.extra.buffer)
  private readonly box: Bbox = { ...NO_BBOX }

  begin(kind: MeshKind): this {
    this.kind = kind
    this.extras = meshKinds[kind].extras
    this.vertexCount = 0
    this.indexCount = 0
    return this
  }

  /** Answers the number of the vertex. Its extra words are written by the caller. */
  vertex(x: number, y: number, flags = 0): number {
    const n = this.vertexCount++
    if (n >= this.flags.length) {
      this.flags = enlarged(this.flags, n + 1)
      this.xy = enlarged(this.xy, 2 * this.flags.length)
    }
    if ((n + 1) * this.extras > this.extra.length) {
      this.extra = enlarged(this.extra, (n + 1) * this.extras)
      this.extraFloats = new Float32Array(this.extra.buffer)
    }
    this.xy[2 * n] = x
    this.xy[2 * n + 1] = y
    this.flags[n] = flags
    return n
  }

  line(a: number, b: number): void {
    if (this.indexCount + 2 > this.indices.length) this.indices = enlarged(this.indices, this.indexCount + 2)
    this.indices[this.indexCount++] = a
    this.indices[this.indexCount++] = b
  }

  triangle(a: number, b: number, c: number): void {
    if (this.indexCount + 3 > this.indices.length) this.indices = enlarged(this.indices, this.indexCount + 3)
    this.indices[this.indexCount++] = a
    this.indices[this.indexCount++] = b
    this.indices[this.indexCount++] = c
  }

  move({ x, y }: Readonly<Point>): void {
    for (let i = 0; i < 2 * this.vertexCount; i += 2) {
      this.xy[i] += x
      this.xy[i + 1] += y
    }
  }

  bbox(): Bbox {
    return { ...this.measure() }
  }

  /** Its box, which is written anew for the next shape. */
  measure(): Readonly<Bbox> {
    const { box, xy } = this
    let minX = Number.POSITIVE_INFINITY
    let minY = Number.POSITIVE_INFINITY
    let maxX = Number.NEGATIVE_INFINITY
    let maxY = Number.NEGATIVE_INFINITY
    for (let i = 0; i < 2 * this.vertexCount; i += 2) {
      const x = xy[i]
      const y = xy[i + 1]
      if (x < minX) minX = x
      if (x > maxX) maxX = x
      if (y < minY) minY = y
      if (y > maxY) maxY = y
    }
    box.minX = minX
    box.minY = minY
    box.maxX = maxX
    box.maxY = maxY
    return box
  }
}

/**
 * Places are whole numbers of a small unit about a middle, so that differences between them are exact. They have 48
 * bits, in a word and half a word each: one stray entity a thousand kilometres away mustn't make the others coarse.
 */
interface Frame {
  x: number
  y: number
  unit: number
}
/** The farthest place, in units. */
export const REACH = 2 ** 46
/** Steps in the fine part of a coordinate. */
export const HALF = 2 ** 16
/** Room for what will come beside the first piece. */
const FIRST_ROOM = 2 ** 10

/** Nothing is shown more coarsely for the sake of something else: what would need that stands in another mesh. */
const COARSEST = 2 ** -12

/** A power of two, so that going to a coarser unit shifts and never moves anything sideways. */
const unitFor = (extent: number): number => 2 ** Math.ceil(Math.log2(Math.max(extent, 1e-9) / REACH))
const extentOf = (box: Readonly<Bbox>): number => Math.max(box.maxX - box.minX, box.maxY - box.minY)
const movedBy = ({ minX, minY, maxX, maxY }: Readonly<Bbox>, { x, y }: Readonly<Point>): Bbox => ({
  minX: minX + x,
  minY: minY + y,
  maxX: maxX + x,
  maxY: maxY + y,
})

/** The words of a vertex: both coordinates, their fine parts, its piece with flags; then what the kind adds. */
const FINE = 2
const PIECE = 3
const FIRST_EXTRA = 4

/** Words from `from` up to `to` that the graphics memory doesn't hold yet. */
export interface Range {
  from: number
  to: number
}
const extend = (range: Range, from: number, to: number) => {
  if (from < range.from) range.from = from
  if (to > range.to) range.to = to
}
const none = (): Range => ({ from: Number.POSITIVE_INFINITY, to: 0 })

/** Many pieces of one kind in one pair of buffers. */
export class Mesh {
  readonly stride: number
  vertices: Int32Array<ArrayBuffer>
  indices: Uint16Array<ArrayBuffer> | Uint32Array<ArrayBuffer>
  /** Vertex 0 is nowhere: the indices of removed pieces name it. */
  vertexCount = 1
  indexCount = 0
  /** Indices of removed pieces. */
  dead = 0
  readonly bbox: Bbox = { ...NO_BBOX }
  frame: Frame = { x: 0, y: 0, unit: 0 }
  readonly newVertices: Range = { from: 0, to: 1 }
  readonly newIndices: Range = none()
  /** Indices up to here are in the kept picture. */
  drawn = 0

  constructor(
    readonly kind: MeshKind,
    /** By which pieces name it. */
    readonly id: number,
    vertexCapacity = 256,
    /** Vertices that it may have. */
    readonly room = MAX_VERTICES,
  ) {
    this.stride = FIRST_EXTRA + meshKinds[kind].extras
    this.vertices = new Int32Array(vertexCapacity * this.stride)
    this.indices = this.large ? new Uint32Array(2 * vertexCapacity) : new Uint16Array(2 * vertexCapacity)
  }

  /** Whether its indices have 32 bits. */
  get large(): boolean {
    return this.room > MAX_VERTICES
  }

  get free(): number {
    return this.room - this.vertexCount
  }

  private setPlace(at: number, x: number, y: number): void {
    const { vertices } = this
    const wholeX = x | 0
    const wholeY = y | 0
    // Nearly everything lies near enough for 32 bits, which are much quicker.
    if (wholeX === x && wholeY === y) {
      vertices[at] = wholeX >> 16
      vertices[at + 1] = wholeY >> 16
      vertices[at + FINE] = (wholeX & 0xffff) | (wholeY << 16)
      return
    }
    const coarseX = Math.floor(x / HALF)
    const coarseY = Math.floor(y / HALF)
    vertices[at] = coarseX
    vertices[at + 1] = coarseY
    vertices[at + FINE] = (x - coarseX * HALF) | ((y - coarseY * HALF) << 16)
  }

  private xAt(at: number): number {
    return this.vertices[at] * HALF + (this.vertices[at + FINE] & 0xffff)
  }

  private yAt(at: number): number {
    return this.vertices[at + 1] * HALF + (this.vertices[at + FINE] >>> 16)
  }

  add(shape: Shape, bbox: Bbox, piece: number, table: PieceTable): void {
    this.reserve(shape.vertexCount, shape.indexCount)
    this.reach(bbox)
    this.castInitGeoToGpuGeometry(shape, piece)
    this.setGeosIndex(shape.vertexCount, shape.indexCount, piece, table)
    enlarge(this.bbox, bbox)
  }

  /** Writes a shape behind all that is here, in the words that vertices of this kind have. */
  private castInitGeoToGpuGeometry(shape: Shape, piece: number): void {
    const { stride, vertices, indices, frame } = this
    const { xy, flags, extra, extras } = shape
    const base = this.vertexCount
    const { x, y } = frame
    // Exact, since the unit is a power of two.
    const perUnit = 1 / frame.unit
    let at = base * stride
    for (let i = 0; i < shape.vertexCount; i++) {
      this.setPlace(at, Math.round((xy[2 * i] - x) * perUnit), Math.round((xy[2 * i + 1] - y) * perUnit))
      vertices[at + PIECE] = piece | flags[i]
      for (let k = 0; k < extras; k++) vertices[at + FIRST_EXTRA + k] = extra[i * extras + k]
      at += stride
    }
    for (let i = 0; i < shape.indexCount; i++) indices[this.indexCount + i] = base + shape.indices[i]
  }

  /**
   * Takes a live piece back out of the mesh that held it, which has the same frame; `start` and `count` are its indices
   * there. Nobody else keeps vertices.
   */
  revertAVertexPositionArr(from: Mesh, start: number, count: number, piece: number, table: PieceTable): void {
    let low = Number.POSITIVE_INFINITY
    let high = 0
    for (let i = start; i < start + count; i++) {
      const v = from.indices[i]
      if (v < low) low = v
      if (v > high) high = v
    }
    const { stride } = this
    this.reserve(high - low + 1, count)
    const shift = this.vertexCount - low
    const begin = low * stride
    const words = (high + 1) * stride - begin
    const target = this.vertexCount * stride
    // Most pieces are a line or two: a view of the array would cost more than the words.
    if (words > 256) this.vertices.set(from.vertices.subarray(begin, begin + words), target)
    else for (let i = 0; i < words; i++) this.vertices[target + i] = from.vertices[begin + i]
    for (let i = 0; i < count; i++) this.indices[this.indexCount + i] = from.indices[start + i] + shift
    this.setGeosIndex(high - low + 1, count, piece, table)
  }

  /** Takes over all that another one holds, which nobody uses from now on. Every piece keeps its place. */
  takeAll({ vertices, indices, vertexCount, indexCount, dead, drawn, bbox, frame }: Mesh): void {
    this.vertices = vertices
    this.indices = this.large ? new Uint32Array(2 * indices.length) : new Uint16Array(2 * indices.length)
    this.indices.set(indices.subarray(0, indexCount))
    Object.assign(this, { vertexCount, indexCount, dead, drawn, frame })
    Object.assign(this.bbox, bbox)
    extend(this.newVertices, 0, vertexCount)
    extend(this.newIndices, 0, indexCount)
  }

  /** Finds the box of all vertices anew. */
  measure(): void {
    Object.assign(
      this.bbox,
      this.boxOf(1, this.vertexCount, (i) => i),
    )
  }

  /** Notes where a piece lies. */
  private setGeosIndex(vertexCount: number, indexCount: number, piece: number, table: PieceTable): void {
    table.mesh[piece] = this.id
    table.start[piece] = this.indexCount
    table.count[piece] = indexCount
    extend(this.newVertices, this.vertexCount, this.vertexCount + vertexCount)
    extend(this.newIndices, this.indexCount, this.indexCount + indexCount)
    this.vertexCount += vertexCount
    this.indexCount += indexCount
  }

  private reserve(vertexCount: number, indexCount: number): void {
    const vertexWords = (this.vertexCount + vertexCount) * this.stride
    if (vertexWords > this.vertices.length)
      this.vertices = enlarged(this.vertices, vertexWords, this.room * this.stride)
    if (this.indexCount + indexCount > this.indices.length) {
      const most = this.indices.length < 2 * this.room ? 2 * this.room : 0
      this.indices = enlarged(this.indices as Uint32Array<ArrayBuffer>, this.indexCount + indexCount, most)
    }
  }

  /** The unit in which a box has room beside what is here. */
  private unitWith(box: Readonly<Bbox>): number {
    const { x, y, unit } = this.frame
    const farthest = Math.max(box.maxX - x, x - box.minX, box.maxY - y, y - box.minY)
    return farthest <= unit * REACH ? unit : unitFor(4 * farthest)
  }

  /** Whether a box fits in without making anything coarse, itself or what is here. */
  suits(box: Readonly<Bbox>): boolean {
    if (this.frame.unit === 0) return true
    const unit = this.unitWith(box)
    // What is endless itself goes well with its like.
    return unit <= COARSEST || (this.frame.unit > COARSEST && unit < 8 * unitFor(extentOf(box)))
  }

  /** Whether what is here can go a way exactly. */
  canGo(way: Readonly<Point>): boolean {
    return this.unitWith(movedBy(this.bbox, way)) <= COARSEST
  }

  /** Makes the frame wide enough for a box. */
  private reach(box: Bbox): void {
    const { frame } = this
    if (frame.unit === 0) {
      const extent = extentOf(box)
      const unit = Math.max(Math.min(unitFor(FIRST_ROOM * extent), COARSEST), unitFor(extent))
      this.frame = { x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2, unit }
      return
    }
    const unit = this.unitWith(box)
    if (unit === frame.unit) return
    const factor = frame.unit / unit
    for (let at = this.stride; at < this.vertexCount * this.stride; at += this.stride)
      this.setPlace(at, Math.round(this.xAt(at) * factor), Math.round(this.yAt(at) * factor))
    this.frame = { ...frame, unit }
    extend(this.newVertices, 0, this.vertexCount)
  }

  /** A way in units, once there is room for all that is here to go it. */
  stepFor(way: Readonly<Point>): Point {
    this.reach(movedBy(this.bbox, way))
    const { unit } = this.frame
    return { x: Math.round(way.x / unit), y: Math.round(way.y / unit) }
  }

  /** Moves the vertices of a piece; `measure` has to follow. */
  move(start: number, count: number, { x, y }: Readonly<Point>): void {
    const { indices, stride } = this
    let low = Number.POSITIVE_INFINITY
    let high = 0
    for (let i = start; i < start + count; i++) {
      const v = indices[i]
      if (v < low) low = v
      if (v > high) high = v
    }
    for (let at = low * stride; at <= high * stride; at += stride) this.setPlace(at, this.xAt(at) + x, this.yAt(at) + y)
    extend(this.newVertices, low, high + 1)
  }

  private boxOf(from: number, to: number, vertexAt: (i: number) => number): Bbox {
    const { frame, stride } = this
    const box = { ...NO_BBOX }
    for (let i = from; i < to; i++) {
      const at = vertexAt(i) * stride
      const x = this.xAt(at)
      const y = this.yAt(at)
      if (x < box.minX) box.minX = x
      if (x > box.maxX) box.maxX = x
      if (y < box.minY) box.minY = y
      if (y > box.maxY) box.maxY = y
    }
    return {
      minX: frame.x + box.minX * frame.unit,
      minY: frame.y + box.minY * frame.unit,
      maxX: frame.x + box.maxX * frame.unit,
      maxY: frame.y + box.maxY * frame.unit,
    }
  }

  /** The box of some of its indices. */
  bboxOf(start: number, count: number): Bbox {
    return this.boxOf(start, start + count, (i) => this.indices[i])
  }

  /** Where the vertex of an index lies along an axis, in units of the frame. */
  along(axis: 'x' | 'y', index: number): number {
    const at = this.indices[index] * this.stride
    return axis === 'x' ? this.xAt(at) : this.yAt(at)
  }

  remove(start: number, count: number): void {
    this.indices.fill(0, start, start + count)
    extend(this.newIndices, start, start + count)
    this.dead += count
  }

  clear(): void {
    this.vertexCount = 1
    this.indexCount = 0
    this.dead = 0
    this.drawn = 0
    this.frame = { x: 0, y: 0, unit: 0 }
    Object.assign(this.bbox, NO_BBOX)
  }

  /** Called once the graphics memory holds what changed. */
  taken(): void {
    Object.assign(this.newVertices, none())
    Object.assign(this.newIndices, none())
  }

  /** Calls with every live piece and where its indices begin. */
  forPieces(table: PieceTable, call: (piece: number, start: number, count: number) => void): void {
    const { corners } = meshKinds[this.kind]
    let at = 0
    while (at < this.indexCount) {
      const vertex = this.indices[at]
      if (vertex === 0) {
        at += corners
        continue
      }
      const piece = this.vertices[vertex * this.stride + PIECE] & PIECE_BITS
      const count = table.count[piece]
      call(piece, at, count)
      at += count
    }
  }
}
