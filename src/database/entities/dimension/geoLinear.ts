import type { DbEntity } from '#database/core/objects/entity.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import { directionAngle, toRadian } from '#geometry/base/angle.ts'
import { besideLine, crossAlong, distanceToLine, footOnLine, footRatio, mirrorInLine } from '#geometry/line/lineMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, distance, dot, midPoint, pointTowards, polar, samePoint, sub } from '#geometry/base/vec.ts'
import { mirroring } from '../base/motions.ts'
import type { MultiTextAttrs } from '../multiText/multiText.ts'
import { DimensionTypeEnum } from './formatting.ts'
import { GeoTwoPointDimension } from './geoTwoPoint.ts'
import type { RotatedAttrs, TwoPointAttrs } from './record.ts'
import { transformByKeys } from './recordSteps.ts'
import type { Segment } from './textPlacement.ts'

/** Sine of the angle up to which a text runs along its line. */
const ALONG = 0.01

/** With a straight dimension line, which may go on to a text outside. */
export abstract class GeoLinearDimension<A extends TwoPointAttrs = TwoPointAttrs> extends GeoTwoPointDimension<A> {
  override readonly type = DimensionTypeEnum.Rotated

  get lineEndPoints(): [Point, Point] {
    return [this.attrs.linePoint1, this.attrs.linePoint2]
  }

  getMeasurement(): number {
    return distance(...this.dimLinePoints)
  }

  protected override get runsAlongLine(): boolean {
    return Math.abs(Math.sin(toRadian(this.getTextAngle()) - directionAngle(...this.dimLinePoints))) < ALONG
  }

  /** A text that was moved along beside its line stands above (1) or below it (-1), as it is read. */
  private get textRow(): number {
    const [p1, p2] = this.dimLinePoints
    if (this.isDefaultTextPt() || !this.runsAlongLine) return 0
    if (distanceToLine(p1, p2, this.textPt) > this.textGap + this.getFontSize()) return 0
    const up = polar({ x: 0, y: 0 }, 1, toRadian(this.getTextAngle() + 90))
    return Math.sign(dot(sub(this.textPt, p1), up))
  }
  /** After a mirror or a turn, texts are read from the other end of the line, and still stand above it. */
  textPointInRowOf(before: GeoLinearDimension): Point {
    const { textPt } = this
    return before.textRow * this.textRow < 0 ? mirrorInLine(...this.dimLinePoints, textPt) : textPt
  }

  /** 1 when the text lies on the right of its dimension line, else -1. */
  getDirection(): 1 | -1 {
    const [p1, p2] = this.dimLinePoints
    return this.textPt.x >= midPoint(p1, p2).x ? 1 : -1
  }

  showOuterLine([p1, p2]: readonly Point[] = this.dimLinePoints): boolean {
    const { dimtmove } = this.fitStyle()
    if (dimtmove === 2) return false
    if (dimtmove === 0 && this.isDefaultTextPt()) return !this.canDepositTextByFit(p1, p2)
    const place = footRatio(p1, p2, this.textPt)
    return place < 0 || place > 1
  }

  private get nearEnd(): 0 | 1 {
    const [p1, p2] = this.dimLinePoints
    return distance(p1, this.textPt) < distance(p2, this.textPt) ? 0 : 1
  }

  /** A text that was moved off the line by itself gets a leader. */
  private get hasLeader(): boolean {
    if (this.fitStyle().dimtmove !== 1 || this.isDefaultTextPt()) return false
    const away = distanceToLine(...this.dimLinePoints, this.getTextCenter())
    return away > this.getFontSize() / 2 + 2 * this.textGap
  }

  private get outerLine(): { from: Point; segment: Segment } | undefined {
    return this.once('outerLine', () => {
      const ends = this.dimLinePoints
      if (samePoint(...ends)) return undefined
      const middle = midPoint(...ends)
      if (this.hasLeader)
        return { from: middle, segment: [middle, this.getAvoidTextLineHitPoint(middle, this.getTextCenter())] }
      if (!this.showOuterLine(ends)) return undefined
      const from = ends[this.nearEnd]
      // The line goes on under a text that stands beside it, and up to others.
      const goesOn = this.isBesideLine || (this.needAdjustText() && this.runsAlongLine)
      const to = goesOn
        ? this.getTextInLineEndPt(ends[1 - this.nearEnd], from)
        : this.getAvoidTextLineHitPoint(from, this.textPt)
      return { from, segment: this.getPointsOutsideArrow(from, to) }
    })
  }
  getOuterDimLineTwoPoint(): Segment | undefined {
    return this.outerLine?.segment
  }
  override getOuterDimLine(): DbEntity[] {
    const outer = this.getOuterDimLineTwoPoint()
    return outer ? this.linesAroundTexts([outer]) : []
  }
  protected override hasTail(end: 0 | 1): boolean {
    const from = this.outerLine?.from
    return !from || !samePoint(from, this.dimLinePoints[end])
  }

  /** The arrowheads without the inner circles, which no line ends at. */
  getFilteredArrow(): DbEntity[] {
    const arrows = this.getDimArrowModels()
    const radiusOf = (entity: DbEntity): number =>
      entity.typeName === ObjectNameEnum.Circle ? (entity.attrs.radius as number) : 0
    const largest = Math.max(0, ...arrows.map(radiusOf))
    const { first, second } = this.arrowStyle()
    const ringed = this.dimLinePoints.filter((_, i) => (i ? second : first) === 'originIndicator2')
    return arrows.filter((entity) => {
      const radius = radiusOf(entity)
      if (!radius || radius === largest) return true
      const { cx: x, cy: y } = entity.attrs as unknown as { cx: number; cy: number }
      return !ringed.some((end) => samePoint(end, { x, y }))
    })
  }

  /** The part of a line from an end of the dimension line that the arrowhead there leaves free. */
  getPointsOutsideArrow(start: Point, end: Point): Segment {
    const line = this.createLineModel(start, end)
    const hits = GeoPoint.duplicate(
      this.getFilteredArrow()
        .flatMap((arrow) => line.intersectWith(arrow))
        .filter((hit) => !samePoint(hit, start) && !samePoint(hit, end)),
    )
    if (!hits.length) return [start, end]
    const back = hits.reduce((far, hit) => (distance(start, hit) > distance(start, far) ? hit : far))
    return [back, end]
  }

  protected override getTextAttrs(): Partial<MultiTextAttrs> {
    const [p1, p2] = this.dimLinePoints
    const isUpright = Math.abs(p1.x - p2.x) < 0.1
    if (isUpright || this.runsAlongLine || !this.isDefaultTextPt() || !this.showOuterLine()) return {}
    return { alignment: this.getDirection() < 0 ? 'end' : 'start', verticalMode: this.getTextVerticalMode() }
  }

  getInnerTextAngle(): number {
    return this.getFitTextAngle()
  }

  /** A dimension point that keeps clear of a text which takes the line along. */
  getOffsetTextDistancePoint(dimensionPoint: Point, p2: Point): Point {
    if (this.fitStyle().dimtmove !== 0) return dimensionPoint
    const d = this.arrowSize + (this.getTextAttrs().alignment === 'start' ? this.getTextWH().width : 0)
    return pointTowards(dimensionPoint, p2, p2.x >= dimensionPoint.x ? d : -d)
  }
}

/** With a dimension line that is level, upright or turned by a stored angle. */
export class GeoRotatedDimension extends GeoLinearDimension<RotatedAttrs> {
  /** The end on the first extension line, which runs beside the second one. */
  static getOtherDimLinePoint(linePoint1: Point, linePoint2: Point, dimLinePoint: Point, rotation = 0): Point {
    const line = { x: Math.cos(rotation), y: Math.sin(rotation) }
    const beside = sub(dimLinePoint, linePoint2)
    const hit = samePoint(dimLinePoint, linePoint2) ? undefined : crossAlong(linePoint1, beside, dimLinePoint, line)
    return hit ? along(linePoint1, beside, hit.t) : footOnLine(dimLinePoint, add(dimLinePoint, line), linePoint1)
  }

  protected getDimLinePoints(): [Point, Point] {
    const { linePoint1, linePoint2, dimLinePoint, rotation } = this.attrs
    if (samePoint(linePoint1, dimLinePoint)) return [linePoint2, dimLinePoint]
    return [GeoRotatedDimension.getOtherDimLinePoint(linePoint1, linePoint2, dimLinePoint, rotation), dimLinePoint]
  }

  /** Mirrors the points of a record in place. */
  static getMirror(attrs: TwoPointAttrs, p1: Point, p2: Point): void {
    transformByKeys(attrs, ['linePoint1', 'linePoint2', 'dimLinePoint', 'textPt'], mirroring(p1, p2))
  }

  /** For a new dimension: the cursor chooses between a level and an upright dimension line. */
  static getDimLinePoint(linePoint1: Point, linePoint2: Point, cursor: Point = linePoint2): Point {
    const isUpright = numberEqual(linePoint1.x, linePoint2.x)
    const isLevel = numberEqual(linePoint1.y, linePoint2.y)
    if (isUpright && isLevel) return { x: linePoint1.x, y: cursor.y }
    if (isUpright) return { x: cursor.x, y: linePoint2.y }
    const [left, right] = [Math.min(linePoint1.x, linePoint2.x), Math.max(linePoint1.x, linePoint2.x)]
    const isBetweenThem =
      (cursor.x > left && cursor.x < right) || numberEqual(cursor.x, left) || numberEqual(cursor.x, right)
    return isLevel || isBetweenThem ? { x: linePoint2.x, y: cursor.y } : { x: cursor.x, y: linePoint2.y }
  }
}

/** With a dimension line beside the line that it measures. */
export class GeoAlignedDimension extends GeoLinearDimension {
  static getOtherDimLinePoint(linePoint1: Point, linePoint2: Point, dimLinePoint: Point): Point {
    return add(linePoint1, sub(dimLinePoint, linePoint2))
  }

  /** The place square to the second point, as far from the measured line as the given one. */
  static getDimLinePoint(linePoint1: Point, linePoint2: Point, dimLinePoint: Point): Point {
    const away = distanceToLine(linePoint1, linePoint2, dimLinePoint)
    const [left, right] = besideLine(linePoint1, linePoint2, linePoint2, away)
    return distance(left, dimLinePoint) <= distance(right, dimLinePoint) ? left : right
  }

  protected getDimLinePoints(): [Point, Point] {
    const { linePoint1, linePoint2, dimLinePoint } = this.attrs
    return [GeoAlignedDimension.getOtherDimLinePoint(linePoint1, linePoint2, dimLinePoint), dimLinePoint]
  }
}
