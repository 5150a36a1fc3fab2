import type { DbEntity } from '#database/core/objects/entity.ts'
import { directionAngle, normalizeDegrees, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import {
  add,
  distance,
  dot,
  leftNormal,
  midPoint,
  mul,
  pointTowards,
  rotateVector,
  side,
  sub,
} from '#geometry/base/vec.ts'
import { direction, distanceToLine, footOnLine, isBetween, linesCrossing } from '#geometry/line/lineMath.ts'
import { arrowShape } from '../arrowModels.ts'
import { DimensionTypeEnum } from '../formatting.ts'
import { GeoDimension } from '../geoDimension.ts'
import { GeoRadialDimension } from '../radial/geoRadial.ts'
import type { JoggedAttrs } from '../record.ts'
import { readingAngle, type Segment } from '../textPlacement.ts'

/** Degrees by which the angles of a jog may miss that of the style. */
const LEGAL = 1
/** A text this near to its line stands on it, relative to its height. */
const NEAR_TEXT = 0.1
const NEAR = 0.1

/** On which side of the first direction the second one lies, in degrees: 1 counter-clockwise, -1 clockwise. */
export function getAngleOrientation(referenceAngle: number, arcAngle: number): 1 | 0 | -1 {
  const turn = normalizeDegrees(normalizeDegrees(arcAngle) - normalizeDegrees(referenceAngle))
  return turn === 0 ? 0 : turn < 180 ? 1 : -1
}

const between = (vertex: Point, a: Point, b: Point): number => {
  const turn = normalizeDegrees(toDegree(directionAngle(vertex, a) - directionAngle(vertex, b)))
  return Math.min(turn, 360 - turn)
}

/** Measures a radius whose centre is far away: the line turns aside to a centre that stands in for it. */
export class GeoJoggedDimension extends GeoDimension<JoggedAttrs> {
  override readonly type = DimensionTypeEnum.Radial

  getMeasurement(): number {
    return distance(this.attrs.center, this.attrs.chordPoint)
  }
  /** Radians. */
  get joggedAngle(): number {
    return this.arrowStyle().joggedAngle || Math.PI / 4
  }

  // ----- the line and its jog -----

  /** Length 1, along the true radius. */
  private get outward(): Point {
    return direction(this.attrs.center, this.attrs.chordPoint)
  }
  /** Through the place of the jog. It leans so that the line turns back on itself, whichever side it changes to. */
  getJoggedLine(): [Point, Point] {
    const { center, chordPoint, overrideCenter, joggedPoint } = this.attrs
    const isLeft = side(center, chordPoint, overrideCenter) > 0
    return [joggedPoint, add(joggedPoint, rotateVector(this.outward, isLeft ? this.joggedAngle : -this.joggedAngle))]
  }
  /** Where the true radius ends and the jog begins. */
  getChordLineEndPoint(): Point {
    const { center, chordPoint, joggedPoint } = this.attrs
    const crossing = linesCrossing(center, chordPoint, ...this.getJoggedLine())
    return crossing ?? footOnLine(center, chordPoint, joggedPoint)
  }
  getOverrateEndPoint(): Point {
    const { overrideCenter } = this.attrs
    return linesCrossing(overrideCenter, add(overrideCenter, this.outward), ...this.getJoggedLine()) ?? overrideCenter
  }
  private get turns(): [chordEnd: Point, overrideEnd: Point] {
    return this.once('turns', () => [this.getChordLineEndPoint(), this.getOverrateEndPoint()])
  }
  /** Degrees. */
  getChordLineAngle(): number {
    return toDegree(directionAngle(this.turns[0], this.attrs.chordPoint))
  }

  /** Whether the jog lies between the arrowhead and the centre that stands in. */
  isLegal(): boolean {
    const [chordEnd, overrideEnd] = this.turns
    const { chordPoint, overrideCenter } = this.attrs
    const angle = toDegree(this.joggedAngle)
    return [between(chordEnd, chordPoint, overrideEnd), between(overrideEnd, overrideCenter, chordEnd)].every(
      (found) => Math.abs(found - angle) <= LEGAL,
    )
  }

  /** The middle of a jog at this place, or at the nearest one that leaves room for the arrowhead. */
  getJogAt(point: Point): Point {
    const { center, chordPoint, overrideCenter } = this.attrs
    const { outward } = this
    const aside = leftNormal(outward)
    const [jog, override] = [point, overrideCenter].map((p) => sub(p, center))
    const width = dot(override, aside)
    const slope = 1 / Math.tan(this.joggedAngle)
    const half = (Math.abs(width) / 2) * slope
    const wanted = dot(jog, outward) + half - Math.sign(width) * dot(jog, aside) * slope
    const most = distance(center, chordPoint) + half - 2 * this.arrowSize
    const least = dot(override, outward) - half + this.arrowSize
    return add(center, add(mul(outward, Math.max(least, Math.min(most, wanted))), mul(aside, width / 2)))
  }

  /** Whether the other centre lies on the positive turning side of the radius, within 65 degrees. */
  get isOutside(): boolean {
    const { center, chordPoint, overrideCenter } = this.attrs
    const [chord, override] = [chordPoint, overrideCenter].map((point) => toDegree(directionAngle(center, point)))
    const isNear = Math.trunc(between(center, chordPoint, overrideCenter)) <= 65
    return getAngleOrientation(chord, override) < 0 ? !isNear : isNear
  }

  private segments(): Segment[] {
    const [chordEnd, overrideEnd] = this.turns
    const { chordPoint, overrideCenter } = this.attrs
    const inset = arrowShape(this.arrowStyle().first).lineEnd * this.arrowSize
    return [
      [pointTowards(chordPoint, chordEnd, inset), chordEnd],
      [chordEnd, overrideEnd],
      [overrideEnd, overrideCenter],
    ]
  }
  getLines(): DbEntity[] {
    return this.linesAroundTexts(this.segments())
  }
  getArrow(): DbEntity[] {
    const { chordPoint } = this.attrs
    return this.createArrowModel(
      chordPoint,
      directionAngle(this.turns[0], chordPoint),
      this.arrowSize,
      this.arrowStyle().first,
    )
  }
  /** From the end of the measured arc to an arrowhead beside it. */
  getArc(): DbEntity[] {
    return new GeoRadialDimension(this.attrs, this.context).getExtArc()
  }

  uniqueEntities(): DbEntity[] {
    const lines = this.previewLines()
    return [...(lines.length ? lines : this.getLines()), ...this.getArrow(), ...this.getArc()]
  }
  override getEndPoints(): Point[] {
    return [this.attrs.chordPoint, ...this.turns, this.attrs.overrideCenter]
  }

  // ----- the text -----

  protected defaultTextPoint(): Point {
    return midPoint(this.attrs.chordPoint, this.turns[0])
  }
  /** Whether a place lies on the part of the line that runs along the true radius. */
  isOnChordLine(point: Point): boolean {
    const [end] = this.turns
    const { chordPoint } = this.attrs
    return distanceToLine(end, chordPoint, point) < NEAR && isBetween(end, chordPoint, point, NEAR)
  }
  override needAdjustText(): boolean {
    const away = distanceToLine(this.turns[0], this.attrs.chordPoint, this.textPt)
    return away > NEAR_TEXT * this.getFontSize()
  }
  /** By its place on the line, so that one that stands beside it doesn't leave it. */
  override getTextGripPoint(): Point {
    return this.textPt
  }
  protected override get runsAlongLine(): boolean {
    return !this.attrs.textRotate && Math.abs(this.getTextAngle() - this.readingAngle) < 1
  }
  private get readingAngle(): number {
    return readingAngle(this.turns[0], this.attrs.chordPoint, this.levelAngle)
  }

  getTextAngle(): number {
    const { textRotate } = this.attrs
    const { textAlign } = this.textStyle()
    if (textRotate) return textRotate
    const isTurned = textAlign === 'align' || (textAlign === 'iso' && this.isOnChordLine(this.textPt))
    return isTurned ? this.readingAngle : this.levelAngle
  }
}
