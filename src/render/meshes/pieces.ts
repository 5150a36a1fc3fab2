const ROW_SHIFT = 11
/** Pieces in a row of the texture that holds them. */
export const PIECES_PER_ROW = 1 << ROW_SHIFT
/** Depth levels that a 24-bit depth buffer tells apart with certainty. */
export const LEVELS = 1 << 22
const LEVEL_BITS = LEVELS - 1
const SIZE_SHIFT = 22
const SIZE_BITS = 255 << SIZE_SHIFT
export const HIDDEN = 1 << 30
export const BLENDED = 1 << 31

/** Small drawings need one row; larger ones soon need many. */
const FIRST_GROWTH = 32 * PIECES_PER_ROW
const LARGE = 1 << 20

/** Steps in a pixel of the width of a piece. */
export const WIDTH_STEPS = 4

/**
 * What is drawn in one colour at one depth, such as the lines of an entity, is a piece. Vertices only name their piece;
 * colour, depth, width and whether it shows stand in this table, which the graphics memory holds as a texture. Changing
 * one piece writes eight bytes, wherever its vertices are.
 *
 * Piece 0 is never shown; vertices of nothing belong to it.
 */
export class PieceTable {
  /** Two words a piece: colour; depth level, size and flags. */
  words = new Uint32Array(2 * PIECES_PER_ROW)
  /** Its own colour while it shows another one. */
  own = new Uint32Array(PIECES_PER_ROW)
  /** Number of the stored colour in the colour book. */
  source = new Uint32Array(PIECES_PER_ROW)
  /** The mesh that holds it, and its indices there. */
  mesh = new Uint32Array(PIECES_PER_ROW)
  start = new Uint32Array(PIECES_PER_ROW)
  count = new Uint32Array(PIECES_PER_ROW)
  /** For the first piece of a geometry: how many it has, and its place in the draw order. */
  span = new Uint32Array(PIECES_PER_ROW)
  order = new Float64Array(PIECES_PER_ROW)
  /** Pieces that the graphics memory doesn't know yet; nothing when `from` is not below `to`. */
  readonly changed = { from: 0, to: 1 }
  /** The rows between those two in which something changed. */
  private changedRows = new Uint8Array(1)
  private end = 1
  private readonly free = new Map<number, number[]>()

  constructor() {
    this.words[1] = HIDDEN
  }

  get capacity(): number {
    return this.own.length
  }

  get rows(): number {
    return this.capacity / PIECES_PER_ROW
  }

  /** The first of `count` new pieces in a row. */
  allocate(count: number): number {
    const used = this.free.get(count)?.pop()
    if (used !== undefined) return used
    const first = this.end
    this.end += count
    if (this.end > this.capacity) this.grow()
    return first
  }

  release(first: number, count: number): void {
    for (let piece = first; piece < first + count; piece++) {
      this.words[2 * piece + 1] = HIDDEN
      this.count[piece] = 0
    }
    this.touch(first, count)
    const list = this.free.get(count)
    if (list) list.push(first)
    else this.free.set(count, [first])
  }

  private grow(): void {
    let capacity = Math.max(this.capacity, FIRST_GROWTH)
    while (capacity < this.end) capacity *= capacity < LARGE ? 4 : 2
    const larger = <T extends Uint32Array | Float64Array>(old: T, size: number): T => {
      const next = new (old.constructor as new (length: number) => T)(size)
      next.set(old)
      return next
    }
    this.words = larger(this.words, 2 * capacity)
    this.own = larger(this.own, capacity)
    this.source = larger(this.source, capacity)
    this.mesh = larger(this.mesh, capacity)
    this.start = larger(this.start, capacity)
    this.count = larger(this.count, capacity)
    this.span = larger(this.span, capacity)
    this.order = larger(this.order, capacity)
    // The graphics memory gets a new texture with all of it.
    this.changedRows = new Uint8Array(this.rows)
  }

  private touch(first: number, count = 1): void {
    const { changed } = this
    if (first < changed.from) changed.from = first
    if (first + count > changed.to) changed.to = first + count
    for (let row = first >> ROW_SHIFT; row << ROW_SHIFT < first + count; row++) this.changedRows[row] = 1
  }

  /** Changed rows that lie side by side: what changed at once may lie far apart. */
  *runsOfRows(): Generator<{ top: number; height: number }> {
    const { changed, changedRows } = this
    const end = Math.ceil(changed.to / PIECES_PER_ROW)
    for (let top = changed.from >> ROW_SHIFT; top < end; top++) {
      if (!changedRows[top]) continue
      const first = top
      while (top < end && changedRows[top]) top++
      yield { top: first, height: top - first }
    }
  }

  /** Called once the graphics memory holds what changed. */
  taken(): void {
    this.changedRows.fill(0)
    this.changed.from = Number.POSITIVE_INFINITY
    this.changed.to = 0
  }

  /** Size is the width of a wide line, else the zoom step from which the piece shows, for stand-ins up to which. */
  setLook(piece: number, color: number, source: number, size: number): void {
    this.own[piece] = color
    this.source[piece] = source
    this.words[2 * piece] = color
    const blended = color >>> 24 < 255 ? BLENDED : 0
    this.words[2 * piece + 1] = (this.words[2 * piece + 1] & LEVEL_BITS) | (size << SIZE_SHIFT) | blended
    this.touch(piece)
  }

  getColor(piece: number): number {
    return this.words[2 * piece]
  }

  setColor(piece: number, color: number): void {
    this.words[2 * piece] = color
    const state = this.words[2 * piece + 1]
    this.words[2 * piece + 1] = color >>> 24 < 255 ? state | BLENDED : state & ~BLENDED
    this.touch(piece)
  }

  isBlended(piece: number): boolean {
    return (this.words[2 * piece + 1] & BLENDED) !== 0
  }

  isHidden(piece: number): boolean {
    return (this.words[2 * piece + 1] & HIDDEN) !== 0
  }

  setHidden(piece: number, hidden: boolean): void {
    const state = this.words[2 * piece + 1]
    this.words[2 * piece + 1] = hidden ? state | HIDDEN : state & ~HIDDEN
    this.touch(piece)
  }

  getLevel(piece: number): number {
    return this.words[2 * piece + 1] & LEVEL_BITS
  }

  setLevel(piece: number, level: number): void {
    this.words[2 * piece + 1] = (this.words[2 * piece + 1] & ~LEVEL_BITS) | Math.min(level, LEVEL_BITS)
    this.touch(piece)
  }

  getSize(piece: number): number {
    return (this.words[2 * piece + 1] >>> SIZE_SHIFT) & 255
  }

  setSize(piece: number, size: number): void {
    this.words[2 * piece + 1] = (this.words[2 * piece + 1] & ~SIZE_BITS) | (size << SIZE_SHIFT)
    this.touch(piece)
  }
}

/** How far the widest line or mark reaches from its vertices, in pixels. */
export const MAX_REACH = 64

/** A width in pixels as pieces hold it. */
export const widthSize = (pixels: number): number => Math.max(1, Math.min(Math.round(pixels * WIDTH_STEPS), 255))

/**
 * Zoom steps, four for each doubling: finer details show from their step on, their stand-in shows below it. Both sides
 * compare whole numbers, so never both of them or neither.
 */
export const zoomStep = (scale: number): number => Math.max(1, Math.min(Math.floor(4 * Math.log2(scale)) + 128, 254))
/** The step of a stand-in whose details aren't there. */
export const ALWAYS = 255
