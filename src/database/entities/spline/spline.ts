/*
 * Holds a spline of a drawing and lets it be drawn, snapped to, edited and cut. Its record takes
 * one of three forms: fit points, control points, or a fitted curve kept by control points and
 * knots after a cut. Edits build a new record and hand it to `replaceAttrs`, while questions about
 * the curve go to the geometry from `toGeo()`. Cuts are located by the curve parameter `u`, and
 * the pieces become records again through `pieceValues`.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs, GripPoint, SelectPoint, VertexEditorEntry } from '#database/core/objects/entity.ts'
import { type PrecisionLevel, VertexEditorType } from '#database/core/objects/enums.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RenderOptions } from '#database/core/objects/renderer.ts'
import type { EntityDescription } from '#geometry/curve/curve.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import type { GeoSpline } from '#geometry/spline/spline.ts'
import type { SplineRecord } from '#geometry/spline/splineFit.ts'
import { getSplineOffsetResult } from '#geometry/spline/splineOffset.ts'
import type { SplinePiece } from '#geometry/spline/splineTrim.ts'
import type { MatrixRecord, Point, PolylineItem, Rect, SnapResult } from '#geometry/base/types.ts'
import { add, samePoint, transform } from '#geometry/base/vec.ts'
import { DbCurve } from '../base/curve.ts'
import { similarityOf } from '../base/motions.ts'
import { lengthItem, pointItems, shapeGroup } from '../base/propertyRows.ts'
import { isRightOfChain } from '../polyline/snap.ts'
import { getCircleRenderSplitNum, VISIBLE_GAP } from '../base/precision.ts'
import { splineChain } from './draw.ts'
import {
  CONTROL,
  changedSpline,
  definingPoints,
  FIT,
  isCustom,
  isFitForm,
  pieceValues,
  splineGeometry,
  withDefiningPoints,
} from './record.ts'

export interface SplineAttrs extends EntityAttrs, SplineRecord {}

/**
 * When `u` is present it is used instead of a search for the closest place, which also settles
 * which pass is meant where the curve crosses itself.
 */
type CurvePoint = Point & { u?: number }

/**
 * This key names no attribute: reading and writing it goes to `shownGrip`, so choosing another
 * point leaves the record alone.
 */
const VERTEX_KEY = 'currentControlPoint'
/** Of the spline's size: how far its chain may lie beside it where no view asks. */
const RELATIVE_GAP = 1e-4

/** A smooth curve through fit points or along control points. */
export class DbSpline extends DbCurve<SplineAttrs, GeoSpline> {
  static override readonly typeName: string = ObjectNameEnum.Spline
  static override readonly drawingAttributeName: string = 'splines'

  /** The grip, counted from 1, that the palette shows. */
  declare private shownGrip?: number

  override beforeSetAttrs(record: SplineAttrs): SplineAttrs {
    // Even without changes this runs the cleaning, which drops lists that don't fit, such as 8
    // knots for 5 points of degree 3.
    return changedSpline(super.beforeSetAttrs(record), {})
  }

  override validAttrs(): string[] {
    const errors = super.validAttrs()
    const { type, controlPoints, fitPoints } = this.attrs
    if (!type) errors.push("找不到字段 'Type'，取值应该为 controlPoint | fitPoint")
    if (type === CONTROL && !controlPoints?.length) {
      errors.push("字段 'Type' 取值为 'controlPoint'，属性中的 'controlPoints' 却为空")
    }
    // A fitted curve that was cut is not asked for fit points, since `isFitPoint` is false for it.
    if (this.isFitPoint() && !fitPoints?.length) {
      errors.push("字段 'Type' 取值为 'fitPoint'，属性中的 'fitPoints' 却为空")
    }
    return errors
  }

  protected makeGeo(): GeoSpline {
    // A record that makes no curve yields the chain of its points here instead of an exception.
    return splineGeometry(this.attrs)
  }

  /**
   * False for a fitted curve that was cut, although its `type` is still `fitPoint`; compare
   * `attrs.type` where that one should count as well.
   */
  isFitPoint(): boolean {
    return isFitForm(this.attrs)
  }
  /**
   * Returns the list of the record itself, not a copy, so it must not be changed in place.
   */
  getFitOrControlPoints(): Point[] {
    return definingPoints(this.attrs)
  }
  override closed(): boolean {
    return !!this.attrs.closed
  }
  override getEndPoints(): Point[] {
    return this.toGeo().getEndPoints()
  }
  override getMidPoints(): Point[] {
    const { x, y } = this.toGeo().mid()
    return [{ x, y }]
  }

  /**
   * A stretch between knots gets an eighteenth of the steps of a full circle: 72 for the circle
   * would give 4 here.
   */
  private leastSteps(level?: PrecisionLevel): number {
    return Math.max(1, Math.round(getCircleRenderSplitNum(level) / 18))
  }
  override getTessellationPoints(level?: PrecisionLevel): Point[] {
    const { minX, minY, maxX, maxY } = this.bbox()
    // The longer side of the box sets the tolerance; a spline of 200 by 50 is followed within
    // 0.02.
    const size = Math.max(maxX - minX, maxY - minY)
    return splineChain(this.toGeo().nurbsCurve, size * RELATIVE_GAP, this.leastSteps(level))
  }
  protected drawnPoints({ scale, precisionLevel }: RenderOptions): Point[] {
    // The tolerance shrinks as the view is enlarged: at four times the scale the gap is a quarter
    // and the steps roughly double.
    return splineChain(this.toGeo().nurbsCurve, VISIBLE_GAP / scale, this.leastSteps(precisionLevel))
  }

  protected transformed(tf: MatrixRecord): Partial<SplineAttrs> {
    // An unset parameterization is treated as uniform.
    const { fitPoints, controlPoints, knotParameterization = 'Uniform' } = this.attrs
    const move = (points?: Point[]) => points?.map((p) => transform(p, tf))
    // Moving the points is enough in these cases. A curve follows its control points under such a
    // matrix, uniform fitting ignores distances, and a similarity changes all distances by the
    // same factor.
    if (!this.isFitPoint() || knotParameterization === 'Uniform' || similarityOf(tf))
      return { fitPoints: move(fitPoints), controlPoints: move(controlPoints) }
    // The curve depends on how far its points are apart. Distorted it has to be kept itself, or it would bend anew.
    const { closed } = this.attrs
    const { degree, knots, controlPoints: poles } = this.toGeo().nurbsCurve
    // The knots are copied, so that the record doesn't share its list with the geometry.
    const piece = { degree, knots: [...knots], controlPoints: poles.map(([x, y]) => transform({ x, y }, tf)) }
    // `closed` has to come last, because `pieceValues` sets it to false.
    return { ...pieceValues(piece, FIT), closed }
  }

  // ----- snapping -----

  /** The point carries its parameter `u`. */
  override getNearest(pos: Point, tol: number): SnapResult | undefined {
    // A cheap way out before the search along the curve.
    if (this.isFarFrom(pos, tol)) return undefined
    const { snapPos, minDist } = this.toGeo().getNearest(pos)
    // The limit is exclusive: a point exactly `tol` away is not found.
    return minDist < tol ? { snapPos, minDist } : undefined
  }
  override isPointOutside(pos: Point): boolean {
    return isRightOfChain(this.getTessellationPoints(), pos)
  }

  // ----- grips and stretching -----

  /** The points that define the curve; of one that was cut, those at its knots. */
  override getGripPoints(): GripPoint[] {
    const points = isCustom(this.attrs) ? this.toGeo().convertToFitPoint() : this.getFitOrControlPoints()
    return points.map(({ x, y }) => ({ x, y }))
  }

  /**
   * Grips are read from `originEntity` and the result is written to this one. During a drag the
   * origin can stay as it was, so that repeated moves don't add up. Both must have the same form,
   * because the points are stored by the form of this record.
   */
  override moveGripPointsAt(index: number, { x, y }: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbSpline
    const grips = origin.getGripPoints()
    // An index without a grip changes nothing.
    if (!grips[index]) return
    // The grips of a cut curve lie on it and are not stored, so the geometry has to find the
    // control points that lead through the new place.
    const moved = isCustom(origin.attrs)
      ? origin.toGeo().getNewControlPointsByMove(index, { x, y })
      : grips.map((grip, i) => (i === index ? { x, y } : grip))
    this.replaceAttrs(withDefiningPoints(this.attrs, moved))
  }

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    // Offers the stored points, not the grips. For a cut curve these are control points, and
    // `updateStretchModel` uses the same indexes.
    return this.pointsInside(rect, this.getFitOrControlPoints())
  }

  override updateStretchModel(points: readonly { index: number }[], offset: Point): void {
    const moved = this.getFitOrControlPoints().map((p, i) => (points.some((s) => s.index === i) ? add(p, offset) : p))
    this.replaceAttrs(withDefiningPoints(this.attrs, moved))
  }

  override getVertexEditorInfo(_index: number): VertexEditorEntry[] {
    const entries: VertexEditorEntry[] = [
      { name: 'noun.vertexEditor.stretch', type: VertexEditorType.MV },
      { name: 'noun.vertexEditor.add', type: VertexEditorType.ADD },
    ]
    // With two points left deletion is not offered, in line with the check in
    // `handleDelGripPoint`.
    if (this.getFitOrControlPoints().length < 3) return entries
    return [...entries, { name: 'noun.vertexEditor.del', type: VertexEditorType.DEL }]
  }

  handleAddGripPoint(grip: number, newPos: Point, originEntity: DbEntity = this): void {
    const origin = originEntity as DbSpline
    const points = origin.getFitOrControlPoints()
    // A second point at the same place would add a stretch of no length, so it is ignored.
    if (points.some((p) => samePoint(p, newPos))) return
    const { x, y } = newPos
    // The new point goes right after the grip: grip 0 puts it at index 1.
    const list = [...points.slice(0, grip + 1), { x, y }, ...points.slice(grip + 1)]
    // For a cut curve the list is not used; the grip and the new position decide.
    this.updateSplineByOperateGripPoints(grip, newPos, origin, list, true)
  }

  handleDelGripPoint(grip: number): void {
    const points = this.getFitOrControlPoints()
    if (points.length < 3) return
    const list = points.filter((_, i) => i !== grip)
    this.updateSplineByOperateGripPoints(grip, undefined, this, list, false)
  }

  /** Builds the curve anew from the new list, one that was cut from its own knots. */
  updateSplineByOperateGripPoints(
    grip: number,
    newPos: Point | undefined,
    originEntity: DbEntity,
    newPoints: Point[],
    isAdd: boolean,
  ): void {
    if (!isCustom(this.attrs)) {
      // The old knots were counted for the former number of points, so they are dropped together
      // with the change.
      this.replaceAttrs(withDefiningPoints(this.attrs, newPoints, { knots: [] }))
      return
    }
    const geo = (originEntity as DbSpline).toGeo()
    const edited =
      isAdd && newPos ? geo.getNewControlPointsByAddPoint(grip, newPos) : geo.getNewControlPointsByDelPoint(grip)
    // Weights belong to the former control points one by one and would no longer match the new
    // list.
    this.replaceAttrs(changedSpline(this.attrs, { ...edited, weights: [] }))
  }

  // ----- along the spline -----

  override getEqualDistancePoints(step: number): Point[] {
    // A step of 0, a negative one or NaN gives no points.
    return step > 0 ? this.toGeo().getEqualDistancePoints(step) : []
  }

  override toPolylineItem(): PolylineItem[] {
    return itemsThrough(this.getTessellationPoints())
  }

  // ----- cutting and offset -----

  private part(piece: SplinePiece, type: string): DbSpline {
    // The copied attributes come first, so that the piece keeps such things as the colour while
    // its own curve replaces the points of the whole.
    return this._drawing.createTempEntity<DbSpline>(this.typeName, {
      ...this.copiedAttrs(),
      ...pieceValues(piece, type),
    })
  }

  /** Before and after a point of the curve; at its ends there is only one. */
  private cutAt(pos: CurvePoint): [before: DbSpline | undefined, after: DbSpline | undefined] {
    const [before, after] = this.toGeo().splitFitPointSpline(pos)
    // Both kinds of fitted curve give `fitPoint`, and `pieceValues` then marks the pieces as
    // custom, to be edited at their knots.
    const type = this.attrs.type === FIT ? FIT : CONTROL
    return [before && this.part(before, type), after && this.part(after, type)]
  }

  override getSplitCurves(pos: CurvePoint): DbSpline[] {
    return this.cutAt(pos).filter((piece) => piece !== undefined)
  }

  /** The pieces between any number of points. */
  getSplitSpline(points: CurvePoint[]): DbSpline[] {
    const geo = this.toGeo()
    const { start, end } = geo.nurbsCurve
    // Cuts at the ends or beyond them are left out, as they would divide nothing.
    const cuts = points.map((p) => this.paramOf(p)).filter((u) => u > start && u < end)
    const bounds = [start, ...cuts.sort((a, b) => a - b), end]
    // Only the two ends are left, so the result is a copy of the whole in its own form.
    if (bounds.length === 2) return [this.clone()]
    // Dropping the first bound makes `i` the index of each piece's start: [0, 0.3, 0.7, 1] gives 0
    // to 0.3, 0.3 to 0.7 and 0.7 to 1.
    return bounds.slice(1).flatMap((to, i) => {
      const from = bounds[i]
      // The coordinates are only fillers, since the place is given by `u`.
      const ends = [from, to].map((u) => ({ x: 0, y: 0, u }))
      // Points picked twice give equal bounds and no piece between them. Pieces made here are
      // always given by control points.
      return to > from ? [this.part(geo.getTrimPreviewByTwoPoints(ends), CONTROL)] : []
    })
  }

  private paramOf(pos: CurvePoint): number {
    // With `??` a parameter of 0 counts as given and is not searched for.
    return pos.u ?? this.toGeo().nurbsCurve.closestParam([pos.x, pos.y])
  }

  /** What lies before the first and after the last of the two points along the curve. */
  override getBreakCurves(pos1: CurvePoint, pos2: CurvePoint): DbEntity[] {
    // A record without points still has geometry, a single point at the origin, which must not be
    // broken into pieces.
    if (!this.getFitOrControlPoints().length) return []
    // Sorting by parameter makes the order of picking irrelevant.
    const [first, last] = [pos1, pos2].map((p) => ({ ...p, u: this.paramOf(p) })).sort((a, b) => a.u - b.u)
    // A point at the start leaves no first piece and one at the end no last piece, so between none
    // and two remain.
    return [this.cutAt(first)[0], this.cutAt(last)[1]].filter((piece) => piece !== undefined)
  }

  override getTrimResult(spans: any): EntityDescription[] {
    // The parameters are settled here once, before the inherited trimming works with the spans.
    const pairs = (spans as CurvePoint[][]).map((pair) => pair.map((p) => ({ ...p, u: this.paramOf(p) })))
    // The inherited result carries the curve of the piece in its attributes; this rewrites it as a
    // record by control points and empties the fit points of the whole.
    return super.getTrimResult(pairs).map(({ type, attrs }) => ({
      type,
      attrs: { ...attrs, ...pieceValues(attrs as unknown as SplinePiece, CONTROL) },
    }))
  }

  override createTrimPreviewEntity(points: CurvePoint[]): DbEntity | undefined {
    if (points.length < 2) return undefined
    const piece = this.toGeo().getTrimPreviewByTwoPoints(points)
    return this._drawing.createPreviewEntity(this.typeName, { ...this.copiedAttrs(), ...pieceValues(piece, CONTROL) })
  }

  /** Towards the point, or without one to the left for a positive distance. */
  override getOffsetCurves(d: number, point?: Point): DbEntity[] {
    // This is the entity itself and not a copy.
    if (d === 0) return [this]
    const geo = this.toGeo()
    const [line] = geo.getLines()
    // Without a point the sign of `d` picks the side, by a point beside the middle of the first
    // line; from then on only its size counts. If there is no line either, the result is empty.
    const pick = point ?? line?.otherPointsVertical(line.mid(), d)[0]
    const results = pick ? getSplineOffsetResult(geo, Math.abs(d), pick) : []
    // If one result is too short to be a curve, all are given up and the spline itself is
    // returned.
    if (results.some((result) => result.getPoints().length < 2)) return [this]
    const { knotParameterization } = this.attrs
    return results.map((result) => {
      const { degree, closed, knots } = result
      // The form follows the result, which need not be that of this spline.
      const [type, list] = result.isFitPoint() ? [FIT, 'fitPoints'] : [CONTROL, 'controlPoints']
      const points = result.getPoints().map(({ x, y }) => ({ x, y }))
      // Only values of the shape are passed on, unlike in `part`, which also copies the other
      // attributes.
      const shape = { type, degree, closed, knots, knotParameterization, [list]: points }
      return this._drawing.createTempEntity(this.typeName, shape)
    })
  }

  // ----- properties -----

  private get currentGrip(): number {
    // The chosen number may be out of date after deletions: 5 is read as 3 when three grips are
    // left. Without grips this is 0, and the coordinates read as undefined.
    return Math.min(this.shownGrip ?? 1, this.getGripPoints().length)
  }

  override getProperty(): PropertyGroup[] {
    const disabled = true
    return [
      ...super.getProperty(),
      shapeGroup([
        { name: 'controlNumber', intlId: 'noun.property.controlNumber', kind: 'number', disabled },
        {
          name: VERTEX_KEY,
          intlId: 'noun.property.currentTopPoint',
          kind: 'int-number',
          ...{ min: 1, max: this.getGripPoints().length },
          reload: true,
          nonCommit: true,
        },
        ...pointItems('x', 'y', 'noun.property.topPointCoordinates', { reload: true }),
        { name: 'degree', intlId: 'noun.property.degree', kind: 'number', disabled },
        { name: 'closed', intlId: 'noun.property.closed', kind: 'switch', reload: true },
        lengthItem('length', 'noun.length.default', { intlParams: { upper: true }, disabled }),
      ]),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    switch (key) {
      case 'length':
        return this.getLength()
      case 'controlNumber':
        return this.getGripPoints().length
      case VERTEX_KEY:
        return this.currentGrip
      case 'x':
      case 'y':
        return this.getGripPoints()[this.currentGrip - 1]?.[key]
      case 'closed':
        return this.closed()
      default:
        return super.getPropertyByKey(key)
    }
  }

  override setProperty(key: string, value: unknown): void {
    if (key === 'controlNumber') return
    if (key === VERTEX_KEY) {
      // Text that is no number, and 0, become 1, negative numbers too, and 2.4 becomes 2. The
      // upper limit is applied on reading, in `currentGrip`.
      this.shownGrip = Math.max(1, Math.round(Number(value)) || 1)
      this.focusProperty(VERTEX_KEY)
    } else if (key === 'x' || key === 'y') {
      // The other coordinate is taken from the grip, so the point moves along one axis.
      const pos = { ...this.getGripPoints()[this.currentGrip - 1], [key]: Number(value) }
      // The sum is finite only if both coordinates are numbers, which also stops the move when
      // there is no grip to take the other one from.
      if (Number.isFinite(pos.x + pos.y)) this.moveGripPointsAt(this.currentGrip - 1, pos)
    } else if (key === 'closed') {
      // Knots belong to the curve as it was.
      this.replaceAttrs(changedSpline(this.attrs, { knots: [], closed: !!value }))
    } else super.setProperty(key, value)
  }
}

export const isDbSpline = (object: unknown): object is DbSpline => object instanceof DbSpline
