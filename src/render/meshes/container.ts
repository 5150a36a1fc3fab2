/*
 * Keeps geometries as runs of neighbouring pieces in the table of the store it is given, and gives
 * each run a depth by its order. Geometries first wait in a queue; a push allocates their pieces,
 * builds their parts and hands the first pieces to the draw order, which deals the levels. The map
 * from geometry id to first piece is what removing, moving, reordering and measuring start from,
 * walking the run by its span. Changes to the picture are recorded for redrawing, piece by piece
 * or, when there are many, as a whole.
 */
import { createCid } from '#common/ids.ts'
import { DbIcon } from '#database/core/objects/icon.ts'
import type { RenderGeometry } from '#database/core/objects/renderer.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { type CanvasLayer, type GeometryId, type GeometryKey, type GpuContainer, RenderLevel } from '../canvas.ts'
import { NO_BBOX } from './changes.ts'
import { bboxUnion } from '../clip.ts'
import { DrawOrder } from './drawOrder.ts'
import { type GpuGeometry, LeafGeometry } from '../geometry/gpuGeometry.ts'
import { NOWHERE } from '../geometry/placing.ts'
import { type Look, sameLook } from '../geometry/target.ts'
import { LookSet } from './looks.ts'
import type { Mesh } from './mesh.ts'
import { partsOf } from './parts.ts'
import type { Store } from './pieceSet.ts'
import { LEVELS } from './pieces.ts'
import type { Camera } from '../scene/painter.ts'

/** Of more geometries that go at once the places aren't looked up. */
const MAX_ERASED = 1000
/**
 * Zero is falsy, so a plain truth test on a first piece passes over waiting geometries and unknown
 * ids alike; comparing with undefined tells the two apart. This holds only while the table gives
 * out no piece 0 as a first piece.
 */
const QUEUED = 0
/** As many indices are drawn in one go. */
const MAX_INDICES = 65_536

const idOf = (geometry: GeometryKey): GeometryId => (typeof geometry === 'object' ? geometry.id : geometry)

export class PieceContainer extends LookSet implements GpuContainer {
  readonly id = createCid()
  /** The first piece of each geometry; there is none yet while it waits in the queue. */
  private readonly firsts = new Map<GeometryId, number>()
  private readonly order: DrawOrder
  private queue: GpuGeometry[] = []
  /**
   * Runs parallel to the queue: the entry at the same index is that geometry's order, so both
   * lists are filled and replaced together.
   */
  private queuedOrders: number[] = []
  private readonly icons = new Map<GeometryId, DbIcon>()
  private shown = true
  private fixedWeight?: number
  private faded = 0

  constructor(
    store: Store,
    readonly level: RenderLevel = RenderLevel.middle,
  ) {
    super(store)
    this.order = new DrawOrder(store.table)
  }

  // ----- placing -----

  addGeometryToCache(geometry: RenderGeometry, order = Number.POSITIVE_INFINITY): void {
    // A geometry that is already placed has to go first: setGeometry would leave its entry alone,
    // and the push would then skip it as not waiting.
    if (this.firsts.get(geometry.id)) this.removeGeometry(geometry)
    this.setGeometry(geometry)
    this.queue.push(geometry as GpuGeometry)
    this.queuedOrders.push(order)
  }

  pushCacheToContainer(tempPush = false): void {
    if (!this.queue.length) return
    this.tidy()
    this.withStandIns = !tempPush
    const placed = this.addCacheGeometryToContainer()
    this.withStandIns = true
    // Until here the levels of the new pieces count from 0. Insert shifts them to their final
    // depth, so the levels noted below can be read only afterwards. When it answers true,
    // geometries that were here before have changed depth too, and everything is marked as
    // changed.
    if (this.order.insert(placed)) this.changes.all = true
    for (const first of placed) this.changes.addLevel(this.store.table.getLevel(first))
    this.note()
  }

  private initGeoObj(): void {
    this.queue = []
    this.queuedOrders = []
  }

  /** Answers the first piece of each geometry. */
  private addCacheGeometryToContainer(): number[] {
    const { queue, queuedOrders, firsts, prospect } = this
    // Fresh lists are set before anything is placed, while the loop goes on over the old ones.
    // What gets queued meanwhile waits for the next push.
    this.initGeoObj()
    const placed: number[] = []
    const { before, share } = prospect ?? { before: 0, share: 0 }
    queue.forEach((geometry, i) => {
      // Skipped entries count as progress too, so the share ends at its full value. With before
      // 0.2, share 0.6 and four in the queue, the second one sets 0.2 + 0.4 * 2 / 4 = 0.4.
      if (prospect) prospect.share = before + ((share - before) * (i + 1)) / queue.length
      // It may have been removed again, or queued twice.
      if (firsts.get(geometry.id) !== QUEUED) return
      const first = this.placeOrLeaveOut(geometry, queuedOrders[i])
      if (first !== undefined) placed.push(first)
    })
    return placed
  }

  /** What can't be shown, such as a text whose font name is none, hides nothing else. It isn't tried again. */
  private placeOrLeaveOut(geometry: GpuGeometry, order: number): number | undefined {
    try {
      return this.place(geometry, order)
    } catch (error) {
      console.error('An object could not be shown', error)
      // If the failure came after the pieces were allocated, the entry names them and they are
      // released. Before that it is still 0 and there is nothing to free. Either way the id stays
      // known, so it can still be asked for and removed.
      const first = this.firsts.get(geometry.id)
      if (first) this.destroyGeometry(first)
      this.firsts.set(geometry.id, QUEUED)
      return undefined
    }
  }

  private place(geometry: GpuGeometry, order: number): number {
    const { table } = this.store
    // A leaf that needs no container of its own is built straight into its run; everything else is
    // taken apart into leaves, each with its place.
    const isPlain = geometry instanceof LeafGeometry && !this.checkNeedNewContain(geometry)
    const parts = isPlain ? undefined : partsOf(geometry)
    // An empty group still is a geometry that can be asked for and removed.
    const span = parts ? parts.reduce((sum, { leaf }) => sum + leaf.pieces, 0) || 1 : (geometry as LeafGeometry).pieces
    const first = table.allocate(span)
    table.span[first] = span
    const isOnTop = parts ? parts.some(({ leaf }) => leaf.displayInTopLevel) : geometry.displayInTopLevel
    // Infinity puts it above all finite orders; among several such geometries the later one lies
    // above.
    table.order[first] = isOnTop ? Number.POSITIVE_INFINITY : order
    // Entered before building, so that a failure halfway leaves the pieces where they can be found
    // and released.
    this.firsts.set(geometry.id, first)
    if (!parts) this.build(geometry as LeafGeometry, NOWHERE, 0, first)
    let next = first
    let level = 0
    let below: Look | undefined
    // Each leaf takes the next pieces of the run. Leaves that look red, red, blue, red get levels
    // 0, 0, 1, 2: the level rises only where the look differs from the leaf just below, so the
    // levels handed to build never fall.
    for (const { leaf, at } of parts ?? []) {
      // Things of one colour needn't know which of them lies above.
      if (below && !sameLook(below, leaf)) level++
      below = leaf
      this.build(leaf, at, level, next)
      next += leaf.pieces
    }
    if (geometry.fade) this.setMeshUniformColor(geometry, undefined, geometry.fade, true)
    return first
  }

  /** Whether it has a place or a border of its own, which its parts take over. */
  checkNeedNewContain(geometry: GpuGeometry): boolean {
    return geometry.needNewContainer
  }

  // ----- what is here -----

  setGeometry(geometry: RenderGeometry): void {
    // A placed geometry keeps its first piece; overwriting that with 0 would lose track of the
    // pieces it holds.
    if (!this.firsts.get(geometry.id)) this.firsts.set(geometry.id, QUEUED)
  }

  /**
   * Waiting geometries count as here, and so do those that could not be shown.
   */
  hasGeometry(id: GeometryId | undefined): boolean {
    return id !== undefined && this.firsts.has(id)
  }

  getGeometry(id: GeometryId | undefined): RenderGeometry | undefined {
    // What entities have drawn would take half as much memory again as the whole drawing.
    return id !== undefined && this.firsts.has(id) ? { id } : undefined
  }

  getContainer(id: GeometryId | undefined): GpuContainer | undefined {
    return this.hasGeometry(id) ? this : undefined
  }

  getStageTransform(): Readonly<MatrixRecord> {
    return this.store.transform
  }

  /** In their order, in groups that can be drawn in one go; what is too large for that stays alone. */
  geosChuck(geometries: readonly GeometryKey[], maxLen = MAX_INDICES): GeometryKey[][] {
    const { table } = this.store
    const chunks: GeometryKey[][] = []
    // NaN fails the comparison below, so the first geometry opens a chunk. With maxLen 100, counts
    // of 60, 30 and 20 give two chunks, the first with 60 and 30; the total then starts again at
    // 20.
    let total = Number.NaN
    for (const geometry of geometries) {
      let count = 0
      this.forPieces(geometry, (piece) => {
        count += table.count[piece]
      })
      total += count
      if (total <= maxLen) chunks.at(-1)?.push(geometry)
      else {
        chunks.push([geometry])
        total = count
      }
    }
    return chunks
  }

  /** Every geometry with its pieces. */
  *pieces(ids: Iterable<GeometryId> = this.firsts.keys()): Generator<number> {
    const { table } = this.store
    for (const id of ids) {
      const first = this.firsts.get(id)
      if (!first) continue
      const end = first + table.span[first]
      for (let piece = first; piece < end; piece++) yield piece
    }
  }

  removeGeometry(geometry: GeometryKey): void {
    this.removeGeometries([geometry])
  }

  removeGeometries(geometries: Iterable<GeometryKey>): void {
    const gone = new Set<number>()
    for (const geometry of geometries) {
      const id = idOf(geometry)
      const first = this.firsts.get(id)
      // For a waiting geometry this is enough: its queue entry stays, but the push skips it
      // because the id is no longer marked as waiting.
      this.firsts.delete(id)
      if (!first) continue
      gone.add(first)
      this.icons.delete(id)
    }
    if (!gone.size) return
    // The draw order finds the pieces by the orders in the table, so it has to let go of them
    // before they are released.
    this.order.remove(gone)
    if (gone.size > MAX_ERASED) this.changes.all = true
    for (const first of gone) this.destroyGeometry(first)
    this.note()
  }

  private destroyGeometry(first: number): void {
    const { table } = this.store
    const span = table.span[first]
    for (let piece = first; piece < first + span; piece++) {
      this.erase(piece)
      this.removePiece(piece)
    }
    table.release(first, span)
  }

  /**
   * Answers the ids that stayed where they were: unknown or waiting ones, those with rays, and
   * those with a piece in a mesh that cannot go that way. A geometry is tested before its first
   * piece moves, so it goes whole or not at all.
   */
  moveGeometries(ids: readonly GeometryId[], offset: Point): GeometryId[] {
    const { table } = this.store
    const left: GeometryId[] = []
    const steps = new Map<Mesh, Point>()
    const stuck = this.meshesThatCannotGo(offset)
    if (ids.length > MAX_ERASED) this.changes.all = true
    for (const id of ids) {
      const first = this.firsts.get(id)
      if (!first || this.hasRay(first) || (stuck.size && this.isIn(stuck, first))) {
        left.push(id)
        continue
      }
      const end = first + table.span[first]
      for (let piece = first; piece < end; piece++) {
        // Erased before and after the move, since both the place it leaves and the place it
        // reaches have to be drawn again.
        this.erase(piece)
        this.movePiece(piece, offset, steps)
        this.erase(piece)
      }
    }
    // All moves share the steps, which gather the meshes they touch, so each mesh is measured
    // once, after its last piece has moved.
    for (const mesh of steps.keys()) mesh.measure()
    if (left.length < ids.length) this.note()
    return left
  }

  private meshesThatCannotGo(way: Point): Set<number> {
    const stuck = new Set<number>()
    for (const { all } of this.trees.values())
      for (const mesh of all) if (mesh.indexCount && !mesh.canGo(way)) stuck.add(mesh.id)
    return stuck
  }

  private isIn(meshes: ReadonlySet<number>, first: number): boolean {
    const { table } = this.store
    const end = first + table.span[first]
    // A piece without indices can't hold a geometry back, so its mesh entry isn't looked at.
    for (let piece = first; piece < end; piece++) if (table.count[piece] && meshes.has(table.mesh[piece])) return true
    return false
  }

  private hasRay(first: number): boolean {
    if (!this.hasRays) return false
    const end = first + this.store.table.span[first]
    for (let piece = first; piece < end; piece++) if (this.isRay(piece)) return true
    return false
  }

  clear(): void {
    const { table } = this.store
    // Done ahead of the early return, since entries of removed geometries can remain in the queue
    // when no id is known any more.
    this.initGeoObj()
    if (!this.firsts.size) return
    for (const first of this.firsts.values()) if (first) table.release(first, table.span[first])
    this.firsts.clear()
    this.order.clear()
    this.icons.clear()
    this.clearPieces()
  }

  get isEmpty(): boolean {
    return !this.firsts.size
  }

  /** The container itself stands for all that is in it. Answers whether the geometry is here. */
  protected forPieces(geometry: GeometryKey, change: (piece: number) => void): boolean {
    const { table } = this.store
    const id = idOf(geometry)
    if (id === this.id) {
      for (const piece of this.pieces()) change(piece)
      return true
    }
    const first = this.firsts.get(id)
    if (first === undefined) return false
    // For a waiting geometry first is 0, and so is end: the loop doesn't run, yet the answer is
    // true because the geometry is known.
    const end = first && first + table.span[first]
    for (let piece = first; piece < end; piece++) change(piece)
    return true
  }

  setGeometryOrder(geometry: GeometryKey, order: number): void {
    this.setGeometryOrders([[geometry, order]])
  }
  setGeometryOrders(orders: readonly (readonly [GeometryKey, number])[]): void {
    const { table } = this.store
    const changed = new Map<number, number>()
    for (const [geometry, order] of orders) {
      const first = this.firsts.get(idOf(geometry))
      if (first && table.order[first] !== order) changed.set(first, order)
    }
    if (!changed.size) return
    const firsts = [...changed.keys()]
    // The old orders must still be in the table here, since the draw order searches by them. The
    // new ones are written after that, but before insert, which sorts by them.
    this.order.remove(new Set(firsts))
    const forPieces = (change: (piece: number, base: number) => void) => {
      for (const first of firsts) {
        // Read before any piece of the run changes: the first piece drops to 0 in the first step,
        // and the others still need the old base.
        const base = table.getLevel(first)
        for (let piece = first; piece < first + table.span[first]; piece++) change(piece, base)
      }
    }
    for (const [first, order] of changed) table.order[first] = order
    // Insert expects levels that count from 0: pieces at 40, 41 and 43 become 0, 1 and 3.
    forPieces((piece, base) => table.setLevel(piece, table.getLevel(piece) - base))
    if (this.order.insert(firsts) || firsts.length > MAX_ERASED) this.changes.all = true
    else forPieces((piece) => this.erase(piece))
    this.note()
  }

  /**
   * The lower bound belongs to the range, the upper one doesn't. If orders 10, 20 and 30 lie at
   * levels 7, 15 and 23, then from 20 to 30 gives 15 and 23. Without an upper bound the range runs
   * to the end of all levels.
   */
  levelsOf({ from = Number.NEGATIVE_INFINITY, to }: NonNullable<CanvasLayer['orders']>): [number, number] {
    return [this.order.levelFrom(from), to === undefined ? LEVELS : this.order.levelFrom(to)]
  }

  getGeometryBbox(geometry: GeometryKey): Bbox | undefined {
    // When no piece is visited, as for an unknown or waiting geometry, this box stays and the
    // answer is undefined.
    let box = NO_BBOX
    this.forPieces(geometry, (piece) => {
      box = bboxUnion(box, this.pieceBbox(piece))
    })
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

  get fade(): number {
    return this.faded
  }
  set fade(share: number) {
    if (share === this.faded) return
    this.faded = share
    this.noteAll()
  }

  // ----- marks -----

  addIcon(icon: DbIcon, geometry: RenderGeometry | undefined): GeometryId | undefined {
    if (!geometry || DbIcon.checkRepeat(icon, this.icons.values())) return undefined
    icon.meshId = geometry.id
    this.icons.set(geometry.id, icon)
    // Without an order it goes above all finite ones. The push that follows places whatever else
    // is waiting as well.
    this.addGeometryToCache(geometry)
    this.pushCacheToContainer()
    return geometry.id
  }

  removeIcon(icon: DbIcon): void {
    // The mark is found by its mesh id or as a repeat of one that is here; only the first match
    // goes.
    const [id] = [...this.icons].find(([id, other]) => id === icon.meshId || DbIcon.checkRepeat(icon, [other])) ?? []
    if (id !== undefined) this.removeGeometry(id)
  }

  moveIcon(icon: DbIcon, to: Point): void {
    // The offset is measured from the old position, so the new one may be set only afterwards.
    if (icon.meshId !== undefined) this.moveGeometries([icon.meshId], sub(to, icon.position))
    icon.position = to
  }

  /** Marks keep their size by themselves: they only have to be drawn again. */
  zoomIcon(): void {
    if (this.icons.size) this.noteAll()
  }

  setAllIconVisible(visible: boolean): void {
    for (const id of this.icons.keys()) this.setGeometryVisible(id, visible)
  }

  setMeshFixedLineWeight(scale: number | undefined): void {
    this.fixedWeight = scale
    this.noteAll()
  }

  /** Whether whole meshes show everything, from anywhere. */
  get isPlain(): boolean {
    // A fixed weight counts even when it is 0, hence the comparison with undefined; a fade of 0
    // counts as none.
    return !this.blended.size && !this.hasRays && this.fixedWeight === undefined && !this.faded
  }

  /** Device pixels for a pixel of line width. */
  weightAt({ matrix, resolution }: Camera): number {
    // A fixed weight follows the zoom: 0.5 at a scale of 4 gives 2. Without one the resolution
    // alone counts, whatever the zoom.
    return this.fixedWeight === undefined ? resolution : this.fixedWeight * Matrix.calcScaleValue(matrix)
  }
}
