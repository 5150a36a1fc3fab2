import type { DbEntity } from '#database/core/objects/entity.ts'
import { directionAngle, normalizeDegrees, toDegree, toRadian, unitAt } from '#geometry/base/angle.ts'
import { direction, distanceToLine, distanceToSegment, footOnLine, isBetween } from '#geometry/line/lineMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, midPoint, pointTowards, polar, samePoint, transform } from '#geometry/base/vec.ts'
import { contentOf } from '../block/content.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import { arrowShape } from './arrowModels.ts'
import { calculateTextWidth } from './fit.ts'
import { GeoDimension } from './geoDimension.ts'
import type { DimensionAttrs } from './record.ts'
import * as steps from './recordSteps.ts'
import type { TextVertical } from './style.ts'
import { FRAME_SIDE } from './textPieces.ts'
import { readingAngle, type Segment } from './textPlacement.ts'

export interface ArrowPoint {
  point: Point
  /** Radians. */
  angle: number
}

export interface ExtensionLine {
  start: Point
  end: Point
}

/** Ends of dimension lines that differ by less are level, and points this near to a line are on it. */
const NEAR = 0.1
/** The same for a text, relative to its height. */
const NEAR_TEXT = 0.1
/** The lines between the first and the last one of a chain. */
const NO_LINE_TYPE = 'none'

/** A dimension with an extension line at each of two points, and a line with two arrowheads between them. */
export abstract class GeoTwoPointDimension<A extends DimensionAttrs = DimensionAttrs> extends GeoDimension<A> {
  static readonly translate = steps.translateDimension
  static readonly scale = steps.scaleDimension
  static readonly rotate = steps.rotateDimension
  static readonly translateText = steps.translateText
  static readonly transformPreview = steps.transformPreview

  // ----- what the kinds supply -----

  /** The ends of the dimension line, on the first and on the second extension line. */
  protected abstract getDimLinePoints(): [Point, Point]

  /** The feet of the extension lines. */
  abstract get lineEndPoints(): [Point, Point]

  get dimLinePoints(): [Point, Point] {
    return this.once('dimLinePoints', () => this.getDimLinePoints())
  }
  get dimArrows(): ArrowPoint[] {
    return this.once('dimArrows', () => this.getDimArrowPointAndAngle())
  }

  isDimLinePoint(point: Point): boolean {
    return this.dimLinePoints.some((end) => samePoint(end, point))
  }

  // ----- extension lines -----

  isHideExtendLine(index: number, _start: Point, _end: Point): boolean {
    const { hideLine1, hideLine2 } = this.lineStyle().extendLine
    return index ? hideLine2 : hideLine1
  }

  /** From the measured points to the dimension line. */
  getExtendLinePoints(): ExtensionLine[] {
    return this.lineEndPoints.map((start, i) => ({ start, end: this.dimLinePoints[i] }))
  }
  /** From a little beside the measured point to a little beyond the dimension line. */
  getOffsetExtendLinePoint(): ExtensionLine[] {
    const { originOffset, beyondLength, fixLength, fixedLengthDimLine } = this.lineStyle().extendLine
    const scale = this.getDimScale()
    const isFixed = fixLength >= 0 && fixedLengthDimLine
    return this.getExtendLinePoints().map(({ start: foot, end: onLine }) => {
      const length = distance(foot, onLine)
      // A dimension line through the measured point has nothing to bridge.
      if (length <= originOffset * scale) return { start: foot, end: foot }
      const away = direction(foot, onLine)
      const whole = length + beyondLength * scale
      const from = isFixed ? Math.max(originOffset * scale, whole - fixLength * scale) : originOffset * scale
      return { start: along(foot, away, from), end: along(foot, away, whole) }
    })
  }

  getExtendLineModels(): DbEntity[] {
    const { color, weight, lineStyle1, lineStyle2 } = this.lineStyle().extendLine
    const lines = this.getOffsetExtendLinePoint()
    return lines.flatMap(({ start, end }, i) => {
      if (samePoint(start, end) || this.isHideExtendLine(i, start, end)) return []
      const lineType = i === 0 ? lineStyle1 : i === lines.length - 1 ? lineStyle2 : NO_LINE_TYPE
      return [this.createLineModel(start, end, color, lineType, weight)]
    })
  }

  // ----- arrowheads -----

  /** Ticks and the like have no inner and outer side. */
  protected get hasDirectedArrows(): boolean {
    return this.getArrowOccupyWidth() > 0
  }
  get arrowIsInSide(): boolean {
    return this.once('arrowIsInSide', () => !this.hasDirectedArrows || this.canDepositArrowByFit(...this.dimLinePoints))
  }

  isShowArrow(): boolean {
    const ends = this.dimLinePoints
    return !(this.fitStyle().dimsoxd && !this.checkDepositTextAndArrow(...ends) && this.canDepositTextByFit(...ends))
  }

  /** Of the arrowhead at an end while it stands inside, in radians. */
  getDimArrowAngle(_point: Point, _size: number, which: 0 | 1): number {
    const [p1, p2] = this.dimLinePoints
    return which ? directionAngle(p1, p2) : directionAngle(p2, p1)
  }

  getDimArrowPointAndAngle(): ArrowPoint[] {
    if (!this.isShowArrow()) return []
    const turn = this.arrowIsInSide ? 0 : Math.PI
    const { size } = this.arrowStyle()
    return this.dimLinePoints.map((point, i) => ({
      point,
      angle: this.getDimArrowAngle(point, size, i ? 1 : 0) + turn,
    }))
  }

  getDimArrowModels(): DbEntity[] {
    if (this.hasPreviewArrow) return this.getPreviewArrow()
    const { first, second } = this.arrowStyle()
    const { hideLine1, hideLine2 } = this.lineStyle().dimensionLine
    const arrows = this.dimArrows
    return arrows.flatMap(({ point, angle }, i) => {
      const isLast = i === arrows.length - 1
      if (i > 0 && !isLast) return []
      const [isHidden, name] = i ? [hideLine2, second] : [hideLine1, first]
      return isHidden || name === 'none' ? [] : this.createArrowModel(point, angle, this.arrowSize, name)
    })
  }

  // ----- the dimension line -----

  /** Whether an arrowhead that points in from outside needs a line to stand on. */
  protected hasTail(_end: 0 | 1): boolean {
    return true
  }

  /** How far from an end, towards the middle, the line begins; open arrowheads stand before it, ticks let it go on. */
  protected insetOf(arrow: string): number {
    if (!this.dimArrows.length) return 0
    const { length, lineEnd } = arrowShape(arrow)
    if (length) return this.arrowIsInSide ? lineEnd * this.arrowSize : 0
    return arrow === 'none' ? 0 : -this.lineStyle().dimensionLine.dimdle * this.getDimScale()
  }

  /** The whole of it, ends and tails included, before a text cuts it. */
  protected dimLineSegments(): Segment[] {
    const [p1, p2] = this.dimLinePoints
    if (samePoint(p1, p2)) return []
    const { first, second } = this.arrowStyle()
    const { hideLine1, hideLine2 } = this.lineStyle().dimensionLine
    const size = this.arrowSize
    const isInside = this.arrowIsInSide
    const hasArrows = this.dimArrows.length > 0
    const segments: Segment[] = []
    if (isInside || this.fitStyle().dimtofl) {
      const [start, end] = [pointTowards(p1, p2, this.insetOf(first)), pointTowards(p2, p1, this.insetOf(second))]
      const middle = midPoint(p1, p2)
      if (!hideLine1 && !hideLine2) segments.push([start, end])
      else if (!hideLine1) segments.push([start, middle])
      else if (!hideLine2) segments.push([middle, end])
    }
    // Arrowheads that point in from outside stand on a short line of their own.
    if (!isInside && hasArrows) {
      const tail = (from: Point, other: Point, name: string): Segment => [
        pointTowards(from, other, -arrowShape(name).lineEnd * size),
        pointTowards(from, other, -2 * size),
      ]
      if (!hideLine1 && first !== 'none' && this.hasTail(0)) segments.push(tail(p1, p2, first))
      if (!hideLine2 && second !== 'none' && this.hasTail(1)) segments.push(tail(p2, p1, second))
    }
    return segments
  }

  getDimLineModels(): DbEntity[] {
    return this.linesAroundTexts(this.dimLineSegments())
  }

  /** The way out to a text that stands outside. */
  getOuterDimLine(): DbEntity[] {
    return []
  }

  uniqueEntities(): DbEntity[] {
    const lines = this.previewLines()
    if (lines.length) return [...lines, ...this.getDimArrowModels()]
    return [
      ...this.getExtendLineModels(),
      ...this.getDimLineModels(),
      ...this.getOuterDimLine(),
      ...this.getDimArrowModels(),
    ]
  }

  override getEndPoints(): Point[] {
    const block = this.contentBlock()
    if (block) {
      const matrix = block.getTransformMatrix()
      const inside = () => block.definitionEntities().flatMap((entity) => entity.getEndPoints())
      const points = contentOf(block.extract()).enter([], inside)
      return points.map((point) => transform(point, matrix))
    }
    return [
      ...this.lineEndPoints,
      ...this.dimLinePoints,
      ...this.getOffsetExtendLinePoint().map(({ start }) => start),
      ...this.uniqueEntities().flatMap((entity) => entity.getEndPoints()),
    ]
  }

  // ----- the text -----

  /** Whether a moved text still goes with the line, above or below it. */
  get isTextOnLine(): boolean {
    const [p1, p2] = this.dimLinePoints
    return this.isDefaultTextPt() || distanceToLine(p1, p2, this.textPt) < NEAR_TEXT * this.getFontSize()
  }
  override needAdjustText(): boolean {
    return !this.isTextOnLine
  }
  /** A text that takes the line along is dragged by its place on the line. */
  override getTextGripPoint(): Point {
    return this.isTextOnLine && this.fitStyle().dimtmove === 0 ? this.textPt : super.getTextGripPoint()
  }

  override enableVerticalModel(): boolean {
    const { vertical } = this.textStyle()
    if (vertical === 'external') return !this.needAdjustText()
    const [p1, p2] = this.dimLinePoints
    if (this.isLevel() && this.isSlanted(p1, p2)) return false
    return super.enableVerticalModel()
  }

  /** Whether the outer side of the dimension line is above the text as it is read. */
  protected get isOuterSideAbove(): boolean {
    const away = toDegree(directionAngle(this.lineEndPoints[0], this.dimLinePoints[0])) - this.levelAngle
    return normalizeDegrees(away) > 0 && normalizeDegrees(away) <= 180
  }
  override getTextVerticalMode(): VerticalMode {
    if (this.textStyle().vertical !== 'external') return super.getTextVerticalMode()
    if (this.needAdjustText() || !this.runsAlongLine) return VerticalMode.middle
    return this.isOuterSideAbove ? VerticalMode.bottom : VerticalMode.top
  }
  override getOffsetToLineAngle(vertical: TextVertical): number {
    if (vertical !== 'external') return super.getOffsetToLineAngle(vertical)
    return this.getTextAngle() + (this.isOuterSideAbove ? 90 : -90)
  }

  /** Whether a line isn't level for the reader. */
  private isSlanted(p1: Point, p2: Point): boolean {
    const { x, y } = unitAt(toRadian(this.levelAngle))
    return Math.abs((p2.y - p1.y) * x - (p2.x - p1.x) * y) > NEAR
  }
  /** Whether the style turns texts out of the direction of the line, inside or only outside. */
  protected isTurnedLevel(isOutside: boolean): boolean {
    const [p1, p2] = this.dimLinePoints
    const { textAlign } = this.textStyle()
    const isLevel = textAlign === 'level' || (textAlign === 'iso' && isOutside)
    return !this.attrs.textRotate && isLevel && this.isSlanted(p1, p2)
  }

  /** Between the extension lines, however far from the dimension line. */
  protected isTextBetweenEnds(): boolean {
    const [p1, p2] = this.dimLinePoints
    return isBetween(p1, p2, footOnLine(p1, p2, this.textPt), NEAR)
  }

  getTextAngle(): number {
    const { textRotate } = this.attrs
    if (textRotate) return textRotate
    const { textAlign } = this.textStyle()
    if (textAlign === 'level' || (textAlign === 'iso' && !this.isTextBetweenEnds())) return this.levelAngle
    return readingAngle(...this.dimLinePoints, this.levelAngle)
  }
  protected override getFitTextAngle(): number {
    return (
      this.attrs.textRotate || (this.isLevel() ? this.levelAngle : readingAngle(...this.dimLinePoints, this.levelAngle))
    )
  }

  /** Beside the second end, beyond the arrowhead there. A text that the line leads to needs some of it to be seen. */
  private pointBesideEnd(): Point {
    const [p1, p2] = this.dimLinePoints
    const { width, height } = this.getTextWH()
    const arrows = this.arrowIsInSide ? 0 : 2 * this.arrowSize
    const stub = Math.max(arrows, this.arrowSize) + this.getFontSize() * FRAME_SIDE
    if (this.isTurnedLevel(true)) {
      // It begins where the line ends, or stands over the end of an upright one.
      const half = Math.abs(p1.x - p2.x) < NEAR ? height / 2 : 0
      return pointTowards(p2, p1, -(stub + half))
    }
    const half = calculateTextWidth(p1, p2, this.getFitTextAngle(), width, height) / 2
    const isOnLine = this.textStyle().vertical === 'middle' || this.attrs.textRotate
    return pointTowards(p2, p1, -(half + (isOnLine ? stub : arrows + this.textGap)))
  }

  /** Over the middle, out of the way of the extension lines. */
  private pointAboveLines(): Point {
    const [p1, p2] = this.dimLinePoints
    const { vertical } = this.textStyle()
    const middle = midPoint(p1, p2)
    if (vertical === 'bottom') return middle
    const { width, height } = this.getTextWH()
    const up = readingAngle(p1, p2, this.levelAngle) + (vertical === 'external' && !this.isOuterSideAbove ? -90 : 90)
    const isOnLine = vertical === 'middle' || this.isTurnedLevel(false)
    const half = calculateTextWidth(middle, polar(middle, 1, toRadian(up)), this.getFitTextAngle(), width, height) / 2
    const beyond = this.lineStyle().extendLine.beyondLength * this.getDimScale()
    return polar(middle, beyond + (isOnLine ? this.textGap + half : 0), toRadian(up))
  }

  /** The middle of the line, and the place that the style has for texts without room. */
  protected defaultTextPoint(): Point {
    const [p1, p2] = this.dimLinePoints
    const { horizontal } = this.textStyle()
    const half = this.getTextOccupyWidth(p1, p2) / 2
    const room = this.arrowSize * (this.arrowIsInSide && !this.hasDirectedArrows ? 0 : 1)
    if (!this.canDepositTextByFit(p1, p2))
      return this.fitStyle().dimtmove === 0 ? this.pointBesideEnd() : this.pointAboveLines()
    if (horizontal === 'first' || horizontal === 'second') {
      const beside = room + this.textGap + half
      const [from, to] = horizontal === 'first' ? [p1, p2] : [p2, p1]
      if (beside + half < distance(p1, p2)) return pointTowards(from, to, beside)
    }
    return midPoint(p1, p2)
  }

  /** Where a dragged text may stand without covering an arrowhead. */
  getMoveTextSafePoint(point: Point): Point {
    const [p1, p2] = this.dimLinePoints
    if (distanceToSegment(p1, p2, point) <= NEAR) return point
    const size = this.arrowSize
    const least =
      size +
      (this.canDepositArrowByFit(p1, p2) ? 0 : size) +
      (this.getTextAlignment() === 'middle' ? this.getTextWH().width / 2 : 0)
    const end = distance(p2, point) < distance(p1, point) ? p2 : p1
    return distance(end, point) < least ? pointTowards(end, point, least) : point
  }
}
