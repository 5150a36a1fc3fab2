import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { arcBetween } from '#geometry/arc/arcMath.ts'
import {
  directionAngle,
  isAngleInSweep,
  normalizeDegrees,
  sweepBetween,
  toDegree,
  toRadian,
  unitAt,
} from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, distance, leftNormal, midPoint, mul, pointTowards, polar } from '#geometry/base/vec.ts'
import { direction, distanceToLine, footOnLine, footRatio, linesCrossing } from '#geometry/line/lineMath.ts'
import { arrowShape } from '../arrowModels.ts'
import { DimensionTypeEnum } from '../formatting.ts'
import { GeoDimension } from '../geoDimension.ts'
import type { RadialAttrs } from '../record.ts'
import type { Segment } from '../textPlacement.ts'

/** A text whose place is farther round the circle from the arrowhead doesn't count as outside. */
const ROUND_THE_CIRCLE = Math.PI / 3
/** Sine of the angle up to which a text runs along its line. */
const ALONG = 0.01
/** Texts this near to the line stand on it, relative to their height. */
const NEAR_TEXT = 0.1
const LEVEL = 1e-6

/** Measures a circle along a line through its centre, with one arrowhead. */
export class GeoRadialDimension extends GeoDimension<RadialAttrs> {
  override readonly type = this.attrs.center ? DimensionTypeEnum.Radial : DimensionTypeEnum.Diametric

  // ----- the circle -----

  /** The other end of what is measured: the centre, or the opposite point of the circle. */
  get farEnd(): Point {
    return this.attrs.center ?? this.attrs.farChordPoint ?? this.attrs.chordPoint
  }
  get circleCenter(): Point {
    const { center, chordPoint } = this.attrs
    return center ?? midPoint(this.farEnd, chordPoint)
  }
  getMeasurement(): number {
    return distance(this.farEnd, this.attrs.chordPoint)
  }
  /** Length 1, out of the circle at the arrowhead. */
  private get outward(): Point {
    return direction(this.circleCenter, this.attrs.chordPoint)
  }
  isPointOnOut(point: Point): boolean {
    const { circleCenter: center, attrs } = this
    return distance(center, point) > distance(center, attrs.chordPoint) + LEVEL
  }

  // ----- what fits inside -----

  override getArrowOccupyWidth(): number {
    return arrowShape(this.arrowStyle().first).length * this.arrowSize
  }
  /** Of a level text only what the line crosses. */
  override getTextOccupyWidth(p1: Point, p2: Point): number {
    const { width, height } = this.getTextWH()
    if (this.getFitTextAngle() !== 0) return Math.max(width, height)
    const { x, y } = direction(p1, p2)
    return Math.min(x ? width / Math.abs(x) : Infinity, y ? height / Math.abs(y) : Infinity)
  }
  protected override getFitTextAngle(): number {
    return this.attrs.textRotate || (super.isLevel() ? 0 : this.lineAngle)
  }
  canDepositArrow(): boolean {
    return this.checkDepositArrow(this.farEnd, this.attrs.chordPoint)
  }
  canDepositText(): boolean {
    const { dimtix, dimatfit } = this.fitStyle()
    const ends = [this.farEnd, this.attrs.chordPoint] as const
    if (dimtix) return true
    return dimatfit === 2 ? this.checkDepositTextAndArrow(...ends) : this.canDepositTextByFit(...ends)
  }

  // ----- where the text stands -----

  isTextOnOut(point: Point | null | undefined = this.attrs.textPt): boolean {
    if (!point || !this.isPointOnOut(point)) return false
    const [text, chord] = [point, this.attrs.chordPoint].map((p) => directionAngle(this.circleCenter, p))
    return Math.min(sweepBetween(text, chord), sweepBetween(chord, text)) <= ROUND_THE_CIRCLE
  }
  /** Whether the line leads to the text. */
  isFollowTextPoint(point?: Point): boolean {
    const { dimtmove, dimatfit } = this.fitStyle()
    return dimtmove === 0 ? dimatfit === 3 || this.isTextOnOut(point) : dimtmove === 1
  }

  override isLevel(point?: Point): boolean {
    return super.isLevel() || (this.textStyle().textAlign === 'iso' && this.isTextOnOut(point))
  }
  /** From the centre to the arrowhead, so that it can be read. */
  private get lineAngle(): number {
    const angle = toDegree(directionAngle(this.circleCenter, this.attrs.chordPoint))
    return this.isReversed(angle, LEVEL) ? normalizeDegrees(angle + 180) : angle
  }
  getTextAngle(): number {
    return this.attrs.textRotate || (this.isLevel() ? 0 : this.lineAngle)
  }
  private runsAlong(angle: number): boolean {
    return Math.abs(Math.sin(toRadian(angle - this.lineAngle))) < ALONG
  }
  protected override get runsAlongLine(): boolean {
    return this.runsAlong(this.getTextAngle())
  }
  override needAdjustText(): boolean {
    const { circleCenter, attrs } = this
    return distanceToLine(circleCenter, attrs.chordPoint, this.textPt) > NEAR_TEXT * this.getFontSize()
  }

  /** By its place on the line, which turns to wherever it is dragged. */
  override getTextGripPoint(): Point {
    return this.textPt
  }

  /** The side on which a level text stands beside the end of the line that leads to it. */
  getDirection(point: Point = this.textPt): 1 | -1 {
    const away = mul(this.outward, this.isPointOnOut(point) ? 1 : -1)
    const angle = toDegree(Math.atan2(away.y, away.x))
    return angle > -90 + LEVEL && angle <= 90 + LEVEL ? 1 : -1
  }
  /** From the end of that line to the middle of the text. */
  getOverflowWidth(): number {
    return this.arrowSize + this.getTextWH().width / 2
  }
  private isBesideEnd(point: Point): boolean {
    const isTurned = !this.attrs.textRotate && this.isLevel(point) && !this.runsAlong(0)
    return isTurned && this.isFollowTextPoint(point)
  }

  /** The place of a text whose line leads here, clear of the arrowhead. */
  getHorizontalOffsetTextPoint(originTextPt: Point, point: Point = originTextPt): Point {
    const { chordPoint } = this.attrs
    const least = 2 * this.arrowSize + (this.getTextAlignment() === 'middle' ? this.getTextWH().width / 2 : 0)
    const isNear = distance(chordPoint, point) < least
    const way = this.isPointOnOut(point) ? this.outward : mul(this.outward, -1)
    const clear = isNear ? along(chordPoint, way, least) : point
    if (!this.isBesideEnd(clear)) return clear
    return { x: clear.x + this.getOverflowWidth() * this.getDirection(clear), y: clear.y }
  }

  /** Towards which the line runs when a text outside is dragged here. */
  getLineEndFor(textPt: Point): Point {
    if (!this.isBesideEnd(textPt)) return textPt
    const { x } = this.circleCenter
    const width = this.getOverflowWidth()
    const end = textPt.x >= x ? Math.max(x, textPt.x - width) : Math.min(x, textPt.x + width)
    return { x: end, y: textPt.y }
  }

  /** A place that the style prefers to that of the pointer. */
  getDefaultPtFromFit(): Point | undefined {
    const { dimatfit, dimupt } = this.fitStyle()
    const { chordPoint } = this.attrs
    if (dimatfit === 4) return along(chordPoint, this.outward, this.getArrowOccupyWidth())
    return dimatfit < 3 && !dimupt ? midPoint(this.farEnd, chordPoint) : undefined
  }
  /** Outside, for a text without room; as far from the arrowhead as the pointer. */
  getExternalTextPoint(pos: Point): Point | undefined {
    const { chordPoint } = this.attrs
    if (this.canDepositText()) return undefined
    return along(chordPoint, this.outward, Math.max(2 * this.arrowSize, distance(chordPoint, pos)))
  }

  /** The place of the text of a new dimension when the pointer is here. */
  getTextPointAt(pos: Point): Point {
    const { dimtix, dimupt } = this.fitStyle()
    if (dimupt) return this.getHorizontalOffsetTextPoint(pos)
    const middle = dimtix && this.isPointOnOut(pos) ? midPoint(this.farEnd, this.attrs.chordPoint) : undefined
    const inside = this.canDepositText() ? (middle ?? this.getDefaultPtFromFit()) : undefined
    return inside ?? this.getHorizontalOffsetTextPoint(this.getExternalTextPoint(pos) ?? pos)
  }
  protected defaultTextPoint(): Point {
    return this.getTextPointAt(midPoint(this.farEnd, this.attrs.chordPoint))
  }

  // ----- lines -----

  /** Where the line turns level to reach a text that stands beside it. */
  get knee(): Point | undefined {
    const { textPt } = this
    if (this.runsAlongLine || !this.isFollowTextPoint(textPt)) return undefined
    const { x, y } = textPt
    const knee = linesCrossing(this.circleCenter, this.attrs.chordPoint, textPt, { x: x + 1, y })
    return knee && this.isPointOnOut(knee) === this.isTextOnOut(textPt) ? knee : undefined
  }

  /** The whole line, as far as the text allows. */
  getLinePoints(): [start: Point, end: Point] {
    const { farEnd, textPt, outward } = this
    const { chordPoint } = this.attrs
    const { dimtmove, dimtofl } = this.fitStyle()
    if (dimtmove === 2)
      return [farEnd, this.canDepositArrow() ? chordPoint : along(chordPoint, outward, 2 * this.arrowSize)]
    const end = () => {
      if (this.runsAlongLine) return this.getTextInLineEndPt(this.circleCenter, chordPoint)
      return this.knee ?? this.getAvoidTextLineHitPoint(chordPoint, textPt)
    }
    if (this.isTextOnOut(textPt)) return [dimtofl ? farEnd : chordPoint, end()]
    const isBeyond = footRatio(chordPoint, farEnd, textPt) > 1
    const leadsThere = (isBeyond || !dimtofl) && this.isFollowTextPoint(textPt)
    return [leadsThere ? end() : farEnd, chordPoint]
  }

  /** The line in pieces: open arrowheads aren't crossed by it. */
  private lineSegments(): Segment[] {
    const [start, end] = this.getLinePoints()
    const { chordPoint } = this.attrs
    const inset = arrowShape(this.arrowStyle().first).lineEnd * this.arrowSize
    if (!this.isArrowOutside) return [[start, pointTowards(chordPoint, start, inset)]]
    const inner: Segment[] = distance(start, chordPoint) > LEVEL ? [[start, chordPoint]] : []
    return [...inner, [pointTowards(chordPoint, end, inset), end]]
  }

  /** Level from the end of the line to its text. */
  getOuterDimLine(): DbEntity[] {
    const { knee, textPt } = this
    return knee ? this.linesAroundTexts([[knee, this.getAvoidTextLineHitPoint(knee, textPt)]]) : []
  }

  private get isArrowOutside(): boolean {
    return this.fitStyle().dimtmove === 2 ? !this.canDepositArrow() : this.isTextOnOut(this.textPt)
  }
  getArrow(): DbEntity[] {
    const { outward } = this
    const angle = Math.atan2(outward.y, outward.x) + (this.isArrowOutside ? Math.PI : 0)
    return this.createArrowModel(this.attrs.chordPoint, angle, this.arrowSize, this.arrowStyle().first)
  }

  /** Marks the centre of a circle that is measured from outside. */
  private centerCross(): DbEntity[] {
    const { centerMark, markSize } = this.arrowStyle()
    const size = markSize * this.getDimScale()
    if (centerMark === 'none' || !(size > 0) || !this.isTextOnOut(this.textPt)) return []
    const { circleCenter: center } = this
    const reach = distance(center, this.attrs.chordPoint) + size
    const { color, weight } = this.lineStyle().dimensionLine
    const line = (from: Point, to: Point) =>
      this.createLineModel(add(center, from), add(center, to), color, undefined, weight)
    const way = unitAt(this.attrs.crossAngle ?? 0)
    const ways = [way, leftNormal(way)]
    const cross = ways.map((way) => line(mul(way, -size), mul(way, size)))
    if (centerMark === 'mark' || reach <= 3 * size) return cross
    const beyond = ways.flatMap((way) => [-1, 1].map((s) => line(mul(way, 2 * s * size), mul(way, s * reach))))
    return [...cross, ...beyond]
  }

  /** From the end of the measured arc to an arrowhead beside it. */
  getExtArc(): DbEntity[] {
    const { extArcStartAngle: from, extArcEndAngle: to, chordPoint } = this.attrs
    if (typeof from !== 'number' || typeof to !== 'number') return []
    const { circleCenter: center } = this
    const radius = distance(center, chordPoint)
    const at = directionAngle(center, chordPoint)
    if (!radius || isAngleInSweep(at, from, sweepBetween(from, to), false, 1e-6)) return []
    const { extendLine } = this.lineStyle()
    const scale = this.getDimScale()
    const [gap, beyond] = [extendLine.originOffset, extendLine.beyondLength].map((size) => (size * scale) / radius)
    const isAfter = sweepBetween(to, at) <= sweepBetween(at, from)
    const [start, end] = isAfter ? [to + gap, at + beyond] : [at - beyond, from - gap]
    if (sweepBetween(start, end) > sweepBetween(to, from)) return []
    const arc = arcBetween(center, polar(center, radius, start), polar(center, radius, end), false)
    const { color, lineStyle1, weight } = extendLine
    return [
      this.drawing.createTempEntity(ObjectNameEnum.Arc, this.setAttrsStyle({ ...arc }, color, lineStyle1, weight)),
    ]
  }

  uniqueEntities(): DbEntity[] {
    const lines = this.previewLines()
    if (lines.length) return [...lines, ...this.getPreviewArrow(), ...this.getArrow(), ...this.getExtArc()]
    return [
      ...this.linesAroundTexts(this.lineSegments()),
      ...this.centerCross(),
      ...this.getOuterDimLine(),
      ...this.getArrow(),
      ...this.getExtArc(),
    ]
  }

  override getEndPoints(): Point[] {
    return [this.farEnd, this.attrs.chordPoint]
  }

  /** The text back on its line after the style has turned it. */
  getTextPointInStyle(): Point {
    const { circleCenter, textPt } = this
    const { chordPoint } = this.attrs
    const level = { x: textPt.x + 1, y: textPt.y }
    const onLine =
      this.getTextAngle() === 0
        ? footOnLine(circleCenter, chordPoint, textPt)
        : (linesCrossing(circleCenter, chordPoint, textPt, level) ?? footOnLine(circleCenter, chordPoint, textPt))
    return this.getHorizontalOffsetTextPoint(textPt, onLine)
  }
}

/** By how much a level text at this direction, in degrees, is shifted beside a line of this length. */
export function getLevelIncrease(rotate: number, [radius, away]: readonly [number, number], arrowSize: number): number {
  const isLevel = rotate <= 15 || rotate >= 345 || (rotate >= 165 && rotate <= 195)
  if (isLevel) return 0
  const isLeft = rotate > 90 && rotate < 270
  return radius < away !== isLeft ? arrowSize : -arrowSize
}
