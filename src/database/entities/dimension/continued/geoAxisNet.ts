/*
 * Builds a chain of aligned dimensions as template records and works out how the chain changes
 * when its grips are dragged. Reading methods take the chain from the entity's own attrs, while
 * the drag methods write a fresh item list into the props they are given. A drag is computed from
 * the initial props, not from the last step, so repeated calls with new positions do not add up.
 * Both drag entries turn a grip index into a head, a measured point or a text, and pass it to the
 * smaller moving steps. Those steps replace items instead of altering them, which keeps the
 * initial list usable for the whole drag.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { distanceToLine } from '#geometry/line/lineMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, distance, samePoint, sub } from '#geometry/base/vec.ts'
import type { DbAlignedDimension } from '../aligned/alignedDimension.ts'
import { dimensionStyleNamed } from '../dimensionStyle.ts'
import type { DbDimensionStyleInfo } from '../styleInfo.ts'
import {
  type ChainItem,
  type EditionType,
  endForRatio,
  extensionDirection,
  headPoints,
  lineMiddle,
  measuredPoints,
  moveMeasuredPoint,
  offsetAlong,
  otherEnd,
} from './chain.ts'

export interface ChainProps {
  /** The drawing ratio that the chain was made for. */
  drawingRatio: number
  dimensionEdition?: EditionType
  /**
   * The order matters: the first item gives the direction and the gap for the whole chain, and the
   * last one supplies the closing measured point.
   */
  alignedDimensions: ChainItem[]
}

/** As a drag began. */
export interface ChainOrigin {
  /**
   * Indexed like alignedDimensions, since the check on an end point looks up its item here by
   * position.
   */
  dimensionPts: Pick<ChainItem, 'linePoint1' | 'linePoint2' | 'dimLinePoint' | 'textPt'>[]
  textPositions: Point[]
  textGripPos: Point[]
}

export const DEFAULT_RATIO = 100
/**
 * Equals GAP_ON_SHEET times DEFAULT_RATIO, 3 × 100, so both fallbacks agree at the default ratio.
 */
const DEFAULT_GAP = 300
const GAP_ON_SHEET = 3

/** The steps from which a chain of dimensions is built and changed. It works on the given parameters alone. */
export class GeoAxisNetDimension {
  constructor(
    readonly attrs: { customedProps: ChainProps },
    readonly drawing: DbDrawing,
  ) {}

  private get items(): ChainItem[] {
    return this.attrs.customedProps.alignedDimensions ?? []
  }

  // ----- content -----

  get entItems(): TemplateRecord[] {
    // Dimension records come first, in chain order, and the measured points follow them. The
    // readAxis key is left out altogether when it has no truthy value.
    const nodes: TemplateRecord[] = this.items.map((item) => ({
      typeName: ObjectNameEnum.AlignedDimension,
      dimLinePoint: item.dimLinePoint,
      linePoint1: item.linePoint1,
      linePoint2: item.linePoint2,
      dimensionInfo: item.dimensionInfo,
      dimensionText: item.dimensionText,
      ...(item.readAxis && { readAxis: item.readAxis }),
      layerId: item.layerId,
      textPt: item.textPt,
      color: item.color,
      styleId: item.styleId,
      defaultTextPt: item.defaultTextPt,
    }))
    this.addPoints(nodes)
    return nodes
  }
  addPoints(nodes: TemplateRecord[]): void {
    for (const { x, y } of measuredPoints(this.items)) nodes.push({ typeName: ObjectNameEnum.Point, x, y })
  }

  /** For measuring a text and finding its place. */
  static createTempDimension(item: ChainItem, drawing: DbDrawing): DbAlignedDimension {
    return drawing.createTempEntity<DbAlignedDimension>(ObjectNameEnum.AlignedDimension, { ...item })
  }

  // ----- gaps -----

  /** Between a measured point and the start of its extension line. */
  getLinePointToEndPointDistance(): number {
    // The first item's style decides for the whole chain. An empty chain, an unknown style or a
    // ratio of 0 gives the fixed gap; otherwise the style's origin offset is scaled, so an offset
    // of 2 at ratio 50 gives 100.
    const [first] = this.items
    const { drawingRatio } = this.attrs.customedProps
    const isKnown = first?.styleId && dimensionStyleNamed(this.drawing, first.styleId) !== undefined
    if (!isKnown || !drawingRatio) return DEFAULT_GAP
    const info = this.drawing.getDimensionInfoById<DbDimensionStyleInfo>(first.styleId, ObjectNameEnum.AlignedDimension)
    return (info.attrs.line?.extendLine?.originOffset ?? GAP_ON_SHEET) * drawingRatio
  }

  /** The measured points as they are, or where their extension lines begin. */
  getNewPoints(item: ChainItem, isLineStart = false): [Point, Point] {
    const { linePoint1, linePoint2, dimLinePoint } = item
    if (!isLineStart) return [linePoint1, linePoint2]
    // The cap keeps the start from passing the dimension line: with a gap of 300 but only 200
    // between linePoint2 and dimLinePoint, both starts move 200.
    const gap = Math.min(this.getLinePointToEndPointDistance(), distance(linePoint2, dimLinePoint))
    const way = extensionDirection(item)
    return [along(linePoint1, way, gap), along(linePoint2, way, gap)]
  }
  getLinePointToEndPointOffset(dimensions: readonly ChainItem[]): Point {
    const [first] = dimensions
    return first ? sub(this.getNewPoints(first, true)[0], first.linePoint1) : { x: 0, y: 0 }
  }

  // ----- steps of a change; the given lists are changed in place -----

  getOtherDimlinePoint(dimension: ChainItem): Point {
    return otherEnd(dimension)
  }
  /**
   * Measured on the entity's own first item, even when the caller is changing other props. An
   * empty chain returns the offset unchanged.
   */
  getStretchOffset(offset: Point): Point {
    const [first] = this.items
    return first ? offsetAlong(first, offset) : offset
  }

  /** All measured points go where the offset says; the dimension line only goes along with them. */
  moveStrechAllLinePoints(props: ChainProps, offset: Point): void {
    // What remains after the part along the extension lines is removed. If that part of (5, 8) is
    // (0, 8), the measured points move by (5, 8) but the dimension line and texts only by (5, 0).
    const aside = sub(offset, this.getStretchOffset(offset))
    props.alignedDimensions = props.alignedDimensions.map((item) => ({
      ...item,
      linePoint1: add(item.linePoint1, offset),
      linePoint2: add(item.linePoint2, offset),
      dimLinePoint: add(item.dimLinePoint, aside),
      ...(item.textPt && { textPt: add(item.textPt, aside) }),
    }))
  }
  /** The dimension line moves nearer or farther. */
  moveStrechAllHeadPoints(props: ChainProps, offset: Point): void {
    const away = this.getStretchOffset(offset)
    props.alignedDimensions = this.moveDimlinePoint(props.alignedDimensions, away, 'dim')
  }
  /**
   * 'line' moves the measured points, 'dim' the dimension line with any text that has a place, and
   * other options return the items as they are. The result is a new list, so the caller has to
   * store it.
   */
  moveDimlinePoint(dimensions: readonly ChainItem[], offset: Point, option: string): ChainItem[] {
    return dimensions.map((item) => {
      if (option === 'line')
        return { ...item, linePoint1: add(item.linePoint1, offset), linePoint2: add(item.linePoint2, offset) }
      if (option !== 'dim') return item
      const dimLinePoint = add(item.dimLinePoint, offset)
      return { ...item, dimLinePoint, ...(item.textPt && { textPt: add(item.textPt, offset) }) }
    })
  }

  /**
   * Shifts the text by as much as the middle of the line moved, writing into changed. If the
   * middle goes from (50, 0) to (70, 0), a text at (50, 10) lands at (70, 10). Without a text
   * point on both items nothing happens.
   */
  static updateChangeDimensionTextPt(dimension: ChainItem, changed: ChainItem): void {
    if (changed.textPt && dimension.textPt)
      changed.textPt = add(dimension.textPt, sub(lineMiddle(changed), lineMiddle(dimension)))
  }

  /** An end point stays on its own side of the other end of its item. */
  startEndPointCanMove(origin: ChainOrigin, newPos: Point, index: number, isLastLinePoint = false): boolean {
    const item = origin.dimensionPts[index] as ChainItem | undefined
    if (!item) return false
    const [a, b] = [otherEnd(item), item.dimLinePoint]
    const angle = isLastLinePoint
      ? GeoPoint.getThreePointAngle(a, b, newPos)
      : GeoPoint.getThreePointAngle(b, a, newPos)
    // An angle of 60° leaves 30° and passes, while 120° leaves -30° and is refused. At 90°, within
    // tolerance, the move passes only if the chain has more than one item.
    const rest = Math.PI / 2 - angle
    return rest > DEFAULT_TOL || (Math.abs(rest) <= DEFAULT_TOL && origin.dimensionPts.length > 1)
  }

  /**
   * Returns the new end without storing it. The factor comes from the ratio still held in attrs,
   * so call this before overwriting it: going from 100 to 200 gives 2, but afterwards it would
   * give 1.
   */
  updateAttrsAfterChangeDrawingRatio(ratio: number, dimension: ChainItem): Point {
    return endForRatio(dimension, ratio / (this.attrs.customedProps.drawingRatio || DEFAULT_RATIO))
  }

  posInBoundaryLine(pos: Point): boolean {
    // Each item adds the line at its linePoint1 and the last also the one at its linePoint2, so
    // three items give four lines. Lines of no length are skipped, as they have no direction.
    const lines = this.items.map((item): [Point, Point] => [item.linePoint1, otherEnd(item)])
    const last = this.items.at(-1)
    if (last) lines.push([last.linePoint2, last.dimLinePoint])
    return lines.some(([a, b]) => !samePoint(a, b) && distanceToLine(a, b, pos) <= DEFAULT_TOL)
  }

  // ----- grips: the heads, the measured points, the texts -----

  getHeadPoints(): [Point, Point] {
    return headPoints(this.items)
  }

  /**
   * Grip indexes run heads, measured points, texts. With three items, 0 and 1 are heads, 2 to 5
   * points and 6 to 8 texts. An empty initial chain leaves props untouched.
   */
  moveGeoGripPointAt(props: ChainProps, index: number, newPos: Point, origin: ChainOrigin, initial: ChainProps): void {
    const items = initial.alignedDimensions
    const count = items.length
    if (!count) return
    if (index < 2) {
      props.alignedDimensions = [...items]
      this.moveStrechAllHeadPoints(props, sub(newPos, headPoints(items)[index]))
    } else if (index < count + 3) props.alignedDimensions = this.movedPoint(items, index - 2, newPos, origin)
    else props.alignedDimensions = this.movedText(items, index - count - 3, newPos)
  }

  private movedPoint(items: ChainItem[], index: number, newPos: Point, origin: ChainOrigin): ChainItem[] {
    // There is one more point than items, so the last point is checked against the item before it:
    // point 3 of three items uses item 2. A refused move returns the given items unchanged.
    const isLast = index === items.length
    const isEnd = index === 0 || isLast
    if (isEnd && !this.startEndPointCanMove(origin, newPos, isLast ? index - 1 : 0, isLast)) return items
    return moveMeasuredPoint(items, index, newPos)
  }
  private movedText(items: ChainItem[], index: number, textPt: Point): ChainItem[] {
    return items.map((item, i) => (i === index ? { ...item, textPt: { ...textPt }, defaultTextPt: false } : item))
  }

  /** Several grips go as far as the first of them. */
  moveStretchGripPointAt(
    props: ChainProps,
    indexes: readonly number[],
    newPos: Point,
    origin: ChainOrigin,
    initial: ChainProps,
  ): void {
    const items = initial.alignedDimensions
    const points = measuredPoints(items)
    const grips = [...headPoints(items), ...points]
    // Text grips lie past this list and drop out. Duplicates must go too, because the lengths
    // compared below decide whether all points were picked.
    const picked = [...new Set(indexes)].filter((index) => index < grips.length)
    if (!picked.length) return
    const offset = sub(newPos, grips[picked[0]])
    const heads = picked.filter((index) => index < 2)
    const lines = picked.filter((index) => index >= 2).map((index) => index - 2)
    props.alignedDimensions = [...items]
    // With everything picked the chain shifts rigidly, texts included. Returning here keeps the
    // head step below from moving the dimension line a second time.
    if (lines.length === points.length && heads.length === 2) {
      props.alignedDimensions = this.moveDimlinePoint(this.moveDimlinePoint(items, offset, 'line'), offset, 'dim')
      return
    }
    if (lines.length === points.length) this.moveStrechAllLinePoints(props, offset)
    else {
      // From the side to which they move, so that none runs into the next.
      const isForwards =
        offset.x * (points[points.length - 1].x - points[0].x) +
          offset.y * (points[points.length - 1].y - points[0].y) >
        0
      // With points at x = 0, 100 and 200 and an offset of 150, the order is 2, 1, 0: 200 goes to
      // 350 before 100 goes to 250. Targets come from the initial points, so earlier moves do not
      // shift them.
      for (const index of lines.toSorted((a, b) => (isForwards ? b - a : a - b))) {
        const items = props.alignedDimensions
        // Their neighbours may have gone ahead.
        props.alignedDimensions = this.movedPoint(items, index, add(points[index], offset), {
          ...origin,
          dimensionPts: items,
        })
      }
    }
    // Runs once whether one head or both are picked, since a single shift already moves the whole
    // dimension line.
    if (heads.length) this.moveStrechAllHeadPoints(props, offset)
  }
}
