import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { normalizeDegrees, toDegree, toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, cross, dot, leftNormal, mul, sub } from '#geometry/base/vec.ts'
import { calculateTextWidth } from '../fit.ts'
import { DimensionTypeEnum } from '../formatting.ts'
import { GeoDimension } from '../geoDimension.ts'
import type { OrdinateAttrs } from '../record.ts'
import * as steps from '../recordSteps.ts'
import type { TextVertical } from '../style.ts'
import { FRAME_SIDE } from '../textPieces.ts'
import type { Segment } from '../textPlacement.ts'

/** Sine of the angle up to which a text runs along the leader. */
const ALONG = 0.01
const LEVEL = 1e-6

/** Writes one coordinate of a point at the end of a line that runs across the axis measured along. */
export class GeoOrdinateDimension extends GeoDimension<OrdinateAttrs> {
  /** From the ends of the leader to its bend, in arrow sizes. */
  static readonly dimBreakOffScale: number = 2
  override readonly type = DimensionTypeEnum.Ordinate

  static translate(attrs: OrdinateAttrs, offset: Point, drawing: DbDrawing): void {
    steps.translateDimension(attrs, offset, drawing)
    steps.translateByKeys(attrs, ['definePoint', 'leaderEndPoint', 'origin'], offset)
  }

  // ----- axes -----

  private get xAxis(): Point {
    return unitAt(this.attrs.rotation ?? 0)
  }
  /** Length 1, along the leader and away from the point. */
  private get forward(): Point {
    const { definePoint, leaderEndPoint, useYAxis } = this.attrs
    const axis = useYAxis ? this.xAxis : leftNormal(this.xAxis)
    return dot(sub(leaderEndPoint, definePoint), axis) < 0 ? mul(axis, -1) : axis
  }
  getMeasurement(): number {
    const { definePoint, origin, useYAxis } = this.attrs
    return dot(sub(definePoint, origin), useYAxis ? leftNormal(this.xAxis) : this.xAxis)
  }

  // ----- the leader -----

  /** Both ends of the slanted piece; none in a straight leader. */
  getTwoBreakOffPoint(): Point[] {
    const { forward } = this
    const { definePoint: start, leaderEndPoint: end } = this.attrs
    const way = sub(end, start)
    if (Math.abs(cross(forward, way)) < LEVEL) return []
    const bend = this.arrowSize * GeoOrdinateDimension.dimBreakOffScale
    const span = dot(way, forward)
    // The slanted piece is beside the text.
    return [along(start, forward, span > 3 * bend ? span - 2 * bend : bend), along(end, forward, -bend)]
  }

  /** The text stands on a line of its own length. */
  getTextBottomLineEndPoint(): Point | undefined {
    const isBeside = this.isDefaultTextPt() || this.fitStyle().dimtmove !== 2
    const angle = normalizeDegrees(this.getTextAngle() - toDegree(this.attrs.rotation ?? 0))
    const isTurned = Math.abs(Math.sin(toRadian(2 * angle))) > ALONG
    if (!isBeside || isTurned || this.textStyle().vertical === 'middle') return undefined
    const { forward } = this
    const { leaderEndPoint: end } = this.attrs
    const corners = this.getTextModels().flatMap((text) => Object.values(text.getTextAreaAroundPoints()) as Point[])
    const length = Math.max(0, ...corners.map((corner) => dot(sub(corner, end), forward)))
    return length ? along(end, forward, length) : undefined
  }

  private leaderPoints(): Point[] {
    const { forward } = this
    const { definePoint, leaderEndPoint } = this.attrs
    const gap = this.lineStyle().extendLine.originOffset * this.getDimScale()
    const start = dot(sub(leaderEndPoint, definePoint), forward) > gap ? along(definePoint, forward, gap) : definePoint
    return [start, ...this.getTwoBreakOffPoint(), leaderEndPoint, this.getTextBottomLineEndPoint() ?? []].flat()
  }
  getDimLine(): DbEntity[] {
    const points = this.leaderPoints()
    return this.linesAroundTexts(points.slice(1).map((point, i): Segment => [points[i], point]))
  }

  uniqueEntities(): DbEntity[] {
    const lines = this.previewLines()
    return lines.length ? lines : this.getDimLine()
  }
  override getEndPoints(): Point[] {
    return [this.attrs.definePoint, this.attrs.leaderEndPoint]
  }

  // ----- the text -----

  /** Degrees, so that it can be read. */
  private get leaderAngle(): number {
    const { rotation = 0, useYAxis } = this.attrs
    const angle = normalizeDegrees(toDegree(rotation) + (useYAxis ? 0 : 90))
    const seen = normalizeDegrees(angle - this.levelAngle)
    return seen > 90 + LEVEL && seen < 270 + LEVEL ? normalizeDegrees(angle + 180) : angle
  }
  getTextAngle(): number {
    return this.attrs.textRotate || this.leaderAngle
  }
  override get runsAlongLine(): boolean {
    return Math.abs(Math.sin(toRadian(this.getTextAngle() - this.leaderAngle))) < ALONG
  }

  /** Whether the leader goes where the text is dragged. */
  isFollowTextPoint(): boolean {
    const { dimatfit, dimtmove } = this.fitStyle()
    return dimatfit !== 2 && (dimtmove === 1 || (dimtmove === 0 && dimatfit === 3))
  }

  /** The middle of a text that begins a little after the end of the leader. */
  getHorizontalOffsetTextPoint(leaderEnd: Point): Point {
    const { forward } = this
    const { width, height } = this.getTextWH()
    const next = add(leaderEnd, forward)
    const covered = calculateTextWidth(leaderEnd, next, this.getTextAngle(), width, height)
    const isInLine = this.textStyle().vertical === 'middle'
    const gap = isInLine ? Math.max(this.textGap, this.getFontSize() * FRAME_SIDE) : this.textGap
    return along(leaderEnd, forward, gap + covered / 2)
  }
  protected defaultTextPoint(): Point {
    return this.getHorizontalOffsetTextPoint(this.attrs.leaderEndPoint)
  }
}

const places: Readonly<Record<TextVertical, number>> = { top: 1, middle: 0, bottom: -1, external: 2 }

/** From the place of a text on its leader to the middle of the text, or back. */
export function getTextControl(geo: GeoOrdinateDimension, pos: Point = geo.textPt, reverse = false): Point {
  const way = (geo.textGap + geo.getTextWH().height / 2) * places[geo.textStyle().vertical] * (reverse ? -1 : 1)
  return along(pos, unitAt(toRadian(geo.getTextAngle() + 90)), way)
}
