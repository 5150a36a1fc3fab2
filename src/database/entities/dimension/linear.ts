/*
 * Keeps a straight dimension as two measured points and the end of its dimension line at the
 * second one; the geometry derives the end at the first. Grips and followed entities therefore
 * have to work out that one stored end anew, and sometimes the text place with it. Subclasses
 * decide through two abstract methods how the end follows the measured points. Old places are read
 * from the geometry before a redraw and new ones after it, so the order of these steps matters.
 */
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { direction, footOnLine, linesCrossing, nearestOnSegment } from '#geometry/line/lineMath.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, distance, dot, midPoint, mul, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import { attachedModels, attachedRefs } from '../base/attached.ts'
import { isMove } from '../base/motions.ts'
import { DbDimension, type GripInfo } from './dimension.ts'
import { type AssociationOption, holdAcross, isHeld, placesOn } from './holds.ts'
import type { Tie } from './following.ts'
import type { GeoLinearDimension } from './geoLinear.ts'
import type { TwoPointAttrs } from './record.ts'

/**
 * Positions in the list from getGripPoints, which must keep this order. The otherEnd grip has no
 * attribute of its own, as its point is derived.
 */
const Grip = { first: 0, otherEnd: 1, second: 2, end: 3, text: 4 } as const

/** Dimensions of the distance between two points, with a straight dimension line. */
export abstract class DbLinearDimension<A extends TwoPointAttrs = TwoPointAttrs> extends DbDimension<A> {
  static override readonly pointKeys: readonly string[] = ['linePoint1', 'linePoint2', 'dimLinePoint']
  /**
   * One record for each measured point, in the order of the places of an association, because the
   * two are paired by index.
   */
  static override readonly measuredPoints: readonly Readonly<Record<number, string>>[] = [
    { [Grip.first]: 'linePoint1' },
    { [Grip.second]: 'linePoint2' },
  ]

  /**
   * A static override replaces the inherited list, so the base references are spread in again.
   */
  static override readonly refs: readonly RefPath[] = [...DbDimension.refs, ...attachedRefs]

  abstract override toGeoDimension(): GeoLinearDimension

  /**
   * Each default copies the point before it, so the order counts. A record with only linePoint1 at
   * (3, 4) becomes a dimension of length zero there, with three separate points.
   */
  override beforeSetAttrs(record: A): A {
    const filled = super.beforeSetAttrs(record)
    filled.linePoint1 ??= { x: 0, y: 0 }
    filled.linePoint2 ??= { ...filled.linePoint1 }
    filled.dimLinePoint ??= { ...filled.linePoint2 }
    return filled
  }

  protected get linear(): GeoLinearDimension {
    return this.geo as GeoLinearDimension
  }
  /** The end of the dimension line on the first extension line. */
  getOtherDimLinePoint(): Point {
    return this.linear.dimLinePoints[0]
  }
  override getMidPoints(): Point[] {
    return [midPoint(...this.linear.dimLinePoints)]
  }

  /** What annotations can sit on: the dimension line, then the extension lines. */
  getEdges(): [Point, Point][] {
    const { linePoint1, linePoint2, dimLinePoint } = this.attrs
    const other = this.getOtherDimLinePoint()
    return [
      [other, dimLinePoint],
      [linePoint1, other],
      [linePoint2, dimLinePoint],
    ]
  }
  override getPassiveModels(source?: string): DbEntity[] {
    return attachedModels(this, source)
  }

  // ----- measured entities -----

  override get measuredWay(): Point {
    // Has length 1 and runs from the first extension line to the second; alongLine relies on that
    // length.
    return direction(this.getOtherDimLinePoint(), this.attrs.dimLinePoint)
  }

  /**
   * Only the part of the step across the measuring direction is kept, since the part along it
   * changes the distance. With the direction (1, 0) a step of (5, 3) adds (0, 3) to what the
   * option already had beside it. Only the first place of the tie counts.
   */
  besideLine(option: AssociationOption, tie: Tie): AssociationOption {
    const [place] = placesOn(tie)
    if (!place) return option
    const [grip, point] = place
    const step = sub(point, this.getGripPoints()[grip])
    const aside = sub(step, this.alongLine(step))
    return { ...option, beside: option.beside ? add(option.beside, aside) : aside }
  }

  private alongLine(step: Point): Point {
    const way = this.measuredWay
    return mul(way, dot(step, way))
  }

  // ----- grips -----

  getGripPointsInfo(): GripInfo {
    return { count: 5, textIndex: Grip.text }
  }

  override getGripPoints(): GripPoint[] {
    const { linePoint1, linePoint2, dimLinePoint } = this.attrs
    const text = this.linear.getTextGripPoint()
    return [linePoint1, this.getOtherDimLinePoint(), linePoint2, dimLinePoint, text].map(({ x, y }) => ({ x, y }))
  }

  /** The dimension line end after the second measured point has moved. */
  protected abstract endAfterMove(newPoint: Point): Point

  override moveGripPointsAt(index: number, newPos: Point): void {
    const { attrs } = this
    const point = { x: newPos.x, y: newPos.y }
    // Moving the first point leaves the stored end alone, while the second point takes it along
    // through endAfterMove.
    if (index === Grip.first) this.redraw({ ...attrs, linePoint1: point })
    else if (index === Grip.second) this.redraw({ ...attrs, linePoint2: point, dimLinePoint: this.endAfterMove(point) })
    else if (index === Grip.text) this.moveText(point)
    else if (index === Grip.otherEnd || index === Grip.end) this.moveDimLine(point)
  }

  /** A line, usually the dimension line, moved beside itself through a point. */
  getOffsetLineByPoint(point: Point, [p1, p2]: readonly [Point, Point] = this.linear.dimLinePoints): [Point, Point] {
    // For a line from (0, 10) to (8, 10) and the point (3, 14) the foot is (3, 10), so both ends
    // move by (0, 4).
    const away = sub(point, footOnLine(p1, p2, point))
    return [add(p1, away), add(p2, away)]
  }
  /**
   * The stored end has to stay on the second extension line, so it is the crossing with that line,
   * or p2 where the two don't cross.
   */
  private endOn([p1, p2]: readonly [Point, Point]): Point {
    const { linePoint2, dimLinePoint } = this.attrs
    // A line through the measured points has no extension lines that could lead it.
    return samePoint(linePoint2, dimLinePoint) ? p2 : (linesCrossing(linePoint2, dimLinePoint, p1, p2) ?? p2)
  }

  /** Takes the dimension line, in its direction, through a point. */
  moveDimLine(point: Point): void {
    const { attrs } = this
    const line = this.getOffsetLineByPoint(point)
    // A text that was placed by hand is dropped square onto the new line; one in its default place
    // needs no new point.
    const isMoved = attrs.textPt && !this.linear.isDefaultTextPt()
    const textPt = isMoved ? footOnLine(...line, attrs.textPt as Point) : attrs.textPt
    this.redraw({ ...attrs, dimLinePoint: this.endOn(line), textPt })
  }

  private moveText(point: Point): void {
    const { attrs } = this
    // With dimtmove 0 the dimension line follows the text; with other values only the text moves.
    const takesLine = this.linear.fitStyle().dimtmove === 0
    const dimLinePoint = takesLine ? this.endOn(this.getOffsetLineByPoint(point)) : attrs.dimLinePoint
    this.redraw({ ...attrs, dimLinePoint, textPt: point, defaultTextPt: false })
  }

  /** Whether a point is nearer to the first extension line than to the second. */
  isPtCloseLine1(point: Point): boolean {
    // At equal distances the answer is false, so the second line wins.
    const { linePoint1, linePoint2, dimLinePoint } = this.attrs
    const to = (a: Point, b: Point) => distance(point, nearestOnSegment(a, b, point))
    return to(linePoint1, this.getOtherDimLinePoint()) < to(linePoint2, dimLinePoint)
  }

  // ----- transformations -----

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    this.keepTextRow(() => super.transformBy(tf, skipChangedKeys), tf, skipChangedKeys)
  }
  override placeBy(tf: MatrixRecord): void {
    this.keepTextRow(() => super.placeBy(tf), tf)
  }
  private keepTextRow(change: () => void, tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // The geometry is taken before the change, because the row of the text is found by comparing
    // old with new. A plain move, a text in its default place or a dimension that doesn't stand by
    // its record needs only the change itself.
    const before = isMove(tf) || this.linear.isDefaultTextPt() || !this.standsByRecord ? undefined : this.linear
    change()
    if (!before) return
    const textPt = this.linear.textPointInRowOf(before)
    // Compared by identity: the record is replaced only if another point object came back.
    if (textPt !== this.attrs.textPt) this.replaceAttrs({ ...this.attrs, textPt }, skipChangedKeys)
  }

  // ----- measured entities -----

  /** The end of the dimension line when the measured points stand here, and by how much the whole has turned. */
  protected abstract endBeside(linePoint1: Point, linePoint2: Point): { dimLinePoint: Point; turn: number }

  override followEntities(ties: readonly Tie[]): DbObject[] {
    const places = new Map(ties.flatMap(placesOn))
    const { linePoint1, linePoint2 } = this.attrs
    // A point without a new place counts as unmoved. If both points shift by (2, 0), the whole
    // dimension is translated; if just one does, it is reshaped. With no places at all nothing
    // happens.
    const offset = sub(places.get(Grip.second) ?? linePoint2, linePoint2)
    const isWhole = samePoint(places.get(Grip.first) ?? linePoint1, add(linePoint1, offset))
    // The slid places come last in the map and so replace the plain ones of the same grip.
    if (!isWhole) this.followPoints(new Map([...places, ...ties.flatMap((tie) => this.slidPlaces(tie))]))
    else if (offset.x || offset.y) this.translate(offset)
    return []
  }

  /** What may be anywhere on a line, such as an axis, stays in its row while the distance changes. */
  private slidPlaces(tie: Tie): [grip: number, point: Point][] {
    const before = this.getGripPoints()
    return placesOn({ ...tie, options: tie.options.filter(({ onCurve }) => onCurve) }).flatMap(([grip, point]) => {
      // With the direction (1, 0), a grip at (0, 0) and a new place at (4, 7), the slid point is
      // (4, 0). It counts only if the entity still holds it there; otherwise the plain place
      // stays.
      const slid = add(before[grip], this.alongLine(sub(point, before[grip])))
      return isHeld(holdAcross(tie.entity, slid, this.measuredWay)) ? [[grip, slid]] : []
    })
  }

  private followPoints(places: ReadonlyMap<number, Point>): void {
    const { attrs } = this
    const linePoint1 = places.get(Grip.first) ?? attrs.linePoint1
    const linePoint2 = places.get(Grip.second) ?? attrs.linePoint2
    // Must be read before the redraw below, which changes the dimension line.
    const before = midPoint(...this.linear.dimLinePoints)
    const { dimLinePoint, turn } = this.endBeside(linePoint1, linePoint2)
    this.redraw({ ...attrs, linePoint1, linePoint2, dimLinePoint })
    if (!attrs.textPt) return
    const after = midPoint(...this.linear.dimLinePoints)
    // Spreads this.attrs, not the older attrs, which would bring back the former points. The text
    // keeps its offset from the middle, turned with the line: with the middle going from (5, 10)
    // to (8, 10) and no turn, a text at (7, 10) lands at (10, 10).
    this.redraw({ ...this.attrs, textPt: add(after, rotateVector(sub(attrs.textPt, before), turn)) })
  }
}
