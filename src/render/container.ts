import type { DbIcon } from '#database/core/icon.ts'
import type { RenderGeometry } from '#database/core/renderer.ts'
import type { Bbox } from '#geometry/types.ts'
import { Matrix } from '#geometry/matrix.ts'
import { type ColorBook, type DashBook, FIXED } from './books.ts'
import type { GeometryId, GpuContainer } from './canvas.ts'
import { Changes, NO_BBOX } from './changes.ts'
import { bboxesMeet, bboxHolds, bboxUnion, transformClip } from './clip.ts'
import { alphaOf } from './color.ts'
import { DrawOrder } from './drawOrder.ts'
import {
  type Detail,
  type GpuGeometry,
  GroupGeometry,
  LeafGeometry,
  LettersGeometry,
  type Look,
  type PictureSource,
  type PieceTarget,
  type Placement,
  type Ray,
  sameLook,
} from './geometry.ts'
import type { GlyphBook } from './letters.ts'
import type { Mesh, MeshKind, Shape } from './mesh.ts'
import { type MeshList, MeshTree } from './meshTree.ts'
import { ALWAYS, type PieceTable, WIDTH_STEPS, widthSize, zoomStep } from './pieces.ts'
import { addRays } from './rays.ts'

/** What the containers of one canvas share. */
export interface Store {
  readonly table: PieceTable
  readonly meshes: MeshList
  readonly colors: ColorBook
  readonly dashes: DashBook
  glyphs?: GlyphBook
  readonly shape: Shape
  readonly spare: Shape
  drawIcon(icon: DbIcon): RenderGeometry
}

/** Details of one piece, and what is built of them. */
interface DetailState {
  standIn: number
  parts: number
  detail: Detail
  /** The part of the drawing for which they are built. */
  window?: Bbox
}

interface PlacedRay {
  piece: number
  ray: Ray
  width: number
}

/** Indices that are drawn in one go, in the order in which translucent things lie above each other. */
export interface BlendedRun {
  mesh: Mesh
  start: number
  count: number
  level: number
  picture?: PictureSource
}

/** Of more geometries that go at once the places aren't looked up. */
const MAX_ERASED = 1000

/** One leaf of a geometry, where it is used. */
interface Part {
  leaf: LeafGeometry
  at: Placement
  /** Which entity of a block it belongs to. */
  entity: number
}

const NOWHERE: Placement = { clips: [] }

export class PieceContainer implements GpuContainer, PieceTarget {
  readonly trees = new Map<MeshKind, MeshTree>()
  readonly rays = new Map<number, PlacedRay>()
  readonly pictures = new Map<number, PictureSource>()
  readonly blended = new Set<number>()
  private readonly firsts = new Map<GeometryId, number>()
  private readonly order: DrawOrder
  private readonly queue = new Map<GeometryId, { geometry: GpuGeometry; order: number }>()
  private readonly details = new Map<number, DetailState>()
  /** Letters by their first piece: they are built again when a font arrives. */
  private readonly letters = new Map<number, { leaf: LettersGeometry; at: Placement }>()
  private readonly icons = new Map<GeometryId, DbIcon>()
  /** The piece that is handed over next. */
  private next = 0
  private shown = true
  private runs?: BlendedRun[]
  private fixedWeight?: number
  private raysCutFor?: Bbox

  /** Grows with every change. */
  version = 0
  readonly changes = new Changes()

  constructor(
    readonly id: string,
    private readonly store: Store,
  ) {
    this.order = new DrawOrder(store.table)
  }

  private note(): void {
    this.version++
    this.runs = undefined
  }

  private noteAll(): void {
    this.note()
    this.changes.all = true
  }

  /** The place of a piece must be drawn anew. */
  private erase(piece: number): void {
    if (!this.changes.all) this.changes.erase(this.pieceBbox(piece), this.widthOf(piece))
  }

  private pieceBbox(piece: number): Readonly<Bbox> {
    const { table, meshes } = this.store
    const count = table.count[piece]
    return count ? meshes.get(table.mesh[piece]).bboxOf(table.start[piece], count) : NO_BBOX
  }

  /** In pixels. */
  private widthOf(piece: number): number {
    const { table, meshes } = this.store
    const { kind } = meshes.get(table.mesh[piece]) ?? {}
    return kind === 'wide' || kind === 'wideDash' ? table.getSize(piece) / WIDTH_STEPS : 1
  }

  /** Closes gaps in meshes. */
  private tidy(): void {
    for (const tree of this.trees.values()) tree.tidy()
  }

  // ----- what pieces need while they are built -----

  get shape(): Shape {
    return this.store.shape
  }
  get spare(): Shape {
    return this.store.spare
  }
  get glyphs(): GlyphBook | undefined {
    return this.store.glyphs
  }

  pattern(lengths: readonly number[], period: number): number {
    return this.store.dashes.word(lengths, period)
  }

  private tree(kind: MeshKind): MeshTree {
    let tree = this.trees.get(kind)
    if (!tree) {
      tree = new MeshTree(kind, this.store.meshes, this.store.table)
      this.trees.set(kind, tree)
    }
    return tree
  }

  private setLook({ color, opacity, fixed }: Look, size: number): number {
    const { colors, table } = this.store
    const piece = this.next++
    const number = colors.number(color, fixed)
    const bytes = (colors.ofNumber(number) ?? colors.bytes(color)) & 0xffffff
    const alpha = alphaOf(opacity)
    table.setLook(piece, (bytes | (alpha << 24)) >>> 0, number, size)
    if (alpha < 255) this.blended.add(piece)
    return piece
  }

  private put(shape: Shape, piece: number): void {
    if (!shape.indexCount) return
    const bbox = this.tree(shape.kind).add(shape, piece)
    this.changes.add(bbox, this.widthOf(piece))
  }

  add(shape: Shape, look: Look, width = 1): void {
    const isWide = shape.kind === 'wide' || shape.kind === 'wideDash'
    this.put(shape, this.setLook(look, isWide ? widthSize(width) : 0))
  }

  addPicture(shape: Shape, look: Look, picture: PictureSource): void {
    const piece = this.setLook(look, 0)
    this.put(shape, piece)
    this.pictures.set(piece, picture)
    this.blended.add(piece)
  }

  addRay(ray: Ray, look: Look, width: number): void {
    const piece = this.setLook(look, width > 1 ? widthSize(width) : 0)
    this.rays.set(piece, { piece, ray, width })
    this.raysCutFor = undefined
  }

  addDetailed(standIn: Shape, look: Look, parts: number, detail: Detail): void {
    const piece = this.setLook(look, ALWAYS)
    this.put(standIn, piece)
    const step = zoomStep(detail.scale)
    for (let i = 0; i < parts; i++) this.setLook(look, step)
    if (standIn.indexCount) this.details.set(piece, { standIn: piece, parts, detail })
  }

  // ----- placing -----

  addGeometryToCache(geometry: RenderGeometry, order = Number.POSITIVE_INFINITY): void {
    this.queue.set(geometry.id, { geometry: geometry as GpuGeometry, order })
  }

  pushCacheToContainer(): void {
    const { queue } = this
    if (!queue.size) return
    const { table } = this.store
    const again = [...queue.keys()].filter((id) => this.firsts.has(id))
    if (again.length) this.removePlaced(again)
    this.tidy()
    const placed = Array.from(queue.values(), ({ geometry, order }) => this.place(geometry, order))
    queue.clear()
    if (this.order.insert(placed)) this.changes.all = true
    for (const first of placed) this.changes.addLevel(table.getLevel(first))
    this.note()
  }

  /** The first piece of the geometry. */
  private place(geometry: GpuGeometry, order: number): number {
    const { table } = this.store
    const parts = geometry instanceof LeafGeometry ? undefined : partsOf(geometry)
    // An empty group still is a geometry that can be asked for and removed.
    const span = parts ? parts.reduce((sum, { leaf }) => sum + leaf.pieces, 0) || 1 : (geometry as LeafGeometry).pieces
    const first = table.allocate(span)
    table.span[first] = span
    table.order[first] = order
    this.firsts.set(geometry.id, first)
    this.next = first
    if (!parts) this.placeLeaf(geometry as LeafGeometry, NOWHERE, 0, first)
    let level = 0
    let below: Look | undefined
    for (const { leaf, at } of parts ?? []) {
      // Things of one colour needn't know which of them lies above.
      if (below && !sameLook(below, leaf.look)) level++
      below = leaf.look
      this.placeLeaf(leaf, at, level, first)
    }
    return first
  }

  private placeLeaf(leaf: LeafGeometry, at: Placement, level: number, first: number): void {
    const { table } = this.store
    const from = this.next
    if (leaf.onTop) table.order[first] = Number.POSITIVE_INFINITY
    if (leaf instanceof LettersGeometry) this.letters.set(from, { leaf, at })
    leaf.build(this, at)
    for (let piece = from; piece < this.next; piece++) table.setLevel(piece, level)
  }

  hasGeometry(id: GeometryId | undefined): boolean {
    return id !== undefined && (this.firsts.has(id) || this.queue.has(id))
  }

  /** Every geometry with its pieces. */
  *pieces(ids: Iterable<GeometryId> = this.firsts.keys()): Generator<number> {
    const { table } = this.store
    for (const id of ids) {
      const first = this.firsts.get(id)
      if (first === undefined) continue
      const end = first + table.span[first]
      for (let piece = first; piece < end; piece++) yield piece
    }
  }

  removeGeometry(id: GeometryId): void {
    this.removeGeometries([id])
  }

  removeGeometries(ids: Iterable<GeometryId>): void {
    const list = [...ids]
    for (const id of list) this.queue.delete(id)
    this.removePlaced(list)
  }

  private removePlaced(ids: readonly GeometryId[]): void {
    const { table } = this.store
    const gone = new Set<number>()
    for (const id of ids) {
      const first = this.firsts.get(id)
      if (first === undefined) continue
      gone.add(first)
      this.firsts.delete(id)
      this.icons.delete(id)
    }
    if (!gone.size) return
    this.order.remove(gone)
    for (const first of gone) {
      const span = table.span[first]
      for (let piece = first; piece < first + span; piece++) {
        if (gone.size <= MAX_ERASED) this.erase(piece)
        this.removePiece(piece)
      }
      table.release(first, span)
    }
    if (gone.size > MAX_ERASED) this.changes.all = true
    this.note()
  }

  private removePiece(piece: number): void {
    this.removeIndices(piece)
    this.blended.delete(piece)
    this.details.delete(piece)
    this.letters.delete(piece)
    this.rays.delete(piece)
    this.pictures.delete(piece)
  }

  private removeIndices(piece: number): void {
    const { table, meshes } = this.store
    if (table.count[piece]) meshes.get(table.mesh[piece]).remove(table.start[piece], table.count[piece])
    table.count[piece] = 0
  }

  clear(): void {
    const { table } = this.store
    this.queue.clear()
    if (!this.firsts.size) return
    for (const first of this.firsts.values()) table.release(first, table.span[first])
    for (const tree of this.trees.values()) tree.clear()
    this.firsts.clear()
    this.order.clear()
    this.blended.clear()
    this.details.clear()
    this.letters.clear()
    this.rays.clear()
    this.pictures.clear()
    this.icons.clear()
    this.noteAll()
  }

  // ----- how things look for the moment -----

  private forPieces(id: GeometryId, change: (piece: number) => void): void {
    const { table } = this.store
    const first = this.firsts.get(id)
    if (first === undefined) return
    const end = first + table.span[first]
    for (let piece = first; piece < end; piece++) change(piece)
  }

  private recolor(piece: number, color: number): void {
    const { table } = this.store
    if (table.getColor(piece) === color) return
    const wasBlended = this.blended.has(piece)
    table.setColor(piece, color)
    const isBlended = color >>> 24 < 255 || this.pictures.has(piece)
    if (isBlended) this.blended.add(piece)
    else this.blended.delete(piece)
    if (wasBlended || isBlended) this.erase(piece)
    else if (!this.changes.all)
      this.changes.recolor(piece, table.getLevel(piece), this.pieceBbox(piece), this.widthOf(piece))
    this.note()
  }

  private isFixed(piece: number): boolean {
    return this.store.table.source[piece] >= FIXED
  }

  setGeometryColor(id: GeometryId, color: string, opacity?: number): void {
    const { table, colors } = this.store
    const bytes = colors.bytes(color) & 0xffffff
    this.forPieces(id, (piece) => {
      if (this.isFixed(piece)) return
      const alpha = opacity === undefined ? table.own[piece] >>> 24 : alphaOf(opacity)
      this.recolor(piece, (bytes | (alpha << 24)) >>> 0)
    })
  }

  setGeometryOpacity(id: GeometryId, opacity: number, own = false): void {
    const { table } = this.store
    const alpha = alphaOf(opacity)
    this.forPieces(id, (piece) => {
      if (this.isFixed(piece)) return
      const withAlpha = (color: number) => ((color & 0xffffff) | (alpha << 24)) >>> 0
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
      if (table.isHidden(piece) === !visible) return
      table.setHidden(piece, !visible)
      this.erase(piece)
      this.note()
    })
  }

  setGeometryOrder(id: GeometryId, order: number): void {
    const { table } = this.store
    const first = this.firsts.get(id)
    if (first === undefined || table.order[first] === order) return
    this.order.remove(new Set([first]))
    table.order[first] = order
    const base = table.getLevel(first)
    this.forPieces(id, (piece) => table.setLevel(piece, table.getLevel(piece) - base))
    if (this.order.insert([first])) this.changes.all = true
    this.forPieces(id, (piece) => this.erase(piece))
    this.note()
  }

  getGeometryBbox(id: GeometryId): Bbox | undefined {
    let box = NO_BBOX
    this.forPieces(id, (piece) => {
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

  /** After a change of background: everything that isn't highlighted takes its colour there. */
  adaptColors(): void {
    const { table, colors } = this.store
    for (const piece of this.pieces()) {
      const color = colors.ofNumber(table.source[piece])
      if (color === undefined) continue
      const own = table.own[piece]
      const next = ((color & 0xffffff) | (own & 0xff000000)) >>> 0
      table.own[piece] = next
      if (table.getColor(piece) === own) table.setColor(piece, next)
    }
    this.noteAll()
  }

  rebuildLetters(): void {
    if (!this.letters.size) return
    for (const [piece, { leaf, at }] of this.letters) {
      for (let i = 0; i < leaf.pieces; i++) this.removeIndices(piece + i)
      this.next = piece
      leaf.build(this, at)
    }
    this.noteAll()
  }

  // ----- marks -----

  addIcon(icon: DbIcon): GeometryId | undefined {
    for (const other of this.icons.values()) if (isSameIcon(icon, other)) return undefined
    const geometry = this.store.drawIcon(icon)
    icon.meshId = geometry.id
    this.icons.set(geometry.id, icon)
    this.addGeometryToCache(geometry)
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
  weightAt(scale: number, resolution: number): number {
    return this.fixedWeight === undefined ? resolution : this.fixedWeight * scale
  }

  // ----- what depends on the view -----

  /** The kept picture shows everything. */
  drawn(): void {
    this.changes.done(this.blendedRuns().at(-1)?.level ?? -1)
    for (const tree of this.trees.values()) for (const mesh of tree.all) mesh.drawn = mesh.indexCount
  }

  get isEmpty(): boolean {
    return !this.firsts.size
  }

  /** The box of everything. */
  bbox(): Bbox {
    let box = NO_BBOX
    for (const tree of this.trees.values()) for (const mesh of tree.all) box = bboxUnion(box, mesh.bbox)
    return box
  }

  /** Cuts lines without end to what is seen. */
  cutRays(view: Bbox): void {
    if (!this.rays.size || (this.raysCutFor && bboxHolds(this.raysCutFor, view) && bboxHolds(view, this.raysCutFor)))
      return
    this.raysCutFor = view
    this.runs = undefined
    for (const { piece, ray, width } of this.rays.values()) {
      this.removeIndices(piece)
      this.put(addRays(this.shape, ray, width, view, this), piece)
    }
    this.tidy()
  }

  /** Meshes that reach into a box. */
  *meshesIn(kind: MeshKind, view: Bbox): Generator<Mesh> {
    for (const mesh of this.trees.get(kind)?.all ?? []) {
      if (mesh.indexCount > mesh.dead && bboxesMeet(mesh.bbox, view)) yield mesh
    }
  }

  /** Translucent pieces and pictures from bottom to top. */
  blendedRuns(): readonly BlendedRun[] {
    if (this.runs) return this.runs
    const { table, meshes } = this.store
    const runs: BlendedRun[] = []
    const pieces = Array.from(this.blended, (piece) => ({ piece, level: table.getLevel(piece) }))
    pieces.sort((a, b) => a.level - b.level || table.start[a.piece] - table.start[b.piece])
    for (const { piece, level } of pieces) {
      const count = table.count[piece]
      if (!count) continue
      const mesh = meshes.get(table.mesh[piece])
      const start = table.start[piece]
      const picture = this.pictures.get(piece)
      const last = runs.at(-1)
      if (last && !picture && !last.picture && last.mesh === mesh && last.start + last.count === start) {
        last.count += count
        last.level = level
      } else runs.push({ mesh, start, count, level, picture })
    }
    this.runs = runs
    return runs
  }

  get hasDetails(): boolean {
    return this.details.size > 0
  }

  /**
   * Builds details that can be told apart now and aren't there, until the time is up. Answers whether some are missing
   * still.
   */
  refine(view: Bbox, scale: number, deadline: number): boolean {
    const { table } = this.store
    for (const state of this.details.values()) {
      const { detail, standIn, parts, window } = state
      if (detail.scale > scale || !bboxesMeet(detail.bbox, view) || table.isHidden(standIn)) continue
      if (window && (bboxHolds(window, view) || bboxHolds(window, detail.bbox))) continue
      if (performance.now() >= deadline) return true
      const width = view.maxX - view.minX
      const height = view.maxY - view.minY
      state.window = {
        minX: view.minX - width / 2,
        minY: view.minY - height / 2,
        maxX: view.maxX + width / 2,
        maxY: view.maxY + height / 2,
      }
      let found = false
      for (let part = 0; part < parts; part++) {
        const piece = standIn + 1 + part
        this.removeIndices(piece)
        const shape = detail.build(part, state.window, this.shape)
        if (!shape) continue
        found = true
        this.put(shape, piece)
      }
      table.setSize(standIn, found ? zoomStep(detail.scale) : ALWAYS)
      this.erase(standIn)
      this.note()
    }
    return false
  }

  /** Lets go of details out of view. */
  forgetDetails(view: Bbox): void {
    for (const state of this.details.values()) {
      if (!state.window || bboxesMeet(state.detail.bbox, view)) continue
      for (let part = 0; part < state.parts; part++) this.removeIndices(state.standIn + 1 + part)
      this.store.table.setSize(state.standIn, ALWAYS)
      state.window = undefined
    }
  }
}

const isSameIcon = (a: DbIcon, b: DbIcon) =>
  a.type === b.type && a.position.x === b.position.x && a.position.y === b.position.y && a.rotate === b.rotate

/**
 * The leaves of a geometry from bottom to top. Entities of a block keep their order; the parts of one entity are sorted
 * by kind.
 */
function partsOf(geometry: GpuGeometry): Part[] {
  const parts: Part[] = []
  let entity = 0
  const visit = (one: GpuGeometry, at: Placement) => {
    if (one.isEntity) entity++
    if (one instanceof LeafGeometry) parts.push({ leaf: one, at, entity })
    else if (one instanceof GroupGeometry) {
      const clip = one.clip && (at.matrix ? transformClip(one.clip, at.matrix) : one.clip)
      const inner = {
        matrix: one.matrix && at.matrix ? Matrix.create(at.matrix).append(one.matrix) : (one.matrix ?? at.matrix),
        clips: clip ? [...at.clips, clip] : at.clips,
      }
      for (const child of one.children) visit(child, inner)
    }
    if (one.isEntity) entity++
  }
  visit(geometry, NOWHERE)
  return parts.sort((a, b) => a.entity - b.entity || a.leaf.rank - b.leaf.rank)
}
