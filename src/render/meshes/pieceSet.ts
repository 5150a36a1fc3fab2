import { bboxContain, boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, negate } from '#geometry/base/vec.ts'
import type { ColorBook, DashBook, GradientBook } from './lookBooks.ts'
import { Changes, NO_BBOX } from './changes.ts'
import { Details, type DetailState, movedBox, UNMOVED } from './details.ts'
import { bboxUnion } from '../clip.ts'
import { alphaOf } from '../color.ts'
import type { LeafGeometry } from '../geometry/gpuGeometry.ts'
import { PolygonTextGeometry } from '../geometry/polygonTextGeometry.ts'
import type { Detail, Look, PictureSource, PieceTarget, Placement, Ray } from '../geometry/target.ts'
import { TextGeometry } from '../geometry/textGeometry.ts'
import type { GlyphBook } from '../letters/letters.ts'
import { drawnKinds, type Mesh, type MeshKind, type Shape } from './mesh.ts'
import { type MeshList, MeshTree, type Prospect } from './meshTree.ts'
import { ALWAYS, type PieceTable, WIDTH_STEPS, widthSize, zoomStep } from './pieces.ts'
import { addRays, rayLetters } from '../lines/rays.ts'

/** Their pieces have theirs already. */
const LETTER_LOOK: Look = { color: '' }

/** Details out of view are let go when all meshes together hold more vertices than this. */
const MAX_DETAIL_VERTICES = 6_000_000
/** Curves are cut into at most 2 to this power times as many pieces as at first. */
const MAX_FINENESS = 4

/** What the containers of one canvas share. */
export interface Store {
  readonly table: PieceTable
  readonly meshes: MeshList
  readonly colors: ColorBook
  readonly dashes: DashBook
  readonly gradients: GradientBook
  glyphs?: GlyphBook
  readonly shape: Shape
  readonly spare: Shape
  /** From drawing units to screen pixels. */
  transform: Readonly<MatrixRecord>
  /** Grows with every change of a mesh. */
  version: number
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

/** The pieces of a container: the meshes that hold them, and what some of them need beside their vertices. */
export class PieceSet implements PieceTarget {
  readonly trees = new Map<MeshKind, MeshTree>()
  private drawnTrees: readonly MeshTree[] = []
  readonly blended = new Set<number>()
  private readonly rays = new Map<number, PlacedRay>()
  private readonly pictures = new Map<number, PictureSource>()
  private readonly details = new Details()
  /** Letters by their first piece: they are built again when a font arrives. */
  private readonly letters = new Map<number, { leaf: PolygonTextGeometry; at: Placement; moved: Point }>()
  /** The piece that is handed over next, and how far its geometry was moved since it was drawn. */
  private next = 0
  private moved: Readonly<Point> = UNMOVED
  /** Not for what is shown for a moment. */
  protected withStandIns = true
  private runs?: BlendedRun[]
  private raysCutFor?: Bbox
  /** While a long list is being drawn. */
  prospect?: Prospect

  /** Grows with every change. */
  version = 0
  /** The one that the canvas shows. */
  shownVersion = -1
  /** The one in the kept picture. */
  private keptVersion = -1
  readonly changes = new Changes()

  constructor(protected readonly store: Store) {}

  protected note(): void {
    this.version++
    this.meshesChanged()
  }

  /** Whatever was worked out of them no longer holds. */
  private meshesChanged(): void {
    this.store.version++
    this.runs = undefined
  }

  protected noteAll(): void {
    this.note()
    this.changes.all = true
  }

  /** The place of a piece must be drawn anew. */
  protected erase(piece: number): void {
    if (!this.changes.all) this.changes.erase(this.pieceBbox(piece), this.widthOf(piece))
  }

  protected pieceBbox(piece: number): Readonly<Bbox> {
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
  protected tidy(): void {
    for (const tree of this.trees.values()) if (tree.tidy()) this.meshesChanged()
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

  ramp(colors: readonly string[]): number {
    return this.store.gradients.number(colors)
  }

  /** The meshes that take in shapes of its kind. */
  private getTargetGeoObj({ kind }: Shape): MeshTree {
    let tree = this.trees.get(kind)
    if (!tree) {
      tree = new MeshTree(kind, this.store.meshes, this.store.table, () => this.prospect)
      this.trees.set(kind, tree)
      this.drawnTrees = drawnKinds.flatMap((one) => this.trees.get(one) ?? [])
    }
    return tree
  }

  private setLook({ color, originColor = color, opacity, fixColor }: Look, size: number): number {
    const { colors, table } = this.store
    const piece = this.next++
    const number = colors.number(originColor, fixColor)
    const shown = color === originColor ? colors.ofNumber(number) : undefined
    const bytes = (shown ?? colors.bytes(color, fixColor)) & 0xffffff
    const alpha = alphaOf(opacity)
    table.setLook(piece, (bytes | (alpha << 24)) >>> 0, number, size)
    if (alpha < 255) this.blended.add(piece)
    return piece
  }

  /** Takes what the shape holds into the meshes, in the colour of the piece. */
  private mergeTargetGeo(shape: Shape, piece: number): void {
    if (!shape.indexCount) return
    if (this.moved !== UNMOVED) shape.move(this.moved)
    const bbox = this.getTargetGeoObj(shape).addMesh(shape, piece)
    this.changes.add(bbox, this.widthOf(piece))
  }

  add(shape: Shape, look: Look, width = 1): void {
    const isWide = shape.kind === 'wide' || shape.kind === 'wideDash'
    this.mergeTargetGeo(shape, this.setLook(look, isWide ? widthSize(width) : 0))
  }

  addImageGeometry(shape: Shape, look: Look, picture: PictureSource): void {
    const piece = this.setLook(look, 0)
    this.mergeTargetGeo(shape, piece)
    this.pictures.set(piece, picture)
    this.blended.add(piece)
  }

  addRay(ray: Ray, look: Look, width: number): void {
    const piece = this.setLook(look, width > 1 ? widthSize(width) : 0)
    if (ray.lettered) for (let i = 0; i < 2; i++) this.setLook(look, 0)
    this.rays.set(piece, { piece, ray, width })
    this.raysCutFor = undefined
  }

  addSimpleGeometry(standIn: Shape, look: Look, parts: number, detail: Detail): void {
    const piece = this.pushCacheSimpleGeos(standIn, look)
    const step = zoomStep(1 / detail.displayLen)
    for (let i = 0; i < parts; i++) {
      const width = detail.widths?.[i] ?? 0
      this.setLook(look, width > 1 ? widthSize(width) : step)
    }
    if (standIn.indexCount) this.details.add({ standIn: piece, parts, detail, moved: this.moved, roundLen: 0 })
  }

  /** As long as there are no details their stand-in shows at every zoom. Answers its piece. */
  private pushCacheSimpleGeos(standIn: Shape, look: Look): number {
    const piece = this.setLook(look, ALWAYS)
    if (this.withStandIns) this.mergeTargetGeo(standIn, piece)
    return piece
  }

  // ----- building, changing, removing -----

  /** Builds the pieces of a leaf from `first` on. */
  protected build(leaf: LeafGeometry, at: Placement, level: number, first: number): void {
    if (leaf instanceof PolygonTextGeometry) this.letters.set(first, { leaf, at, moved: UNMOVED })
    this.next = first
    leaf.build(this, at)
    if (level) for (let piece = first; piece < this.next; piece++) this.store.table.setLevel(piece, level)
  }

  /** Shows a piece in a colour: red, green, blue and alpha in one number. */
  protected setBufferColor(piece: number, color: number): void {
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

  /** Whether lines of a hatch belong to it. */
  protected isHatch(piece: number): boolean {
    return this.details.has(piece) && !this.letters.has(piece)
  }

  protected isRay(piece: number): boolean {
    return this.rays.has(piece)
  }

  /** Meshes that were touched are put down with the way in their units. */
  protected movePiece(piece: number, offset: Readonly<Point>, steps: Map<Mesh, Point>): void {
    const { table, meshes } = this.store
    const count = table.count[piece]
    if (count) {
      const mesh = meshes.get(table.mesh[piece])
      let step = steps.get(mesh)
      if (!step) {
        step = mesh.stepFor(offset)
        steps.set(mesh, step)
      }
      mesh.move(table.start[piece], count, step)
    }
    this.details.move(piece, offset)
    const letters = this.letters.get(piece)
    if (letters) letters.moved = add(letters.moved, offset)
  }

  protected removePiece(piece: number): void {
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

  protected clearPieces(): void {
    for (const tree of this.trees.values()) tree.clear()
    for (const known of [this.blended, this.details, this.letters, this.rays, this.pictures]) known.clear()
    this.noteAll()
  }

  /** For one that was made for a single picture. */
  dispose(): void {
    for (const tree of this.trees.values()) tree.dispose()
  }

  rebuildLetters(): void {
    if (this.rays.size) {
      this.raysCutFor = undefined
      this.noteAll()
    }
    if (!this.letters.size) return
    for (const [piece, { leaf, at, moved }] of this.letters) {
      for (let i = 0; i < leaf.pieces; i++) this.removeIndices(piece + i)
      this.next = piece
      this.moved = moved
      leaf.build(this, at)
    }
    this.moved = UNMOVED
    this.noteAll()
  }

  // ----- what depends on the view -----

  /** The kept picture shows everything. */
  drawn(): void {
    if (this.version === this.keptVersion && !this.hasRays) return
    this.keptVersion = this.version
    this.changes.done(this.blendedRuns().at(-1)?.level ?? -1)
    for (const tree of this.trees.values()) for (const mesh of tree.all) mesh.drawn = mesh.indexCount
  }

  get isChanged(): boolean {
    return this.version !== this.shownVersion
  }

  /** The box of everything. */
  bbox(): Bbox {
    let box = NO_BBOX
    for (const tree of this.trees.values()) for (const mesh of tree.all) box = bboxUnion(box, mesh.bbox)
    return box
  }

  get hasRays(): boolean {
    return this.rays.size > 0
  }

  /** Cuts lines without end to what is seen. */
  cutRays(view: Bbox): void {
    if (this.raysCutFor && bboxContain(this.raysCutFor, view) && bboxContain(view, this.raysCutFor)) return
    this.raysCutFor = view
    this.meshesChanged()
    for (const { piece, ray, width } of this.rays.values()) {
      this.removeIndices(piece)
      this.mergeTargetGeo(addRays(this.shape, ray, width, view, this), piece)
      if (ray.lettered) this.letterRay(piece, ray, view)
    }
    this.tidy()
  }

  private letterRay(piece: number, ray: Ray, view: Bbox): void {
    for (const part of [1, 2]) this.removeIndices(piece + part)
    const letters = new TextGeometry(LETTER_LOOK, rayLetters(ray, view))
    this.mergeTargetGeo(letters.areas(this, ray, this.shape), piece + 1)
    this.mergeTargetGeo(letters.strokes(this, ray, this.shape), piece + 2)
  }

  /** What is drawn whole meshes at a time, in its order. */
  *drawnMeshes(): Generator<Mesh> {
    for (const { all } of this.drawnTrees) yield* all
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
   * After a change of the transform: builds details that can be told apart now and aren't there, until the time is up.
   * The view box is so many pixels wide and high. Answers whether some are missing still.
   */
  setGeometryEffectWhenTransform(
    seen: Bbox,
    width: number,
    height: number,
    deadline = Number.POSITIVE_INFINITY,
  ): boolean {
    const pixelSize = Math.max(seen.maxX - seen.minX, seen.maxY - seen.minY) / Math.max(width, height)
    if (this.store.meshes.vertexCount > MAX_DETAIL_VERTICES) this.forgetDetails(seen)
    for (const state of this.details.ofView(seen, pixelSize)) {
      const { detail, standIn, window, moved } = state
      const view = moved === UNMOVED ? seen : movedBox(seen, negate(moved))
      if (pixelSize > detail.displayLen) {
        // Wide lines don't hide by themselves where the stand-in shows.
        if (!window || !detail.widths?.some((width) => width > 1)) continue
        this.forgetDetail(state)
        this.changes.all = true
        continue
      }
      if (!boxesMeet(detail.bbox, view) || this.store.table.isHidden(standIn)) continue
      const isRound = pixelSize >= state.roundLen
      if (window && isRound && (bboxContain(window, view) || bboxContain(window, detail.bbox))) continue
      if (performance.now() >= deadline) return true
      if (this.letters.has(standIn)) this.zoomText(state, pixelSize)
      else this.setSimpleMeshVisible(state, view)
    }
    this.tidy()
    return false
  }

  /** Letters are built whole: from now on they are sharp wherever the view goes, and until it comes much nearer. */
  private zoomText(state: DetailState, pixelSize: number): void {
    const { bbox, roundLen = 0 } = state.detail
    const steps = Math.ceil(Math.log2(roundLen / pixelSize) / 2)
    const fineness = Math.max(0, Math.min(steps, MAX_FINENESS))
    state.roundLen = fineness < MAX_FINENESS ? roundLen / 4 ** fineness : 0
    this.buildDetail(state, bbox, fineness)
  }

  /** The lines of a hatch are built about the view only: all of them may be far too many. */
  private setSimpleMeshVisible(state: DetailState, view: Bbox): void {
    const width = view.maxX - view.minX
    const height = view.maxY - view.minY
    this.buildDetail(state, {
      minX: view.minX - width / 2,
      minY: view.minY - height / 2,
      maxX: view.maxX + width / 2,
      maxY: view.maxY + height / 2,
    })
  }

  /** From now on the stand-in shows only where details can't be told apart. */
  private buildDetail(state: DetailState, window: Bbox, fineness = 0): void {
    const { detail, standIn, parts, moved } = state
    this.details.setWindow(standIn, window)
    let found = false
    for (let part = 0; part < parts; part++) {
      const piece = standIn + 1 + part
      this.removeIndices(piece)
      const shape = detail.build(part, window, this.shape, fineness)
      if (!shape) continue
      found = true
      this.moved = moved
      this.mergeTargetGeo(shape, piece)
      this.moved = UNMOVED
    }
    this.store.table.setSize(standIn, found ? zoomStep(1 / detail.displayLen) : ALWAYS)
    this.erase(standIn)
    this.note()
  }

  /** Lets go of details out of view. */
  private forgetDetails(view: Bbox): void {
    for (const state of this.details.built()) {
      if (!boxesMeet(movedBox(state.detail.bbox, state.moved), view)) this.forgetDetail(state)
    }
  }

  private forgetDetail(state: DetailState): void {
    if (!state.window) return
    for (let part = 0; part < state.parts; part++) this.removeIndices(state.standIn + 1 + part)
    this.store.table.setSize(state.standIn, ALWAYS)
    this.details.setWindow(state.standIn, undefined)
    this.note()
  }
}
