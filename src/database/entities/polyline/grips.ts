import type { GripPoint, VertexEditorEntry } from '#database/core/objects/entity.ts'
import { IconEnum, VertexEditorType } from '#database/core/objects/enums.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { copyItem, gripPoints } from '#geometry/polyline/items.ts'
import { arcOver, itemPointAt } from '#geometry/polyline/segments.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'

/** Grip 0 is the first start; item k adds its middle as grip 2k + 1 and its end as grip 2k + 2. */

type Items = readonly PolylineItem[]

export const itemOfGrip = (grip: number): number => (grip === 0 ? 0 : Math.ceil(grip / 2) - 1)

/** With `middles` false the vertices alone. */
export function polylineGrips(items: Items, middles = true): GripPoint[] {
  const points = gripPoints(items, middles)
  if (!middles) return points.map(({ x, y }) => ({ x, y }))
  return points.map(({ x, y }, i) =>
    i % 2 ? { x, y, type: IconEnum.vertexCenter, rotate: GeoPoint.angle(points[i - 1], points[i + 1]) } : { x, y },
  )
}

export function gripMenu(items: Items, grip: number): VertexEditorEntry[] {
  const entries: VertexEditorEntry[] = [
    { name: 'noun.vertexEditor.stretch', type: VertexEditorType.MV },
    { name: 'noun.vertexEditor.add', type: VertexEditorType.ADD },
  ]
  if (items.length < 2) return entries
  if (grip % 2 === 0) return [...entries, { name: 'noun.vertexEditor.del', type: VertexEditorType.DEL }]
  const name = items[Math.floor(grip / 2)]?.type === 'arc' ? 'noun.vertexEditor.toLine' : 'noun.vertexEditor.toArc'
  return [...entries, { name, type: VertexEditorType.CUS }]
}

/** `item` runs on to the end of the next one. */
const joined = (item: PolylineItem, next: PolylineItem): PolylineItem => ({ ...item, endPoint: next.endPoint })

/** The items without a vertex; the first and the last vertex of a ring are one. */
export function withoutVertex(items: Items, grip: number, closed: boolean): PolylineItem[] {
  const last = items.length - 1
  const vertex = grip / 2
  if (items.length < 2 || !Number.isInteger(vertex) || vertex < 0 || vertex > items.length) return [...items]
  if (vertex > 0 && vertex <= last) {
    const [item, next] = [items[vertex - 1], items[vertex]]
    return [...items.slice(0, vertex - 1), joined(item, next), ...items.slice(vertex + 1)]
  }
  if (closed && samePoint(items[last].endPoint, items[0].startPoint)) {
    if (items.length < 3) return [...items]
    return [...items.slice(1, last), joined(items[last], items[0])]
  }
  return vertex === 0 ? items.slice(1) : items.slice(0, last)
}

/**
 * The items with one more vertex: within the segment of a middle grip or the one that begins at a vertex. At its end an
 * open polyline goes on to the new vertex.
 */
export function withVertex(items: Items, grip: number, pos: Point, closed: boolean): PolylineItem[] {
  const { x, y } = pos
  const last = items[items.length - 1]
  if (!last || items.some((item) => samePoint(pos, item.startPoint) || samePoint(pos, item.endPoint))) return [...items]
  const atEnd = grip === 2 * items.length
  if (atEnd && !closed) {
    const { endPoint, endWidth } = last
    return [...items, { type: 'line', startPoint: endPoint, endPoint: { x, y }, startWidth: endWidth, endWidth }]
  }
  const at = atEnd ? 0 : Math.floor(grip / 2)
  const item = items[at]
  const width = ((item.startWidth ?? 0) + (item.endWidth ?? 0)) / 2
  const first = { ...item, endPoint: { x, y }, endWidth: width }
  const second = { ...item, startPoint: { x, y }, startWidth: width }
  // Both halves of an arc still pass points that it passed.
  if (item.type === 'arc') {
    Object.assign(first, arcOver(first.startPoint, itemPointAt(item, 0.25), first.endPoint))
    Object.assign(second, arcOver(second.startPoint, itemPointAt(item, 0.75), second.endPoint))
  }
  return [...items.slice(0, at), first, second, ...items.slice(at + 1)]
}

/** The items with one turned from a line into an arc through `pos`, or from an arc into a line. */
export function withChangedItem(items: Items, index: number, pos: Point | undefined): PolylineItem[] {
  return items.map((item, i) => {
    if (i !== index) return item
    const { startPoint, endPoint, startWidth, endWidth } = copyItem(item)
    const line: PolylineItem = { type: 'line', startPoint, endPoint, startWidth, endWidth }
    if (item.type === 'arc') return line
    const arc = pos && arcOver(startPoint, pos, endPoint)
    return arc ? { ...line, ...arc, type: 'arc' } : line
  })
}
