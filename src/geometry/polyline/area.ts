import { arcCircle, arcSweep } from '../arc/arcMath.ts'
import { bboxToPoints, isPointInBbox } from '../base/bboxMath.ts'
import { meet, boxPieces, itemPiece } from '../intersect/meet.ts'
import { pointInPolygon, signedArea } from '../polygon/polygonMath.ts'
import type { Bbox, Point, PolylineArcItem, PolylineItem } from '../base/types.ts'
import { distance, side } from '../base/vec.ts'
import { vertices } from './items.ts'
import { itemArc } from './segments.ts'

/** What a ring of items encloses; the last item's end joins the first start. */

type Items = readonly PolylineItem[]

/** The polygon of the vertices, and beside every arc the part of its circle that the chord cuts off. */
export function enclosedArea(items: Items): number {
  let area = signedArea(vertices(items))
  for (const item of items) {
    if (item.type !== 'arc') continue
    const arc = itemArc(item)
    const sweep = arcSweep(arc)
    area += (item.isSweep ? -0.5 : 0.5) * arcCircle(arc).radius ** 2 * (sweep - Math.sin(sweep))
  }
  return Math.abs(area)
}

export function isInsideItems(items: Items, p: Point): boolean {
  let inside = pointInPolygon(p, vertices(items))
  for (const item of items) {
    if (item.type === 'arc' && isBesideChord(item, p)) inside = !inside
  }
  return inside
}

/** Whether the point lies between the arc and its chord. */
function isBesideChord(item: PolylineArcItem, p: Point): boolean {
  const { cx, cy, radius } = arcCircle(itemArc(item))
  const s = side(item.startPoint, item.endPoint, p)
  return (item.isSweep ? s > 0 : s <= 0) && distance({ x: cx, y: cy }, p) < radius
}

/** Whether the box lies inside the ring: its corners do, and the outline neither crosses nor enters it. */
export function isBoxInsideItems(items: Items, box: Bbox): boolean {
  if (!bboxToPoints(box).every((corner) => isInsideItems(items, corner))) return false
  const sides = boxPieces(box)
  return !items.some(
    (item) => isPointInBbox(box, item.startPoint) || sides.some((edge) => meet(itemPiece(item), edge).length > 0),
  )
}
