/*
 * Keeps a segment as four numbers and answers the questions of snapping, grips, trimming,
 * extending and the property palette from them. Geometry is made anew from the record when it is
 * needed, so there is no cached shape to go stale after a change. Methods that change the line
 * hand a complete new record to `replaceAttrs`, or go through `translate` for the middle grip.
 * Extending takes two steps: `getExtendTwoPoints` finds the new ends without touching the line,
 * and `getExtendCurve` then applies them.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { EXTEND_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity, EntityAttrs, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { OnCurveOptions } from '#geometry/curve/curve.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { footOnLine, nearestOnSegment } from '#geometry/line/lineMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Bbox, LineRecord, MatrixRecord, Point, PolylineItem, Rect, SnapResult } from '#geometry/base/types.ts'
import { add, distance, lerp, midPoint, side, sub, transform } from '#geometry/base/vec.ts'
import { stepsAlong } from '../base/along.ts'
import { DbCurve } from '../base/curve.ts'
import { type IntersectionCache, pointsToReach } from '../base/extend.ts'
import { angleItem, pointItems, shapeGroup, sizeItem } from '../base/propertyRows.ts'
import type { ExtensionPoint, ParallelReference } from '../base/snapResults.ts'
import { extensionFrom, footOn, parallelSide } from '../base/straight.ts'
import { editedEnd, get2LinePt, lineRecord, withEnds } from './edit.ts'

export interface LineAttrs extends EntityAttrs, LineRecord {}

/** A segment between two points. */
export class DbLine extends DbCurve<LineAttrs, GeoLine> {
  static override readonly typeName: string = ObjectNameEnum.Line
  static override readonly drawingAttributeName: string = 'lines'

  /** Whether the line lies on one straight line with both others. */
  static isCollinear(others: readonly [DbLine, DbLine], line: DbLine): boolean {
    // Each of the others is compared with `line`, not with the other one.
    return others.every((other) => GeoLine.isCollinear(other.toGeo(), line.toGeo()))
  }

  protected makeGeo(): GeoLine {
    return GeoLine.toGeo(this.attrs)
  }
  /** Cheaper to make than to keep. */
  override toGeo(): GeoLine {
    return this.makeGeo()
  }

  start(): Point {
    return { x: this.attrs.x1, y: this.attrs.y1 }
  }
  end(): Point {
    return { x: this.attrs.x2, y: this.attrs.y2 }
  }
  override center(): Point {
    return midPoint(this.start(), this.end())
  }
  mid(): Point {
    return this.center()
  }
  override getEndPoints(): Point[] {
    return [this.start(), this.end()]
  }
  override getMidPoints(): Point[] {
    return [this.center()]
  }
  override getTessellationPoints(): Point[] {
    return this.getEndPoints()
  }
  /**
   * Two points describe a segment completely, so drawing, tessellation and border all use the
   * ends.
   */
  protected drawnPoints(): Point[] {
    return this.getEndPoints()
  }
  protected override makeBorder(): Point[] {
    return this.getEndPoints()
  }
  /** The same holds for its box. */
  override bbox(): Bbox {
    return this.calculateBbox()
  }
  override calculateBbox(): Bbox {
    const { x1, y1, x2, y2 } = this.attrs
    return { minX: Math.min(x1, x2), minY: Math.min(y1, y2), maxX: Math.max(x1, x2), maxY: Math.max(y1, y2) }
  }

  /**
   * The ends are enough, since an affine transformation keeps a straight line straight. Start and
   * end keep their roles, also in a mirrored line.
   */
  protected transformed(tf: MatrixRecord): LineRecord {
    return lineRecord(transform(this.start(), tf), transform(this.end(), tf))
  }

  // ----- snapping -----

  /** With `options.extend` also beyond the ends. */
  override getNearest(pos: Point, tol: number, options?: OnCurveOptions & Record<string, unknown>) {
    // `footOnLine` treats the line as endless, whereas `nearestOnSegment` stops at the ends. For a
    // line from 0 to 10 and a pointer at (12, 1) they give 12 and 10.
    const find = options?.extend ? footOnLine : nearestOnSegment
    const snapPos = find(this.start(), this.end(), pos)
    const minDist = distance(snapPos, pos)
    // A distance equal to the tolerance still counts.
    return minDist <= tol ? ({ snapPos, minDist } satisfies SnapResult) : undefined
  }

  /** With the flag only while the pointer is on the line. */
  override getPerpendicular(startPos: Point, pos: Point, tol: number, flag = true): OsnapPoint | undefined {
    // `pos` decides whether the line is meant at all, and the foot itself is dropped from
    // `startPos`. That foot may lie beyond the ends.
    if (flag && !this.getNearest(pos, tol)) return undefined
    return footOn(this.start(), this.end(), startPos, pos)
  }

  override getExtensionWithStartPoints(pos: Point, tol: number, startPoints: Point[]): ExtensionPoint | undefined {
    const [a, b] = this.getEndPoints()
    // The first start point that gives an extension wins, even if a later one would be nearer, so
    // the order of `startPoints` matters.
    for (const from of startPoints) {
      const found = extensionFrom(a, b, from, pos, tol)
      if (found) return found
    }
    return undefined
  }

  override getParallelPoint(pos: Point, tol: number): ParallelReference | undefined {
    return parallelSide(this.getEndPoints(), pos, tol)
  }

  /** Left of the line or on it. */
  override isPointOutside(pos: Point): boolean {
    return side(this.start(), this.end(), pos) >= 0
  }

  // ----- grips and stretching -----

  override getGripPoints(): Point[] {
    return [this.start(), this.center(), this.end()]
  }

  /**
   * Grip 1 is the middle and moves the whole line by its distance to the new place. The others
   * replace one end, and any other number changes nothing.
   */
  override moveGripPointsAt(index: number, { x, y }: Point): void {
    const { attrs } = this
    if (index === 0) this.replaceAttrs({ ...attrs, x1: x, y1: y })
    if (index === 1) this.translate(sub({ x, y }, this.center()))
    if (index === 2) this.replaceAttrs({ ...attrs, x2: x, y2: y })
  }

  /** From the place of the dragged end; with fields at the cursor, which show the new length, from the other end. */
  override getStartGripPoint(index: number, origin: DbEntity, isDynamic: boolean): Point | undefined {
    if (index === 1) return undefined
    const [start, end] = (origin as DbLine).getEndPoints()
    // For grip 0 this gives the end when `isDynamic` is set and the start otherwise; for grip 2 it
    // is the other way round. The ends come from `origin`, not from this line.
    return (index === 0) === isDynamic ? end : start
  }

  /** Numbered 1 for the start and 2 for the end, other than the grips. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    // `pointsInside` counts from 0. Adding 1 gives the numbers that `updateStretchModel` expects,
    // so the two have to change together.
    return this.pointsInside(rect, this.getEndPoints()).map(({ index, point }) => ({ index: index + 1, point }))
  }

  override updateStretchModel(points: readonly { index: number }[], offset: Point): void {
    // An end whose number is not in the list keeps its place. With both numbers in the list the
    // line moves without changing its length or direction.
    const moved = (index: number, p: Point) => (points.some((s) => s.index === index) ? add(p, offset) : p)
    this.replaceAttrs({ ...this.attrs, ...lineRecord(moved(1, this.start()), moved(2, this.end())) })
  }

  // ----- along the line -----

  override getPointAtParam(param: number): Point | undefined {
    // Parameters run from 0 at the start to 1 at the end, both included. Outside of them there is
    // no point, not the nearest end.
    return param >= 0 && param <= 1 ? lerp(this.start(), this.end(), param) : undefined
  }

  override getParamAtPoint(point: Point): number | undefined {
    // The check comes first because `pointParam` is only meant to answer here for points on the
    // line.
    return this.isPtOnCurve(point) ? this.toGeo().pointParam(point) : undefined
  }

  override getEqualDistancePoints(step: number): Point[] {
    const length = this.getLength()
    // Distances from the start become parameters: a step of 3 on a length of 10 puts its first
    // point at 0.3.
    return stepsAlong(step, length).map((d) => lerp(this.start(), this.end(), d / length))
  }

  override toPolylineItem(): PolylineItem {
    return this.toGeo().toPolylineItem()
  }

  // ----- cutting, extending, offset -----

  override getSplitCurves(pos: Point): DbLine[] {
    // Both pieces take `pos` as it is, so it should already lie on the line; otherwise they meet
    // at an angle.
    return [this.copyWith({ x2: pos.x, y2: pos.y }), this.copyWith({ x1: pos.x, y1: pos.y })]
  }

  override createTrimPreviewEntity([from, to]: Point[]): DbEntity | undefined {
    if (!from || !to) return undefined
    // The preview takes the style from the copied attributes. The ends are spread last so that
    // they replace the copied ones.
    return this._drawing.createPreviewEntity(this.typeName, { ...this.copiedAttrs(), ...lineRecord(from, to) })
  }

  get2LinePt(pos: Point, points: Point[], options?: OnCurveOptions): [Point, Point] | undefined {
    return get2LinePt(this.toGeo(), pos, points, options)
  }

  /** The new ends; a pick at each end extends both. */
  override getExtendTwoPoints(
    picks: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    const points = pointsToReach(this, models, cache, extend)
    const ends = this.getEndPoints()
    // Without a length there is no direction in which to extend. An empty list means that nothing
    // is to change.
    if (!points.length || GeoPoint.equal(ends[0], ends[1])) return []
    const reached = [...ends]
    for (const pick of picks) {
      // The pick is first brought onto the segment, so that its parameter tells which end is
      // nearer. Each pick is measured on the original line, not on the ends already reached.
      const pair = this.get2LinePt(nearestOnSegment(ends[0], ends[1], pick), points, { tol: EXTEND_TOL })
      // The pair starts with the fixed end. If that is the start, the moved point belongs in place
      // 1, otherwise in place 0.
      if (pair) reached[GeoPoint.equal(pair[0], ends[0]) ? 1 : 0] = pair[1]
    }
    // Compares objects, not coordinates: `reached` begins with the same point objects as `ends`,
    // so a different object means that a pick has replaced it.
    return reached.some((p, i) => p !== ends[i]) ? reached : []
  }

  override getExtendCurve(points: Point[]): DbEntity {
    // An empty list from `getExtendTwoPoints` leaves the line as it is. `withEnds` keeps the old
    // direction, whichever way round the points come.
    if (points.length > 1) this.replaceAttrs({ ...this.attrs, ...withEnds(this.attrs, points) })
    return this
  }

  /** To the left for a positive distance, or towards the point. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    // `offsetDistance` settles the sign from the distance and the optional point before the
    // geometry is shifted.
    const { p1, p2 } = this.toGeo().getOffsetCurves(this.offsetDistance(d, point))
    return [this._drawing.createTempEntity(ObjectNameEnum.Line, lineRecord(p1, p2))]
  }

  override getExplodesToSnap() {
    return [{ typeName: this.typeName, attributes: this.attrs }]
  }

  /** Makes a guide of this line: from the first point to the right, as long as the points are apart. */
  updateDistanceLine(pos1: Point, pos2: Point): void {
    // Points (0, 0) and (3, 4) give a guide from (0, 0) to (5, 0): it shows the distance between
    // them, not their direction.
    const end = { x: pos1.x + distance(pos1, pos2), y: pos1.y }
    this.replaceAttrs({ ...this.attrs, ...lineRecord(pos1, end), lineType: 'HIDDEN2', color: '#cccccc' })
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty(),
      shapeGroup([
        ...pointItems('x1', 'y1', 'noun.property.startPointCoordinate', { reload: true }),
        ...pointItems('x2', 'y2', 'noun.property.endPointCoordinate', { reload: true }),
        ...pointItems('deltaX', 'deltaY', 'noun.property.increment', { reload: true }),
        sizeItem('length', 'noun.length.default', { intlParams: { upper: true }, reload: true }),
        angleItem('angle', 'noun.angular', { intlParams: { upper: true }, reload: true }),
      ]),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    // These four values are derived from the ends and not stored. `setProperty` turns each of them
    // back into a new end, so both methods need the same keys.
    const { x1, y1, x2, y2 } = this.attrs
    if (key === 'length') return this.getLength()
    if (key === 'angle') return GeoPoint.angle(this.start(), this.end())
    if (key === 'deltaX') return x2 - x1
    if (key === 'deltaY') return y2 - y1
    return super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    if (!['length', 'angle', 'deltaX', 'deltaY'].includes(key)) {
      super.setProperty(key, value)
      return
    }
    const end = editedEnd(this.attrs, key, Number(value))
    // One sum checks both coordinates, since a NaN or infinite part makes it non-finite. Text that
    // is no number, or a length of 0 or less, therefore changes nothing.
    if (end && Number.isFinite(end.x + end.y)) this.replaceAttrs({ ...this.attrs, x2: end.x, y2: end.y })
  }
}

export const isDbLine = (object: unknown): object is DbLine => object instanceof DbLine
