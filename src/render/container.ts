/*
 * Holds geometries as runs of neighbouring pieces in the store's table. An added geometry waits in
 * a queue until pushCacheToContainer() gives it pieces and hands it to the draw order. From then
 * on it is found through its first piece and `table.span`, and recolouring, hiding, moving and
 * removing walk that run. What changed is noted along the way, piece by piece or for the whole
 * container. Calls for a waiting geometry have no effect on its looks or place, though removal
 * still cancels it.
 */
import type { DbIcon } from '#database/core/icon.ts'
import type { RenderGeometry } from '#database/core/renderer.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { Bbox, Point } from '#geometry/types.ts'
import { FIXED } from './books.ts'
import type { CanvasLayer, GeometryId, GpuContainer } from './canvas.ts'
import { NO_BBOX } from './changes.ts'
import { bboxUnion } from './clip.ts'
import { alphaOf } from './color.ts'
import { DrawOrder } from './drawOrder.ts'
import { type GpuGeometry, LeafGeometry } from './geometry/gpuGeometry.ts'
import { type Look, sameLook } from './geometry/target.ts'
import type { Mesh } from './mesh.ts'
import { NOWHERE, partsOf } from './parts.ts'
import { PieceSet, type Store } from './pieceSet.ts'
import { LEVELS } from './pieces.ts'
import type { Camera } from './scene/painter.ts'

/** Of more geometries that go at once the places aren't looked up. */
const MAX_ERASED = 1000
/**
 * Being falsy, it lets each `!first` test cover unknown and waiting geometries alike. A placed
 * geometry must therefore never start at piece 0.
 */
const QUEUED = 0

export class PieceContainer extends PieceSet implements GpuContainer {
  /** The first piece of each geometry; there is none yet while it waits in the queue. */
  private readonly firsts = new Map<GeometryId, number>()
  private readonly order: DrawOrder
  private queue: GpuGeometry[] = []
  /**
   * Runs parallel to `queue`: the same index belongs to the same geometry, so both are filled and
   * emptied together.
   */
  private queuedOrders: number[] = []
  private readonly icons = new Map<GeometryId, DbIcon>()
  private shown = true
  private fixedWeight?: number

  constructor(
    readonly id: string,
    store: Store,
    /** Drawn over the kept picture. */
    readonly isOver = false,
  ) {
    super(store)
    this.order = new DrawOrder(store.table)
  }

  // ----- placing -----

  addGeometryToCache(geometry: RenderGeometry, order = Number.POSITIVE_INFINITY): void {
    // Only a placed geometry has pieces to give back; one that still waits is just marked again.
    if (this.firsts.get(geometry.id)) this.removeGeometry(geometry.id)
    this.firsts.set(geometry.id, QUEUED)
    this.queue.push(geometry as GpuGeometry)
    this.queuedOrders.push(order)
  }

  pushCacheToContainer(): void {
    const { queue, queuedOrders, firsts } = this
    if (!queue.length) return
    // The fields get fresh arrays first, while the loop below works on the old ones held in the
    // local names.
    this.queue = []
    this.queuedOrders = []
    this.tidy()
    const placed: number[] = []
    queue.forEach((geometry, i) => {
      // It may have been removed again, or queued twice.
      if (firsts.get(geometry.id) === QUEUED) placed.push(this.place(geometry, queuedOrders[i]))
    })
    // The insert comes before the levels are read in the next line, since it may settle where the
    // new pieces lie.
    if (this.order.insert(placed)) this.changes.all = true
    for (const first of placed) this.changes.addLevel(this.store.table.getLevel(first))
    this.note()
  }

  /** The first piece of the geometry. */
  private place(geometry: GpuGeometry, order: number): number {
    // Allocates one run for the whole geometry and builds its leaves into it back to back. Leaves
    // of 3 and 2 pieces get a span of 5, the second starting at first + 3. Levels are counted from
    // 0 within the geometry here; the draw order comes afterwards.
    const { table } = this.store
    const isPlain = geometry instanceof LeafGeometry && !geometry.needNewContainer
    const parts = isPlain ? undefined : partsOf(geometry)
    // An empty group still is a geometry that can be asked for and removed.
    const span = parts ? parts.reduce((sum, { leaf }) => sum + leaf.pieces, 0) || 1 : (geometry as LeafGeometry).pieces
    const first = table.allocate(span)
    table.span[first] = span
    // One leaf that belongs on top lifts the whole geometry, because the order is stored just
    // once, at the first piece.
    const isOnTop = parts ? parts.some(({ leaf }) => leaf.displayInTopLevel) : geometry.displayInTopLevel
    table.order[first] = isOnTop ? Number.POSITIVE_INFINITY : order
    this.firsts.set(geometry.id, first)
    if (!parts) this.build(geometry as LeafGeometry, NOWHERE, 0, first)
    let next = first
    let level = 0
    let below: Look | undefined
    for (const { leaf, at } of parts ?? []) {
      // Things of one colour needn't know which of them lies above.
      if (below && !sameLook(below, leaf)) level++
      // Each leaf is compared with its direct predecessor only: looks A, A, B, A give the levels
      // 0, 0, 1, 2.
      below = leaf
      this.build(leaf, at, level, next)
      next += leaf.pieces
    }
    return first
  }

  hasGeometry(id: GeometryId | undefined): boolean {
    return id !== undefined && this.firsts.has(id)
  }

  /** Every geometry with its pieces. */
  *pieces(ids: Iterable<GeometryId> = this.firsts.keys()): Generator<number> {
    const { table } = this.store
    for (const id of ids) {
      const first = this.firsts.get(id)
      // Skips ids that are unknown or still waiting.
      if (!first) continue
      const end = first + table.span[first]
      for (let piece = first; piece < end; piece++) yield piece
    }
  }

  removeGeometry(id: GeometryId): void {
    this.removeGeometries([id])
  }

  removeGeometries(ids: Iterable<GeometryId>): void {
    const { table } = this.store
    const gone = new Set<number>()
    for (const id of ids) {
      const first = this.firsts.get(id)
      // Deleting the entry also cancels a waiting geometry: its place in the queue stays, but the
      // push finds no mark for it and passes over it.
      this.firsts.delete(id)
      if (!first) continue
      gone.add(first)
      this.icons.delete(id)
    }
    if (!gone.size) return
    // The draw order lets go of the first pieces while their table entries still exist; the runs
    // are released last.
    this.order.remove(gone)
    for (const first of gone) {
      const span = table.span[first]
      for (let piece = first; piece < first + span; piece++) {
        // Must precede removePiece(), as the piece's place is needed for it. Up to 1000 geometries
        // are erased piece by piece; from 1001 on, the whole container is marked as changed
        // instead.
        if (gone.size <= MAX_ERASED) this.erase(piece)
        this.removePiece(piece)
      }
      table.release(first, span)
    }
    if (gone.size > MAX_ERASED) this.changes.all = true
    this.note()
  }

  moveGeometries(ids: readonly GeometryId[], offset: Point): GeometryId[] {
    // Moves what it can and returns the ids it left alone: unknown ones, waiting ones and those
    // with a ray among their pieces. The caller has to deal with these in another way.
    const { table } = this.store
    const left: GeometryId[] = []
    const steps = new Map<Mesh, Point>()
    if (ids.length > MAX_ERASED) this.changes.all = true
    for (const id of ids) {
      const first = this.firsts.get(id)
      if (!first || this.hasRay(first)) {
        left.push(id)
        continue
      }
      const end = first + table.span[first]
      for (let piece = first; piece < end; piece++) {
        // Erased twice on purpose, once where the piece was and once where it now is; either place
        // would otherwise keep an outdated picture.
        this.erase(piece)
        this.movePiece(piece, offset, steps)
        this.erase(piece)
      }
    }
    // `steps` collects the meshes touched, so each is measured once after all moves and not once
    // per piece.
    for (const mesh of steps.keys()) mesh.measure()
    if (left.length < ids.length) this.note()
    return left
  }

  private hasRay(first: number): boolean {
    // Saves the walk over the pieces when the set has no rays at all.
    if (!this.hasRays) return false
    const end = first + this.store.table.span[first]
    for (let piece = first; piece < end; piece++) if (this.isRay(piece)) return true
    return false
  }

  clear(): void {
    const { table } = this.store
    this.queue = []
    this.queuedOrders = []
    if (!this.firsts.size) return
    // Waiting geometries own no run, so there is nothing to release for them.
    for (const first of this.firsts.values()) if (first) table.release(first, table.span[first])
    this.firsts.clear()
    this.order.clear()
    this.icons.clear()
    this.clearPieces()
  }

  get isEmpty(): boolean {
    // Geometries that still wait in the queue count too.
    return !this.firsts.size
  }

  // ----- how things look for the moment -----

  private forPieces(id: GeometryId, change: (piece: number) => void): void {
    const { table } = this.store
    const first = this.firsts.get(id)
    if (!first) return
    const end = first + table.span[first]
    for (let piece = first; piece < end; piece++) change(piece)
  }

  private isFixed(piece: number): boolean {
    return this.store.table.source[piece] >= FIXED
  }

  setGeometryColor(id: GeometryId, color: string, opacity?: number): void {
    const { table, colors } = this.store
    // The low 24 bits are the colour and the top byte is alpha, which is set separately below.
    const bytes = colors.bytes(color) & 0xffffff
    this.forPieces(id, (piece) => {
      if (this.isFixed(piece)) return
      // Without an opacity the piece keeps the alpha of its own colour, not that of a passing
      // change. `table.own` stays untouched, so initGeometry() can undo the new colour.
      const alpha = opacity === undefined ? table.own[piece] >>> 24 : alphaOf(opacity)
      this.recolor(piece, (bytes | (alpha << 24)) >>> 0)
    })
  }

  setGeometryOpacity(id: GeometryId, opacity: number, own = false): void {
    const { table } = this.store
    const alpha = alphaOf(opacity)
    this.forPieces(id, (piece) => {
      if (this.isFixed(piece)) return
      // The shift by 24 bits may yield a negative number; `>>> 0` makes it unsigned again. Opacity
      // 50 gives an alpha of 128.
      const withAlpha = (color: number) => ((color & 0xffffff) | (alpha << 24)) >>> 0
      // With `own` the new alpha also goes into the colour that initGeometry() restores, so it
      // outlasts a reset.
      if (own) table.own[piece] = withAlpha(table.own[piece])
      this.recolor(piece, withAlpha(table.getColor(piece)))
    })
  }

  initGeometry(id: GeometryId): void {
    this.forPieces(id, (piece) => this.recolor(piece, this.store.table.own[piece]))
  }

  setGeometryVisible(id: GeometryId, visible: boolean): void {
    const { table } = this.store
    this.forPieces(id, (piece) => {
      // Pieces already in the wanted state cause no redrawing.
      if (table.isHidden(piece) === !visible) return
      table.setHidden(piece, !visible)
      this.erase(piece)
      this.note()
    })
  }

  setGeometryOrder(id: GeometryId, order: number): void {
    const { table } = this.store
    const first = this.firsts.get(id)
    if (!first || table.order[first] === order) return
    // Taken out under the old order before that is overwritten, then inserted under the new one.
    this.order.remove(new Set([first]))
    table.order[first] = order
    const base = table.getLevel(first)
    // Brings the levels back to counting from the first piece, as place() leaves them: 7, 7, 8
    // become 0, 0, 1.
    this.forPieces(id, (piece) => table.setLevel(piece, table.getLevel(piece) - base))
    if (this.order.insert([first])) this.changes.all = true
    this.forPieces(id, (piece) => this.erase(piece))
    this.note()
  }

  levelsOf({ from = Number.NEGATIVE_INFINITY, to }: NonNullable<CanvasLayer['orders']>): [number, number] {
    return [this.order.levelFrom(from), to === undefined ? LEVELS : this.order.levelFrom(to)]
  }

  getGeometryBbox(id: GeometryId): Bbox | undefined {
    let box = NO_BBOX
    this.forPieces(id, (piece) => {
      box = bboxUnion(box, this.pieceBbox(piece))
    })
    // The box is still the very NO_BBOX object if no piece was visited, as for an unknown or
    // waiting geometry.
    return box === NO_BBOX ? undefined : box
  }

  get visible(): boolean {
    return this.shown
  }

  set visible(visible: boolean) {
    if (visible === this.shown) return
    this.shown = visible
    this.noteAll()
  }

  /** After a change of background: everything that isn't highlighted takes its colour there. */
  adaptiveBackgroundColor(): void {
    const { table, colors } = this.store
    for (const piece of this.pieces()) {
      const color = colors.ofNumber(table.source[piece])
      if (color === undefined) continue
      // The old colour is kept for the comparison below, since `table.own` is overwritten before
      // it. A highlighted piece gets its new own colour too, but shows it only after
      // initGeometry().
      const own = table.own[piece]
      const next = ((color & 0xffffff) | (own & 0xff000000)) >>> 0
      table.own[piece] = next
      if (table.getColor(piece) === own) table.setColor(piece, next)
    }
    this.noteAll()
  }

  // ----- marks -----

  addIcon(icon: DbIcon): GeometryId | undefined {
    for (const other of this.icons.values()) if (isSameIcon(icon, other)) return undefined
    const geometry = this.store.drawIcon(icon)
    // Writes to the caller's object; removeIcon() can find the icon by this id later.
    icon.meshId = geometry.id
    this.icons.set(geometry.id, icon)
    this.addGeometryToCache(geometry)
    // Places everything else that waits in the queue as well.
    this.pushCacheToContainer()
    return geometry.id
  }

  removeIcon(icon: DbIcon): void {
    const [id] = [...this.icons].find(([id, other]) => id === icon.meshId || isSameIcon(icon, other)) ?? []
    if (id !== undefined) this.removeGeometry(id)
  }

  setAllIconVisible(visible: boolean): void {
    for (const id of this.icons.keys()) this.setGeometryVisible(id, visible)
  }

  setMeshFixedLineWeight(scale: number | undefined): void {
    this.fixedWeight = scale
    this.noteAll()
  }

  /** Device pixels for a pixel of line width. */
  weightAt({ matrix, resolution }: Camera): number {
    // A fixed weight grows with the zoom and leaves the resolution out: weight 2 at a scale of 3
    // gives 6.
    return this.fixedWeight === undefined ? resolution : this.fixedWeight * Matrix.calcScaleValue(matrix)
  }
}

const isSameIcon = (a: DbIcon, b: DbIcon) =>
  a.type === b.type && a.position.x === b.position.x && a.position.y === b.position.y && a.rotate === b.rotate
