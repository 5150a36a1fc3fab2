import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { arcBetween, arcCircle, arcLength, arcMiddle, arcSweep } from '#geometry/arc/arcMath.ts'
import { directionAngle, isAngleInSweep, normalizeDegrees, toDegree, toRadian, TWO_PI } from '#geometry/base/angle.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { distance, lerp, pointTowards, rotateAbout } from '#geometry/base/vec.ts'
import { arrowShape } from './arrowModels.ts'
import { arcAroundFrame, frameHits } from './arcPieces.ts'
import { calculateTextWidth } from './fit.ts'
import { type ArrowPoint, GeoTwoPointDimension } from './geoTwoPoint.ts'
import type { ArcDimensionAttrs } from './record.ts'
import * as steps from './recordSteps.ts'
import type { TextVertical } from './style.ts'
import { FRAME_SIDE } from './textPieces.ts'

/** From an end of the arc to a text outside, beyond the arrowhead there, in arrow sizes. */
const CLEAR_OF_ARROW = 2.1
/** Sine of the angle up to which a text runs along the arc. */
const ALONG = 0.01
/** Angles that computed directions miss by less, in degrees. */
const LEVEL = 1e-6
/** The same for a text on the arc, relative to its height. */
const NEAR_TEXT = 0.1

/** With an arc for its dimension line. */
export abstract class GeoArcDimension<A extends ArcDimensionAttrs = ArcDimensionAttrs> extends GeoTwoPointDimension<A> {
  // ----- what the kinds supply -----

  /** The centre that the extension lines come from. */
  abstract getCenterPoint(): Point
  /** From the first to the second end of the dimension line. */
  protected abstract getDimArc(): ArcRecord

  get centerPoint(): Point {
    return this.once('centerPoint', () => this.getCenterPoint())
  }
  get dimArc(): ArcRecord {
    return this.once('dimArc', () => this.getDimArc())
  }
  toArcGeo(): GeoArc {
    return GeoArc.toGeo(this.dimArc)
  }

  // ----- along the arc -----

  /** Of the dimension arc itself, which may be a moved copy of what is measured. */
  private get circle(): { center: Point; radius: number } {
    return this.once('circle', () => {
      const { cx, cy, radius } = arcCircle(this.dimArc)
      return { center: { x: cx, y: cy }, radius }
    })
  }
  getDimensionArcRadial(): number {
    return this.circle.radius
  }

  /** A point of its circle moved on in the direction in which the arc runs. */
  protected alongArc(point: Point, way: number): Point {
    const { center, radius } = this.circle
    return radius ? rotateAbout(center, point, ((this.dimArc.isSweep ? -1 : 1) * way) / radius) : point
  }
  /** Seen from the start of the arc. */
  getInsideOrOutPointByDistance(point: Point, way: number, isInside: boolean): Point {
    return this.alongArc(point, isInside ? way : -way)
  }

  /** Whether a point is seen from the centre between the ends of the arc. */
  isInSweep(point: Point, arc: ArcRecord = this.dimArc): boolean {
    const { cx, cy } = arcCircle(arc)
    const [to, start] = [point, arc.start].map((p) => directionAngle({ x: cx, y: cy }, p))
    return isAngleInSweep(to, start, arcSweep(arc), arc.isSweep, 1e-9)
  }

  /** The rays from the centre through the feet of the extension lines end on the arc. */
  protected getDimLinePoints(): [Point, Point] {
    const radius = distance(this.centerPoint, this.attrs.arcPoint)
    const [first, second] = this.lineEndPoints.map((foot) => pointTowards(this.centerPoint, foot, radius))
    return [first, second]
  }

  override getDimensionDistance(): number {
    return arcLength(this.dimArc)
  }

  // ----- arrowheads -----

  /** Which one says on which side of the tip it lies: 0 where the arc goes on. Its end lies on the arc like its tip. */
  override getDimArrowAngle(point: Point, size: number, which: 0 | 1): number {
    const { center, radius } = this.circle
    const way = (this.dimArc.isSweep ? -1 : 1) * (which ? -1 : 1)
    const half = radius ? Math.min(size / radius, Math.PI) / 2 : 0
    return directionAngle(center, point) + way * (half - Math.PI / 2)
  }

  override getDimArrowPointAndAngle(): ArrowPoint[] {
    if (!this.isShowArrow()) return []
    const { first, second } = this.arrowStyle()
    return this.dimLinePoints.map((point, i) => {
      const size = arrowShape(i ? second : first).length * this.arrowSize
      const which = (i === 0) === this.arrowIsInSide ? 0 : 1
      return { point, angle: this.getDimArrowAngle(point, size, which) }
    })
  }

  // ----- lines -----

  private part(from: number, to: number): ArcRecord[] {
    const { center, radius } = this.circle
    if (!(to - from > 1e-6) || !radius) return []
    const { start, isSweep } = this.dimArc
    return [arcBetween(center, this.alongArc(start, from), this.alongArc(start, to), isSweep)]
  }

  /** The whole of the dimension line, with what its arrowheads stand on, before a text cuts it. */
  protected dimLineArcs(): ArcRecord[] {
    const whole = arcLength(this.dimArc)
    const { first, second } = this.arrowStyle()
    const { hideLine1, hideLine2 } = this.lineStyle().dimensionLine
    const size = this.arrowSize
    const isInside = this.arrowIsInSide
    const hasArrows = this.dimArrows.length > 0
    const arcs: ArcRecord[] = []
    if (isInside || this.fitStyle().dimtofl) {
      const [from, to] = [this.insetOf(first), whole - this.insetOf(second)]
      if (!(hideLine1 && hideLine2)) arcs.push(...this.part(hideLine1 ? whole / 2 : from, hideLine2 ? whole / 2 : to))
    }
    if (!isInside && hasArrows) {
      const [near1, near2] = [first, second].map((name) => arrowShape(name).lineEnd * size)
      if (!hideLine1 && first !== 'none') arcs.push(...this.part(-2 * size, -near1))
      if (!hideLine2 && second !== 'none') arcs.push(...this.part(whole + near2, whole + 2 * size))
    }
    return arcs
  }

  protected arcsAroundTexts(arcs: readonly ArcRecord[]): DbEntity[] {
    const { color, style, weight } = this.lineStyle().dimensionLine
    const left = this.textFrames().reduce((rest, frame) => rest.flatMap((arc) => arcAroundFrame(arc, frame)), arcs)
    return left.map((arc) =>
      this.drawing.createTempEntity(ObjectNameEnum.Arc, this.setAttrsStyle({ ...arc }, color, style, weight)),
    )
  }
  override getDimLineModels(): DbEntity[] {
    return this.arcsAroundTexts(this.dimLineArcs())
  }
  isHitTextForDimArc(): boolean {
    const [frame] = this.textFrames()
    return Boolean(frame && frameHits(this.dimArc, frame).length)
  }

  /** The way along the circle to a text beside the arc. */
  getExternalArcModels(): DbEntity[] {
    if (!this.attrs.extArcOn || this.isInSweep(this.textPt)) return []
    const { center, radius } = this.circle
    const { isSweep } = this.dimArc
    const text = pointTowards(center, this.textPt, radius)
    const [first, second] = this.dimLinePoints
    const ways = [arcBetween(center, text, first, isSweep), arcBetween(center, second, text, isSweep)]
    const shorter = arcLength(ways[0]) < arcLength(ways[1]) ? ways[0] : ways[1]
    return this.arcsAroundTexts([shorter])
  }

  /** From a text that was moved off the arc. */
  getLeaderModels(): DbEntity[] {
    if (!this.attrs.leader) return []
    const { textPt } = this
    const { center, radius } = this.circle
    const least = Math.max(this.arrowSize, this.getFontSize())
    // Beside the arc it leads to the nearer end.
    const [first, second] = this.dimLinePoints
    const end = distance(textPt, second) < distance(textPt, first) ? second : first
    const to = this.isInSweep(textPt) ? pointTowards(center, textPt, radius) : end
    // Nothing is left of it between the text and an arrowhead.
    if (distance(textPt, center) - radius <= least || distance(textPt, to) <= least) return []
    const from = pointTowards(textPt, to, this.getFontSize())
    const { color, style, weight } = this.lineStyle().dimensionLine
    return [
      this.createLineModel(from, to, color, style, weight),
      ...this.createArrowModel(to, directionAngle(from, to), this.arrowSize, this.arrowStyle().first),
    ]
  }
  override getOuterDimLine(): DbEntity[] {
    return [...this.getExternalArcModels(), ...this.getLeaderModels()]
  }

  // ----- the text -----

  override get isTextOnLine(): boolean {
    if (this.isDefaultTextPt()) return true
    const { center, radius } = this.circle
    return Math.abs(distance(center, this.textPt) - radius) < NEAR_TEXT * this.getFontSize()
  }
  protected override isTextBetweenEnds(): boolean {
    return this.isInSweep(this.textPt)
  }
  protected override get runsAlongLine(): boolean {
    const away = directionAngle(this.circle.center, this.textPt)
    return Math.abs(Math.cos(toRadian(this.getTextAngle()) - away)) < ALONG
  }

  /** Along the arc, and never upside down. */
  override getTextAngle(): number {
    const { textRotate } = this.attrs
    if (textRotate) return textRotate
    if (this.isLevel() || (this.textStyle().textAlign === 'iso' && !this.isTextBetweenEnds())) return this.levelAngle
    const angle = normalizeDegrees(toDegree(directionAngle(this.textPt, this.circle.center)) + 90)
    return this.isReversed(angle, LEVEL) ? normalizeDegrees(angle + 180) : angle
  }

  protected override get isOuterSideAbove(): boolean {
    const away = toDegree(directionAngle(this.circle.center, this.textPt))
    return Math.cos(toRadian(this.getTextAngle() + 90 - away)) > 0
  }

  /** On the inner side the arc comes towards the ends of the text. */
  override getTextOffset(textPt: Point, gap: number, vertical?: TextVertical, angle?: number): Point {
    const { center, radius } = this.circle
    const away = toDegree(directionAngle(center, textPt))
    const direction = angle ?? this.getOffsetToLineAngle(vertical ?? this.textStyle().vertical)
    const isInside = this.isInSweep(textPt) && Math.cos(toRadian(direction - away)) < 0
    const half = Math.min(radius, this.getTextWH().width / 2 + this.getFontSize() * FRAME_SIDE)
    const rise = isInside ? radius - Math.sqrt(radius ** 2 - half ** 2) : 0
    return super.getTextOffset(textPt, gap + rise, vertical, angle)
  }

  /** The middle of the arc; without room there it is beside the first end, clear of the arrowhead and the line. */
  protected override defaultTextPoint(): Point {
    const ends = this.dimLinePoints
    if (this.canDepositTextByFit(...ends)) return arcMiddle(this.dimArc)
    const { center, radius } = this.circle
    const { width, height } = this.getTextWH()
    const { textRotate } = this.attrs
    const { textAlign } = this.textStyle()
    const tangent = this.alongArc(ends[0], -1e-3 * radius)
    const isAlong = !textRotate && textAlign === 'align'
    const covered = isAlong ? width : calculateTextWidth(ends[0], tangent, textRotate || 0, width, height)
    const clear = this.arrowIsInSide ? this.textGap : CLEAR_OF_ARROW * this.arrowSize
    // A text longer than a small circle must not come round to the other end.
    const free = (TWO_PI * radius - arcLength(this.dimArc)) / 2
    const place = this.getInsideOrOutPointByDistance(ends[0], Math.min(clear + covered / 2, free), false)
    return pointTowards(place, center, this.textGap)
  }

  /** Moves the text of a record, and the arc with it, so that it runs through the text. Writes into the record. */
  static translateTextPt(attrs: ArcDimensionAttrs, geo: GeoArcDimension, newPos: Point): void {
    const { centerPoint, dimArc } = geo
    const factor = distance(centerPoint, newPos) / distance(centerPoint, attrs.arcPoint)
    if (!factor || !Number.isFinite(factor)) return
    const { start, end, radius } = dimArc
    const [from, to] = [start, end].map((point) => lerp(centerPoint, point, factor))
    const scaled = { ...dimArc, start: from, end: to, radius: radius * factor }
    attrs.arcPoint = lerp(centerPoint, attrs.arcPoint, factor)
    if (geo.isInSweep(newPos, scaled)) steps.translateText(attrs, newPos, attrs.textPt)
    else attrs.textPt = newPos
  }
}
