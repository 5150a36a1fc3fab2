import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import { footOnLine } from '../line/lineMath.ts'
import type { MatrixRecord, Point, PolylineArcItem, PolylineItem, PolylineLineItem, Rect } from '../base/types.ts'
import { add, distance, dot, midPoint, mul, samePoint, sub, transform } from '../base/vec.ts'
import { arcOver, itemPointAt } from './segments.ts'

/** Building, converting and comparing item lists. */

type Items = readonly PolylineItem[]

/** The polyline in the form of a vertex list with bulges: the segment after the vertex starts here. */
export interface PolylineVertex {
  point: Point
  startWidth: number
  endWidth: number
  /** Tangent of a quarter of the arc's angle, negative when it runs clockwise; 0 for a straight segment. */
  bulge: number
}

export interface PolylineRecord {
  dataArray: PolylineItem[]
  closed?: boolean
}

export const lineItem = (startPoint: Point, endPoint: Point, startWidth = 0, endWidth = 0): PolylineLineItem => ({
  type: 'line',
  startPoint,
  endPoint,
  startWidth,
  endWidth,
})

export const arcItem = (
  startPoint: Point,
  endPoint: Point,
  startWidth: number,
  endWidth: number,
  isLargeArc: boolean,
  isSweep: boolean,
  radius: number,
): PolylineArcItem => ({ type: 'arc', startPoint, endPoint, startWidth, endWidth, radius, isLargeArc, isSweep })

export function copyItem<T extends PolylineItem>(item: T): T {
  return { ...item, startPoint: { ...item.startPoint }, endPoint: { ...item.endPoint } }
}

export const copyItems = (items: Items): PolylineItem[] => items.map(copyItem)

/** The first start and every end. */
export const vertices = (items: Items): Point[] =>
  items.length ? [items[0].startPoint, ...items.map((item) => item.endPoint)] : []

export const isClosed = (items: Items): boolean =>
  items.length > 0 && samePoint(items[items.length - 1].endPoint, items[0].startPoint)

/** Straight items through the points, which they hold themselves; a point equal to its successor gives none. */
export function itemsThrough(points: readonly Point[], closed = false): PolylineItem[] {
  if (!points.length) throw new Error('Point number less than 1.')
  if (points.length === 1) return [lineItem(points[0], points[0])]
  const items: PolylineItem[] = []
  for (let i = 0; i + 1 < points.length; i++) {
    if (!samePoint(points[i], points[i + 1])) items.push(lineItem(points[i], points[i + 1]))
  }
  if (closed) items.push(lineItem(points[points.length - 1], points[0]))
  return items
}

/** The straight item that a closed polyline still lacks. */
export function closingItem(closed: boolean | undefined, items: Items): PolylineLineItem | undefined {
  if (!closed || !items.length || isClosed(items)) return undefined
  const last = items[items.length - 1]
  return lineItem({ ...last.endPoint }, { ...items[0].startPoint }, last.endWidth ?? 0, items[0].startWidth ?? 0)
}

function withClosingItem({ dataArray = [], closed }: Partial<PolylineRecord>): PolylineItem[] {
  const closing = closingItem(closed, dataArray)
  return closing ? [...dataArray, closing] : dataArray
}

export function itemsFromVertices(list: readonly PolylineVertex[], closed = false): PolylineItem[] {
  const items: PolylineItem[] = []
  list.forEach((vertex, i) => {
    const next = list[i + 1] ?? (closed ? list[0] : undefined)
    if (next) items.push(itemFromBulge(vertex, next.point))
  })
  return items
}

function itemFromBulge({ point, startWidth, endWidth, bulge }: PolylineVertex, end: Point): PolylineItem {
  const line = lineItem({ ...point }, { ...end }, startWidth, endWidth)
  if (numberEqual(bulge, 0)) return line
  const size = Math.abs(bulge)
  return {
    ...line,
    type: 'arc',
    // Half the chord by the sine of half the angle, whose tangent of a quarter is the bulge.
    radius: (distance(point, end) * (1 + size * size)) / (4 * size),
    isLargeArc: size > 1,
    isSweep: bulge < 0,
  }
}

export function itemBulge(item: PolylineItem): number {
  if (item.type !== 'arc') return 0
  const sine = Math.min(1, distance(item.startPoint, item.endPoint) / (2 * item.radius))
  const short = Math.tan(Math.asin(sine) / 2) * (item.isSweep ? -1 : 1)
  return item.isLargeArc ? 1 / short : short
}

const vertexOf = (item: PolylineItem): PolylineVertex => ({
  point: { ...item.startPoint },
  startWidth: item.startWidth,
  endWidth: item.endWidth,
  bulge: itemBulge(item),
})

/** One vertex more than items; the last one stands for `lastItem`, or else for the end of the polyline. */
export function itemsToVertices(items: Items, lastItem?: PolylineItem): PolylineVertex[] {
  const { endPoint, startWidth } = items[items.length - 1] ?? {}
  const last = lastItem ? vertexOf(lastItem) : { point: { ...endPoint }, startWidth, endWidth: startWidth, bulge: 0 }
  return [...items.map(vertexOf), last]
}

export function equalPolylines(a: Partial<PolylineRecord>, b: Partial<PolylineRecord>, tol = DEFAULT_TOL): boolean {
  const first = withClosingItem(a)
  const second = withClosingItem(b)
  return first.length === second.length && first.every((item, i) => equalItems(item, second[i], tol))
}

function equalItems(a: PolylineItem, b: PolylineItem, tol: number): boolean {
  if (a.type !== b.type || !samePoint(a.startPoint, b.startPoint) || !samePoint(a.endPoint, b.endPoint)) return false
  if (!numberEqual(a.startWidth ?? 0, b.startWidth ?? 0, tol)) return false
  if (!numberEqual(a.endWidth ?? 0, b.endWidth ?? 0, tol)) return false
  if (a.type !== 'arc' || b.type !== 'arc') return true
  return a.isLargeArc === b.isLargeArc && a.isSweep === b.isSweep && numberEqual(a.radius, b.radius, tol)
}

/** Changes the given items. */
export function scaleItems(items: PolylineItem[], base: Point, factor: number): void {
  for (const item of items) {
    item.startPoint = add(base, mul(sub(item.startPoint, base), factor))
    item.endPoint = add(base, mul(sub(item.endPoint, base), factor))
    item.startWidth = Math.abs((item.startWidth ?? 0) * factor)
    item.endWidth = Math.abs((item.endWidth ?? 0) * factor)
    if (item.type === 'arc') item.radius *= Math.abs(factor)
  }
}

export function transformItems(items: Items, matrix: MatrixRecord): PolylineItem[] {
  const { a, b, c, d } = matrix
  const determinant = a * d - b * c
  const factor = Math.sqrt(Math.abs(determinant))
  const isUniform =
    numberEqual(a * a + b * b, c * c + d * d, DEFAULT_TOL * factor * factor) &&
    numberEqual(a * c + b * d, 0, DEFAULT_TOL * factor * factor)
  return items.map((item) => {
    const moved = copyItem(item)
    moved.startPoint = transform(item.startPoint, matrix)
    moved.endPoint = transform(item.endPoint, matrix)
    moved.startWidth = (item.startWidth ?? 0) * factor
    moved.endWidth = (item.endWidth ?? 0) * factor
    if (moved.type === 'arc') {
      moved.radius *= factor
      if (determinant < 0) moved.isSweep = !moved.isSweep
      // An uneven scaling makes no circle of a circle: the nearest thing is the arc over the image of the middle.
      if (!isUniform) {
        const middle = transform(itemPointAt(item, 0.5), matrix)
        Object.assign(moved, arcOver(moved.startPoint, middle, moved.endPoint))
      }
    }
    return moved
  })
}

export function reverseItems(items: Items): PolylineItem[] {
  const reversed: PolylineItem[] = []
  for (let i = items.length - 1; i >= 0; i--) {
    const item = items[i]
    if (item.type !== 'line' && item.type !== 'arc') continue
    const line = lineItem({ ...item.endPoint }, { ...item.startPoint }, item.endWidth, item.startWidth)
    reversed.push(item.type === 'arc' ? { ...line, ...reversedArc(item) } : line)
  }
  return reversed
}

const reversedArc = ({ radius, isLargeArc, isSweep }: PolylineArcItem) => ({
  type: 'arc' as const,
  radius,
  isLargeArc,
  isSweep: !isSweep,
})

/** A single item that runs to the left or straight up or down, turned round so that texts along it read forward. */
export function readForward(items: PolylineItem[]): PolylineItem[] {
  const [item] = items
  const runsForward = items.length !== 1 || item.endPoint.x - item.startPoint.x > DEFAULT_TOL
  return runsForward ? items : reverseItems(items)
}

/** Start, then the middle (when `option` is set) and the end of every item. */
export function gripPoints(items: Items, option = true): Point[] {
  if (!items.length) return []
  const grips = [items[0].startPoint]
  for (const item of items) {
    if (item.type !== 'line' && item.type !== 'arc') continue
    if (option) grips.push(item.type === 'arc' ? itemPointAt(item, 0.5) : midPoint(item.startPoint, item.endPoint))
    grips.push(item.endPoint)
  }
  return grips
}

/** The closed outline with the corners `p1` and `p2`, along the axes given. */
export function rectangleItems(p1: Point, p2: Point, xDir?: Point, yDir?: Point): PolylineItem[] {
  const corners =
    xDir && yDir
      ? [p1, footOnLine(p1, add(p1, xDir), p2), p2, footOnLine(p1, add(p1, yDir), p2)]
      : [p1, { x: p1.x, y: p2.y }, p2, { x: p2.x, y: p1.y }]
  return corners.map((corner, i) => lineItem({ ...corner }, { ...corners[(i + 1) % 4] }))
}

export function rectangleOf(p1: Point, p2: Point, xDir?: Point, yDir?: Point): Rect {
  const diagonal = sub(p2, p1)
  const along = (axis: Point | undefined, fallback: number) =>
    Math.abs(axis && xDir && yDir ? dot(diagonal, axis) / Math.hypot(axis.x, axis.y) : fallback)
  return {
    x: Math.min(p1.x, p2.x),
    y: Math.max(p1.y, p2.y),
    width: along(xDir, diagonal.x),
    height: along(yDir, diagonal.y),
  }
}
