import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { bboIntersect, countPointsBbox, expandBbox, isIntersected } from '#geometry/base/bboxMath.ts'
import { itemPiece, type Piece } from '#geometry/intersect/meet.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { GeoXLine } from '#geometry/line/xline.ts'
import { lerp, unit } from '#geometry/base/vec.ts'

const withItems = new Set<string>([ObjectNameEnum.Line, ObjectNameEnum.Arc, ObjectNameEnum.PolylinePlus])

/** A sloping line is followed by so many small boxes: one around all of it would hold half of what is in view. */
const STRETCHES = 24

function itemsOf(target: DbEntity): PolylineItem[] {
  return withItems.has(target.typeName) ? ([target.toPolylineItem() ?? []].flat() as PolylineItem[]) : []
}

/** Boxes that cover a curve, each holding little else. */
export function coverOf(target: DbEntity): Bbox[] {
  const items = itemsOf(target)
  if (!items.length || items.length > STRETCHES || items.some(({ type }) => type === 'arc')) return [target.bbox()]
  const count = Math.ceil(STRETCHES / items.length)
  return items.flatMap(({ startPoint, endPoint }) => boxesBetween(startPoint, endPoint, count))
}

/**
 * Boxes that cover the way on which the ends of a curve run on through the view. Thousands of entities may be in view,
 * and few lie there. For curves that it doesn't know it is the whole view.
 */
export function wayOf(target: DbEntity, view: Bbox): Bbox[] {
  const items = itemsOf(target)
  if (!items.length) return [view]
  const ends = items.length > 1 ? [items[0], items[items.length - 1]] : items
  return ends.map(itemPiece).flatMap((piece) => boxesAlong(piece, view))
}

function boxesAlong(piece: Piece, view: Bbox): Bbox[] {
  if ('circle' in piece) {
    const { cx, cy, radius } = piece.circle
    const box = { minX: cx - radius, minY: cy - radius, maxX: cx + radius, maxY: cy + radius }
    return isIntersected(box, view) ? [bboIntersect(box, view)] : []
  }
  const line = new GeoXLine(piece.a, unit(piece.v)).xlineToLineByBbox(view)
  return line ? boxesBetween(line.p1, line.p2, STRETCHES) : []
}

function boxesBetween(start: Point, end: Point, count: number): Bbox[] {
  return Array.from({ length: count }, (_, i) => {
    const [from, to] = [i, i + 1].map((k) => lerp(start, end, k / count))
    return expandBbox(countPointsBbox([from, to]), DEFAULT_TOL)
  })
}
