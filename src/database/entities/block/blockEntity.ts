import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type {
  DbEntity,
  GripPoint,
  IntersectOptions,
  OsnapPoint,
  ParentStyle,
  SelectPoint,
} from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { toRadian, turnedDegrees } from '#geometry/base/angle.ts'
import { isDefaultBbox, mergeExtents, transformBbox } from '#geometry/base/bboxMath.ts'
import { dashesFor } from '#database/core/tables/lineTypes.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { convexHull } from '#geometry/polygon/polygonMath.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { mirroring, moving, scaling, turning } from '../base/motions.ts'
import { type BlockContent, contentOf, optionsInside } from './content.ts'
import { cloneBlockEntities, freedEntities, placedEntities } from './copies.ts'
import { contentMeetsRect, hatchPieces, meetsRect, meetsThrough } from './hits.ts'
import { combined, isIdentity, mirroredPlacement, type Placement, placementMatrix, placementOf } from './placement.ts'
import { checkBlockSimilar } from './similar.ts'
import { getBlockEntitiesOsnapPoints, getExtractEntitiesOsnapPoints, pointsToMinDistRes } from './snap.ts'
import { type BlockEntityAttrs, DbWithBlock } from './withBlock.ts'

export type { BlockEntityAttrs, EntitySource } from './withBlock.ts'

const DEFAULT_RATIO = 100

/**
 * An entity whose look is a block that it generates from its own record. It places that block like a reference, and may
 * own entities beside it that stand in the drawing's coordinates.
 */
export abstract class DbBaseBlockEntity<A extends BlockEntityAttrs = BlockEntityAttrs> extends DbWithBlock<A> {
  // ----- what a class may add -----

  /** Whether the format painter puts new entities of this kind in place of the target, as pipes do with lines. */
  formatNeedDeleteTarget(_target: DbEntity): boolean {
    return false
  }
  specialFormat(_target: DbEntity): DbEntity[] {
    return []
  }

  // ----- content in place -----

  getTransformMatrix(): Matrix {
    return placementMatrix(this.attrs)
  }
  /** From the block's own frame to the drawing. */
  get transform(): Matrix {
    return this.getTransformMatrix()
  }

  /** The block's entities where they are seen, then the own ones. */
  entities(): DbEntity[] {
    const known = this.getCache<DbEntity[]>('placed')
    if (known) return [...known, ...this.childEntities()]
    const placed = placedEntities(this.blockContent(), this.getTransformMatrix())
    this.setCache('placed', placed)
    return [...placed, ...this.childEntities()]
  }
  getAllEntities(): DbEntity[] {
    return this.entities()
  }

  /** What is drawn, picked and measured: without copies where the block stands as it was made. */
  protected shown(): DbEntity[] {
    return isIdentity(this.getTransformMatrix()) ? [...this.blockContent(), ...this.childEntities()] : this.entities()
  }

  getChildrenSize(): number {
    return this.blockContent().length + this.childEntities().length
  }

  /** Of a symbol or a named block, which is drawn once for all who show it and searched where it is. */
  private get sharedContent(): BlockContent | undefined {
    const block = this.definition
    return block && !block.attrs.anonymous ? contentOf(block) : undefined
  }

  // ----- drawing and hits -----

  /** Its lines are made anew each time, and have the dashes that lines of the plan are drawn with. */
  override getRenderStyle(): ParentStyle {
    const { drawing, attrs, parent } = this
    const ratio = parent?.typeName === ObjectNameEnum.Layout ? 1 : drawing.systemVariable.drawingRatio || 1
    return { ...super.getRenderStyle(), lineTypeScale: attrs.lineTypeScale || dashesFor(drawing, ratio) }
  }

  /** All that the entity shows, or some of it, in the entity's own look. */
  drawChildEntities(
    renderer: EntityRenderer,
    options: RenderOptions,
    style?: DrawStyle,
    children: readonly DbEntity[] = this.shown(),
  ): RenderGeometry[] {
    const parentStyle = this.getRenderStyle()
    return children.flatMap((child) => {
      child.setParentStyle(parentStyle)
      child.setTempDisplay(undefined)
      return child.display ? [child.draw(renderer, options, style)] : []
    })
  }

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const { sharedContent, attrs } = this
    if (!sharedContent) return renderer.drawSubGeometries(this.drawChildEntities(renderer, options, style))
    const key = sharedContent.drawn(renderer, optionsInside(options, attrs), this.getRenderStyle())
    return renderer.newBlockGeometry(key, attrs, this.drawChildEntities(renderer, options, style, this.childEntities()))
  }

  override calculateBbox(): Bbox {
    const { x, y } = this.attrs.position
    const { sharedContent } = this
    const inner = sharedContent && !isDefaultBbox(sharedContent.bbox())
    const own = sharedContent ? this.childEntities() : this.shown()
    const boxes = own.filter((entity) => entity.display).map((entity) => entity.bbox())
    if (inner) boxes.push(transformBbox(sharedContent.bbox(), this.getTransformMatrix()))
    return mergeExtents(boxes, { minX: x, minY: y, maxX: x, maxY: y })
  }

  override polygonBorder(): Point[] {
    const known = this.getCache<Point[]>('border')
    if (known) return known
    const matrix = this.getTransformMatrix()
    const points = this.blockContent().flatMap((entity) => entity.polygonBorder().map((p) => transform(p, matrix)))
    return this.setCache('border', convexHull(points)) ?? []
  }

  override isIntersectedWith(rect: Rect): boolean {
    const { sharedContent } = this
    if (!sharedContent) return this.shown().some((entity) => meetsRect(entity, rect))
    return (
      this.childEntities().some((entity) => meetsRect(entity, rect)) ||
      contentMeetsRect(sharedContent, this.getTransformMatrix(), rect, this.getRenderStyle())
    )
  }
  /** Under the matrix of a block that stretches its content: pieces can follow it that the whole can't. */
  isSeenIn(rect: Rect, tf: MatrixRecord): boolean | undefined {
    return this.shown().some((entity) => entity.display && meetsThrough(entity, tf, rect))
  }
  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    return this.shown().some((entity) => entity.display && entity.isIntersectedWithPolyline(polyline))
  }

  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    return this.shown().flatMap((entity) => entity.intersectWith(other, options))
  }

  override getHatchGeo(viewBox?: Bbox): GeoCurve[] {
    return this.getHatchGeoObject(viewBox).map(({ geo }) => geo)
  }
  override getHatchGeoObject(viewBox?: Bbox): CurveRecord[] {
    const pieces = this.display ? hatchPieces(this.shown(), viewBox) : []
    return this.isLettering ? pieces.map(({ geo }) => ({ id: this.selId, geo })) : pieces
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number, startPos?: Point): OsnapPoint[] {
    if (mode === OsnapEnum.insert) return pointsToMinDistRes([this.attrs.position], pos)
    const { sharedContent } = this
    if (!sharedContent) return getExtractEntitiesOsnapPoints(this.shown(), mode, pos, tol, startPos)
    const scale = Math.min(Math.abs(this.attrs.sx), Math.abs(this.attrs.sy))
    return [
      ...getExtractEntitiesOsnapPoints(this.childEntities(), mode, pos, tol, startPos),
      ...getBlockEntitiesOsnapPoints(sharedContent.owner, this.getTransformMatrix(), scale, mode, pos, tol, startPos),
    ]
  }

  getTextsBySearch(text: string): Record<string, unknown>[] {
    // Copies in place of all that the block shows would take longer than the search.
    const mayHold = (entity: Searched) => entity.getTextsBySearch !== undefined
    const placed =
      this.getCache<DbEntity[]>('placed') ??
      placedEntities(this.blockContent().filter(mayHold), this.getTransformMatrix())
    return [...placed, ...this.childEntities()].flatMap((entity) => {
      const found = (entity as Searched).getTextsBySearch?.(text) ?? []
      return found.map((hit) => ({ ...hit, canEdit: false, objectId: this.selId, objectType: 'dimension' }))
    })
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const { x, y } = this.attrs.position
    return [{ x, y }]
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, _originEntity?: DbEntity): void {
    const grip = this.getGripPoints()[index]
    if (grip) this.translate(sub(newPos, grip))
  }

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.getGripPoints().flatMap(({ x, y }, index) =>
      !rect || GeoPoint.isPointInRect({ x, y }, rect) ? [{ index, point: { x, y } }] : [],
    )
  }

  // ----- moving -----

  /** Every movement ends here. A class that keeps its place elsewhere takes the transform in place of the placement. */
  protected writePlacement(place: Partial<Placement>, _tf: () => MatrixRecord, skipChangedKeys?: boolean): void {
    this.replaceAttrs({ ...this.attrs, ...place }, skipChangedKeys)
  }

  override translate(offset: Point): void {
    this.eachChild((child) => child.translate?.(offset))
    this.writePlacement({ position: add(this.attrs.position, offset) }, () => moving(offset))
  }

  /** About the origin when no base point is given. */
  override rotate(angle: number, base?: Point): void {
    const tf = turning(angle, base)
    const { position, rotate } = this.attrs
    this.eachChild((child) => child.rotate?.(angle, base))
    this.writePlacement({ position: transform(position, tf), rotate: turnedDegrees(rotate, angle) }, () => tf)
  }

  override scale(basePoint: Point, factor: number): void {
    const { position, sx, sy } = this.attrs
    this.eachChild((child) => child.scale?.(basePoint, factor))
    const tf = scaling(basePoint, factor)
    this.writePlacement({ position: transform(position, tf), sx: sx * factor, sy: sy * factor }, () => tf)
  }

  override mirror(p1: Point, p2: Point): void {
    this.eachChild((child) => {
      if (child.typeName !== ObjectNameEnum.Annotation) return child.mirror?.(p1, p2)
      // Writing stays as it reads.
      const position = transform(child.attrs.position, mirroring(p1, p2))
      child.replaceAttrs({ ...child.attrs, position })
    })
    this.writePlacement(mirroredPlacement(this.attrs, p1, p2), () => mirroring(p1, p2))
  }

  protected placementAfter(tf: MatrixRecord): Placement {
    return placementOf(combined(tf, this.getTransformMatrix()), this.attrs.sy)
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    this.eachChild((child) => child.transformBy(tf, skipChangedKeys))
    this.writePlacement(this.placementAfter(tf), () => tf, skipChangedKeys)
  }

  /** A class may keep its place in its parameters and leave `position` alone: then the content itself has to move. */
  override translateByTfMatrix(offset: Point): void {
    const { position } = this.attrs
    super.translateByTfMatrix(offset)
    if (!samePoint(position, this.attrs.position, 0) || (!offset.x && !offset.y)) return
    this.moveContent(offset)
  }

  drawingRatioChange(ratio: number): void {
    const { customedProps, sx, sy } = this.attrs
    if (!customedProps || !(ratio > 0)) return
    const factor = ratio / (customedProps.drawingRatio || DEFAULT_RATIO)
    const props = { ...customedProps, drawingRatio: ratio }
    this.replaceAttrs({ ...this.attrs, sx: sx * factor, sy: sy * factor, customedProps: props })
  }

  // ----- copies and pieces -----

  /** Down to the entities that show no block themselves. */
  deepExplodeModel(tf?: MatrixRecord): DbEntity[] {
    const matrix = tf ? combined(tf, this.getTransformMatrix()) : this.getTransformMatrix()
    const inner = this.blockContent().flatMap((entity) =>
      entity instanceof DbBaseBlockEntity ? entity.deepExplodeModel(matrix) : placedEntities([entity], matrix),
    )
    return [...inner, ...this.childEntities().map((child) => cloneBlockEntities(child, false, tf))]
  }

  override explodeModel(): DbEntity[] {
    return freedEntities(this.entities(), this)
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
    const other = target as DbBaseBlockEntity
    const place = tf ? transform(other.attrs.position, tf) : other.attrs.position
    if (!samePoint(this.attrs.position, place, tol)) return false
    const [own, its] = [this.attrs, other.attrs]
    if (own.symbolId && own.symbolId === its.symbolId) return true
    if (own.extractId && own.extractId === its.extractId) return true
    if (Boolean(own.symbolId) !== Boolean(its.symbolId)) return false
    const [first, second] = [this.blockContent(), other.blockContent()]
    return first.length === second.length && checkBlockSimilar(first, second, undefined, tol)
  }

  // ----- properties -----

  override setProperty(key: string, value: unknown): void {
    const { position, rotate } = this.attrs
    const number = Number(value)
    // What the entity owns beside its block goes with it.
    if (key === 'rotate') this.rotate(toRadian(number - rotate), position)
    else if (key === 'position.x') this.translate({ x: number - position.x, y: 0 })
    else if (key === 'position.y') this.translate({ x: 0, y: number - position.y })
    else super.setProperty(key, value)
  }
}

type Searched = DbEntity & { getTextsBySearch?(text: string): Record<string, unknown>[] }
