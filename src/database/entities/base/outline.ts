/*
 * Gives closed outlines of straight sides their measuring, drawing, snapping and editing, all
 * derived from the corner list that a subclass supplies through getEndPoints. Two forms of that
 * list feed the methods: a point run that repeats the first corner at its end, and cached polyline
 * items, one per side. Breaking and chamfering build a temporary polyline from the items, let it
 * do the work, and then translate the answer so that it speaks of this entity again. Callers
 * therefore have to see this entity, not the temporary polyline, wherever a result names its
 * source.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs, ExplodedPart, OsnapPoint } from '#database/core/objects/entity.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import type { Perpendicular } from '#geometry/curve/curve.ts'
import type { EntityFilletResult } from '#geometry/fillet/entities.ts'
import { footOnLine, isOnSegment } from '#geometry/line/lineMath.ts'
import { polygonArea } from '#geometry/polygon/polygonMath.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { isOnItems, pointParam } from '#geometry/polyline/params.ts'
import { itemPointAt } from '#geometry/polyline/segments.ts'
import type { Bbox, Point, PolylineItem, SnapResult } from '#geometry/base/types.ts'
import { distance, midPoint } from '#geometry/base/vec.ts'
import { stepsAlong } from './along.ts'
import { type CurveGeometry, DbCurve } from './curve.ts'
import type { ChamferItem } from './fillet.ts'
import { lineRecord } from '../line/edit.ts'
import { pointsAtLengths, trimmedStretch } from '../polyline/edit.ts'
import type { DbPolyline } from '../polyline/polyline.ts'
import type { ParallelReference } from './snapResults.ts'
import { nearestFoot, parallelSide } from './straight.ts'

/** A snap to an outline names the corner or the side that it found. */
export type OutlineSnap = SnapResult & { minIndex: number }

/**
 * The nearest corner or foot on a side. `run` ends where it began; `corners` are compared first. Of equally near ones the
 * last counts, so that a side is preferred to its corner.
 */
export function nearestOnRun(corners: readonly Point[], run: readonly Point[], pos: Point): OutlineSnap | undefined {
  let best: OutlineSnap | undefined
  const compare = (p: Point, minIndex: number) => {
    const minDist = distance(p, pos)
    // With <= a later candidate replaces an equally near one. In a closed run the first corner
    // stands again at the end, so for corners (0,0), (4,0), (4,3), (0,3) and a pointer at (-1,-1)
    // the result is (0,0) with minIndex 4, not 0.
    if (!best || minDist <= best.minDist) best = { snapPos: { x: p.x, y: p.y }, minDist, minIndex }
  }
  corners.forEach(compare)
  // From here minIndex counts sides, where side i runs from run[i] to run[i + 1]; the result
  // doesn't tell whether its index means a corner or a side.
  for (let i = 0; i + 1 < run.length; i++) {
    const foot = footOnLine(run[i], run[i + 1], pos)
    // The foot is taken on the endless line, so one that falls outside the side is dropped and the
    // corners compared before stand in for it.
    if (isOnSegment(run[i], run[i + 1], foot)) compare(foot, i)
  }
  return best
}

/**
 * The base of rectangles and polygons: closed outlines of straight sides. What they have in common with polylines they
 * leave to the polyline of their outline.
 */
export abstract class DbBasePolyline<
  A extends EntityAttrs = EntityAttrs,
  G extends CurveGeometry = CurveGeometry,
> extends DbCurve<A, G> {
  /** Each corner once. */
  abstract override getEndPoints(): Point[]

  override closed(): boolean {
    return true
  }
  override getTessellationPoints(): Point[] {
    const corners = this.getEndPoints()
    // Four corners give five points, and no corners give an empty run rather than one holding
    // undefined. The first and last entries are the same object.
    return corners.length ? [...corners, corners[0]] : []
  }
  protected drawnPoints(): Point[] {
    return this.getTessellationPoints()
  }
  override getMidPoints(): Point[] {
    const run = this.getTessellationPoints()
    // Because slice(1) shifts the list by one, run[i] is the start of the side that finishes at
    // `end`. The closing side is included, as the run returns to its first corner.
    return run.slice(1).map((end, i) => midPoint(run[i], end))
  }
  override getArea(): number {
    return polygonArea(this.getEndPoints())
  }
  override getLength(): number {
    const run = this.getTessellationPoints()
    return run.slice(1).reduce((sum, end, i) => sum + distance(run[i], end), 0)
  }
  override isPtOnCurve(point: Point | undefined): boolean {
    return !!point && isOnItems(this.sides(), point)
  }

  /** Every side begins its dashes afresh. */
  override draw(renderer: EntityRenderer, _options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const run = this.getTessellationPoints()
    const look = this.getDrawStyle(style)
    if (run.length < 2) return renderer.drawSubGeometries([])
    // Without shapes in the linetype there are no dashes to restart, so one call draws the whole
    // run.
    if (!look.lineType?.shapeItems.length) return renderer.drawPoints(run, look)
    return renderer.drawSubGeometries(run.slice(1).map((end, i) => renderer.drawPoints([run[i], end], look)))
  }

  private sides(): PolylineItem[] {
    // The cached list goes to polylines and to parameter lookups alike, so treat it as read-only.
    return this.getCache<PolylineItem[]>('items') ?? (this.setCache('items', this.makeSides()) as PolylineItem[])
  }
  private makeSides(): PolylineItem[] {
    const corners = this.getEndPoints()
    return corners.length ? itemsThrough(corners, true) : []
  }
  override toPolylineItem(): PolylineItem[] {
    return this.sides()
  }
  toPolyline(): DbPolyline {
    // Built anew at each call, with the style and parent of this entity but not its identifiers.
    return this._drawing.createTempEntity<DbPolyline>(ObjectNameEnum.PolylinePlus, {
      ...this.inheritedAttrs(),
      closed: true,
      dataArray: this.sides(),
    })
  }

  // ----- snapping -----

  protected nearest(pos: Point): OutlineSnap | undefined {
    const run = this.getTessellationPoints()
    return nearestOnRun(run, run, pos)
  }

  override getNearest(pos: Point, tol: number): SnapResult | undefined {
    const nearest = this.nearest(pos)
    // The limit is strict, unlike in the base class: a point exactly `tol` away is not found, and
    // a tolerance of zero finds nothing.
    return nearest && nearest.minDist < tol ? nearest : undefined
  }

  /** The perpendicular from `startPos` on the side under the pointer. */
  override getPerpendicular(startPos: Point, pos: Point, tol: number): OsnapPoint | undefined {
    const nearest = this.getNearest(pos, tol)
    const run = this.getTessellationPoints()
    // The index is that of the side's end point, hence i > 0 here and run[side - 1] below. At a
    // corner shared by two sides the earlier one in the run is taken.
    const side = nearest ? run.findIndex((end, i) => i > 0 && isOnSegment(run[i - 1], end, nearest.snapPos)) : -1
    if (!nearest || side < 0) return undefined
    // The foot may lie beyond the side. For the side (0,0) to (4,0), a start at (6,5) and a
    // pointer at (3,0.2), it is (6,0), 3 away from the point under the pointer; with a tolerance
    // of 1 that 3 is returned as minDist. A start at (3.5,5) gives a foot only 0.5 away, so
    // minDist is 0.2.
    const snapPos = footOnLine(run[side - 1], run[side], startPos)
    const away = distance(snapPos, nearest.snapPos)
    // A foot under the pointer counts like the point under the pointer.
    return { snapPos, minDist: away < tol ? nearest.minDist : away }
  }

  override getParallelPoint(pos: Point, tol: number): ParallelReference | undefined {
    return parallelSide(this.getTessellationPoints(), pos, tol)
  }

  override getPerpendicularPointAndExtendLine(point: Point): Perpendicular {
    return nearestFoot(this.sides(), point)
  }

  // ----- along the outline -----

  override getParamAtPoint(point: Point | undefined): number | undefined {
    return point && pointParam(this.sides(), point)
  }

  override getPointAtParam(param: number): Point | undefined {
    const sides = this.sides()
    // Written as a negated range so that NaN is refused as well.
    if (!(param >= 0 && param <= sides.length) || !sides.length) return undefined
    // The end parameter has no side of its own: it means the starting corner again, returned as a
    // copy so that the cached item isn't handed out.
    if (param === sides.length) return { ...sides[0].startPoint }
    // The whole part picks the side and the rest is the position on it: 2.25 is a quarter along
    // the third side.
    const index = Math.floor(param)
    return itemPointAt(sides[index], param - index)
  }

  override getEqualDistancePoints(step: number): Point[] {
    return pointsAtLengths(this.sides(), stepsAlong(step, this.getLength(), true))
  }

  // ----- pieces -----

  protected linesAlong(run: readonly Point[]): ExplodedPart[] {
    return run.slice(1).map((end, i) => ({ typeName: ObjectNameEnum.Line, attributes: lineRecord(run[i], end) }))
  }
  override explode(): ExplodedPart[] {
    return this.linesAlong(this.getTessellationPoints())
  }
  override explodeModel(): DbEntity[] {
    const style = this.inheritedAttrs()
    // Unlike the bare parts of `explode`, these are entities that carry the style and parent of
    // the outline.
    return this.linesAlong(this.getTessellationPoints()).map(({ typeName, attributes }) =>
      this._drawing.createNormalEntity(typeName, { ...style, ...attributes }),
    )
  }
  override getExplodesToSnap(): ExplodedPart[] {
    return this.explode()
  }

  override getBreakCurves(pos1: Point, pos2: Point): DbEntity[] {
    const outline = this.toPolyline()
    return outline.getBreakCurves(pos1, pos2).map((piece) => (piece === outline ? this : piece))
  }

  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    if (points.length < 2) return undefined
    // An empty stretch means that the points gave no part of the outline.
    const stretch = trimmedStretch(this.sides(), points)
    // Points beside the outline are shown as they are.
    const dataArray = stretch.length ? stretch : itemsThrough(points)
    return this._drawing.createPreviewEntity(ObjectNameEnum.PolylinePlus, {
      ...this.inheritedAttrs(),
      closed: false,
      dataArray,
    })
  }

  // ----- fillet and chamfer -----

  /** All corners at once. */
  getPolylineCurveChamferResult(radius: number, options?: Record<string, unknown>): EntityFilletResult {
    return this.modifyRectResult(this.toPolyline().getPolylineCurveChamferResult(radius, options), options)
  }

  override getCurveChamferResult(
    curve: DbCurve,
    firstPos: Point,
    secondPos: Point,
    radius: number,
    options?: Record<string, unknown>,
    _viewBbox?: Bbox,
  ): EntityFilletResult {
    const result = this.toPolyline().getCurveChamferResult(curve, firstPos, secondPos, radius, options)
    // Two sides of the same outline may be picked; then there is no other curve to remove, and
    // this one is listed just once.
    return this.modifyRectResult(result, options, curve === this ? undefined : curve)
  }

  /** With a corner less it is no rectangle or polygon any more: a polyline takes its place, and that of the other curve. */
  private modifyRectResult(
    result: EntityFilletResult,
    options: Record<string, unknown> | undefined,
    other?: DbCurve,
  ): EntityFilletResult {
    const [update] = result.updateEnts
    // Without trimming, or when nothing was updated, this entity keeps its shape and the result
    // passes unchanged.
    if (options?.trim === false || !update) return result
    const record = ({ typeName, attrs }: DbEntity) => ({ typeName, ...attrs })
    // The updated polyline is only temporary, so it is moved to the entities to create, while the
    // picked ones are destroyed. Index 1 is this entity and 2 the other curve; swapChamferIndexes
    // exchanges them when the outline was the second pick.
    return {
      ...result,
      updateEnts: [],
      createEnts: [{ index: -1, ent: update.ent }],
      destroyEnts: [{ index: 1, ent: record(this) }, ...(other ? [{ index: 2, ent: record(other) }] : [])],
    }
  }

  override getChamferPreviewEntity(): ChamferItem[] {
    // The segments come from the temporary polyline, so `parent` is set to this entity for a pick
    // to lead back here.
    return this.toPolyline()
      .getChamferPreviewEntity()
      .map(({ entity }) => ({ entity, parent: this }))
  }
}
