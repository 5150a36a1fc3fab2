import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { besideLine, direction, footOnLine, footRatio } from '#geometry/line/lineMath.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, distance, dot, lerp, midPoint, samePoint, sub, transform } from '#geometry/base/vec.ts'
import type { StyleOverrides } from '../style.ts'
import type { PointTie } from './ties.ts'

/** Which program part made a chain: in the architecture edition sizes follow the drawing's ratio. */
export const EditionType = { BASIC: 'basic', ARCH: 'arch' } as const
export type EditionType = (typeof EditionType)[keyof typeof EditionType]

/** One distance of a chain: an aligned dimension that shares its measured points with its neighbours. */
export interface ChainItem {
  linePoint1: Point
  linePoint2: Point
  /** The end of its dimension line beside the second point. */
  dimLinePoint: Point
  /** Of a text that doesn't stand at its usual place. */
  textPt?: Point | null
  defaultTextPt?: boolean
  dimensionInfo?: StyleOverrides
  tempDimensionInfo?: StyleOverrides
  dimensionText?: string
  readAxis?: number
  layerId?: string
  color?: string
  styleId?: string
  /** Where the style names none. */
  textStyleId?: string
  /** What its ends go with; neighbours say the same of the point that they share. */
  startTie?: PointTie
  endTie?: PointTie
}

/** Dimension lines nearer than this to the measured points run through them. */
const OVERLAP = 2

type Lines = Pick<ChainItem, 'linePoint1' | 'linePoint2' | 'dimLinePoint'>

export const otherEnd = ({ linePoint1, linePoint2, dimLinePoint }: Lines): Point =>
  add(linePoint1, sub(dimLinePoint, linePoint2))

export const lineMiddle = (item: Lines): Point => midPoint(otherEnd(item), item.dimLinePoint)

export const overlaps = (items: readonly ChainItem[]): boolean =>
  items.length > 0 && distance(items[0].dimLinePoint, items[0].linePoint2) <= OVERLAP

/** The dimension line of the whole chain. */
export function topLine(items: readonly ChainItem[]): [Point, Point] {
  const [first] = items
  return first
    ? [otherEnd(first), items[items.length - 1].dimLinePoint]
    : [
        { x: 0, y: 0 },
        { x: 0, y: 0 },
      ]
}

export function headPoints(items: readonly ChainItem[]): [Point, Point] {
  const [start, end] = topLine(items)
  if (!items.length || !overlaps(items)) return [start, end]
  const last = items[items.length - 1]
  return [items[0].linePoint1, items.length === 1 ? last.dimLinePoint : last.linePoint2]
}

/** Each measured point once. */
export const measuredPoints = (items: readonly ChainItem[]): Point[] =>
  items.length ? [items[0].linePoint1, ...items.map(({ linePoint2 }) => linePoint2)] : []

export function mapItem(item: ChainItem, map: (point: Point) => Point): ChainItem {
  const next = { ...item }
  for (const key of ['linePoint1', 'linePoint2', 'dimLinePoint', 'textPt'] as const) {
    const point = item[key]
    if (point) next[key] = map(point)
  }
  return next
}
export const transformItem = (item: ChainItem, tf: MatrixRecord): ChainItem =>
  mapItem(item, (point) => transform(point, tf))

/** The direction of the extension lines; square to the chain when its line runs through the measured points. */
export function extensionDirection({ linePoint1, linePoint2, dimLinePoint }: ChainItem): Point {
  if (!samePoint(linePoint2, dimLinePoint)) return direction(linePoint2, dimLinePoint)
  const { x, y } = direction(linePoint1, linePoint2)
  return { x: -y, y: x }
}

/** The part of an offset along the extension lines. */
export function offsetAlong(item: ChainItem, offset: Point): Point {
  const way = extensionDirection(item)
  const length = dot(offset, way)
  return { x: way.x * length, y: way.y * length }
}

/** A text keeps its place towards the middle of its line. */
export function withTextAfter(before: ChainItem, after: ChainItem): ChainItem {
  if (!before.textPt) return after
  return { ...after, textPt: add(before.textPt, sub(lineMiddle(after), lineMiddle(before))) }
}

/** Moves a measured point along the chain; it can't pass its neighbours. The dimension line stays where it is. */
export function moveMeasuredPoint(items: readonly ChainItem[], index: number, to: Point): ChainItem[] {
  const [before, after] = [items[index - 1], items[index]] as (ChainItem | undefined)[]
  const near = before ?? after
  if (!near) return [...items]
  const nearest = footOnLine(near.linePoint1, near.linePoint2, to)
  const foot = samePoint(nearest, to) ? { x: to.x, y: to.y } : nearest
  const limits: [Point, Point] = [before?.linePoint1 ?? foot, after?.linePoint2 ?? foot]
  const own = measuredPoints(items)[index]
  const isPast = limits.some((limit) => limit !== foot && dot(sub(own, limit), sub(foot, limit)) <= DEFAULT_TOL)
  if (isPast) return [...items]
  const moved = sub(foot, own)
  return items.map((item, i) => {
    if (i === index - 1)
      return withTextAfter(item, { ...item, linePoint2: foot, dimLinePoint: add(item.dimLinePoint, moved) })
    return i === index ? withTextAfter(item, { ...item, linePoint1: foot }) : item
  })
}

/** The part of a chain between two places on its dimension line, counted as lengths from its start. */
export function chainPart(items: readonly ChainItem[], from: number, to: number): ChainItem[] {
  let start = 0
  return items.flatMap((item) => {
    const length = distance(otherEnd(item), item.dimLinePoint)
    const [a, b] = [Math.max(from - start, 0), Math.min(to - start, length)]
    start += length
    if (!(b - a > DEFAULT_TOL)) return []
    if (a < DEFAULT_TOL && length - b < DEFAULT_TOL) return [item]
    const at = (place: number) => lerp(item.linePoint1, item.linePoint2, place / length)
    const { textPt: _text, defaultTextPt: _default, ...rest } = item
    const linePoint2 = at(b)
    return [
      {
        ...rest,
        linePoint1: at(a),
        linePoint2,
        dimLinePoint: add(linePoint2, sub(item.dimLinePoint, item.linePoint2)),
      },
    ]
  })
}

/** The item whose dimension line holds a point. */
export function itemAt(items: readonly ChainItem[], point: Point | undefined): number | undefined {
  if (!point) return undefined
  const index = items.findIndex((item) => {
    const [a, b] = [otherEnd(item), item.dimLinePoint]
    const ratio = footRatio(a, b, point)
    const slack = DEFAULT_TOL / Math.max(distance(a, b), DEFAULT_TOL)
    return ratio >= -slack && ratio <= 1 + slack && distance(lerp(a, b, ratio), point) <= 0.1
  })
  return index < 0 ? undefined : index
}

/** The dimension line keeps its distance on the sheet when the drawing's ratio changes. */
export function endForRatio({ linePoint1, linePoint2, dimLinePoint }: ChainItem, factor: number): Point {
  const [left, right] = besideLine(linePoint1, linePoint2, linePoint2, distance(linePoint2, dimLinePoint) * factor)
  return distance(left, dimLinePoint) <= distance(right, dimLinePoint) ? left : right
}
