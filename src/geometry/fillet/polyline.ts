import { itemPiece } from '../intersect/meet.ts'
import { isClosed, lineItem, reverseItems } from '../polyline/items.ts'
import { nearestOnItem } from '../polyline/segments.ts'
import type { Point, PolylineItem } from '../base/types.ts'
import { midPoint, samePoint } from '../base/vec.ts'
import { type Corner, type CornerOptions, joinAt, type NoCorner, type Shape } from './corner.ts'

type Items = readonly PolylineItem[]

/** The joined polyline, or without trimming the joint alone. */
export type Joined = { items: PolylineItem[] } | { joint: PolylineItem[] } | NoCorner

function shapeItem(shape: Shape, startWidth: number, endWidth: number): PolylineItem {
  const line = lineItem({ ...shape.start! }, { ...shape.end! }, startWidth, endWidth)
  if (!('radius' in shape)) return line
  const { radius, isLargeArc, isSweep } = shape
  return { ...line, type: 'arc', radius, isLargeArc, isSweep }
}

const cutItem = (item: PolylineItem, shape: Shape | undefined): PolylineItem =>
  shapeItem(shape!, item.startWidth, item.endWidth)

const jointItems = ({ joint }: Corner, width: number): PolylineItem[] => (joint ? [shapeItem(joint, width, width)] : [])

function nearestIndex(items: Items, pos: Point): number {
  const distances = items.map((item) => nearestOnItem(item, pos).distance)
  return distances.indexOf(Math.min(...distances))
}

const cornerOf = (
  p: PolylineItem,
  q: PolylineItem,
  pos1: Point,
  pos2: Point,
  radius: number,
  options?: CornerOptions,
) => joinAt({ piece: itemPiece(p), pos: pos1 }, { piece: itemPiece(q), pos: pos2 }, radius, options)

/** Joins two polylines into one that runs like the first; another curve comes as a polyline of one item. */
export function joinPolylines(
  first: Items,
  second: Items,
  firstPos: Point,
  secondPos: Point,
  radius: number,
  options?: CornerOptions,
): Joined {
  const i = nearestIndex(first, firstPos)
  const j = nearestIndex(second, secondPos)
  const corner = cornerOf(first[i], second[j], firstPos, secondPos, radius, options)
  if (typeof corner === 'string') return corner
  const joint = jointItems(corner, first[i].startWidth)
  if (options?.trim === false) return { joint }
  const kept1 = cutItem(first[i], corner.first)
  const kept2 = cutItem(second[j], corner.second)
  const items = [
    ...reverseItems(fromCut(first, i, kept1, corner.cuts[0])),
    ...joint,
    ...fromCut(second, j, kept2, corner.cuts[1]),
  ]
  return { items: samePoint(kept1.startPoint, corner.cuts[0]) ? reverseItems(items) : items }
}

/** What begins at the cut in an item; of a closed polyline everything but the piece that was cut off. */
function fromCut(items: Items, index: number, kept: PolylineItem, cut: Point): PolylineItem[] {
  const before = items.slice(0, index)
  const after = items.slice(index + 1)
  const closed = isClosed(items)
  return samePoint(kept.startPoint, cut)
    ? [kept, ...after, ...(closed ? before : [])]
    : reverseItems([...(closed ? after : []), ...before, kept])
}

/** Joins two segments of one polyline; what lies between them goes. Nothing when they can't follow each other. */
export function joinWithin(
  items: Items,
  firstPos: Point,
  secondPos: Point,
  radius: number,
  options?: CornerOptions,
): Joined | undefined {
  const picked = [
    { index: nearestIndex(items, firstPos), pos: firstPos },
    { index: nearestIndex(items, secondPos), pos: secondPos },
  ]
  const [p, q] = picked[0].index > picked[1].index ? picked.reverse() : picked
  if (p.index === q.index) return undefined
  const corner = cornerOf(items[p.index], items[q.index], p.pos, q.pos, radius, options)
  if (typeof corner === 'string') return corner
  const joint = jointItems(corner, items[p.index].endWidth)
  if (options?.trim === false) return { joint }
  const first = cutItem(items[p.index], corner.first)
  const second = cutItem(items[q.index], corner.second)
  const firstEnds = samePoint(first.endPoint, corner.cuts[0])
  const secondStarts = samePoint(second.startPoint, corner.cuts[1])
  if (firstEnds && secondStarts) {
    return { items: [...items.slice(0, p.index), first, ...joint, second, ...items.slice(q.index + 1)] }
  }
  // Joined the other way round, the segments and what lies between them make a closed polyline.
  if (firstEnds || secondStarts) return undefined
  return { items: [first, ...items.slice(p.index + 1, q.index), second, ...reverseItems(joint)] }
}

/** Rounds or cuts off every corner between two straight segments that are long enough for it; at least one has to be. */
export function joinEveryCorner(items: Items, radius: number, options?: CornerOptions): Joined {
  const result = [...items]
  const joints: PolylineItem[][] = items.map(() => [])
  const middle = (item: PolylineItem) => midPoint(item.startPoint, item.endPoint)
  let why: NoCorner = 'collinear'
  for (let i = 0; i < items.length; i++) {
    const next = (i + 1) % items.length
    if (next === 0 && !isClosed(items)) break
    const [p, q] = [result[i], result[next]]
    if (p.type !== 'line' || q.type !== 'line') continue
    const corner = cornerOf(p, q, middle(p), middle(q), radius, options)
    if (typeof corner === 'string') {
      if (why === 'collinear') why = corner
      continue
    }
    result[i] = cutItem(p, corner.first)
    result[next] = cutItem(q, corner.second)
    joints[i] = jointItems(corner, p.endWidth)
  }
  if (!joints.some(({ length }) => length)) return why
  if (options?.trim === false) return { joint: joints.flat() }
  return { items: result.flatMap((item, i) => [item, ...joints[i]]) }
}
