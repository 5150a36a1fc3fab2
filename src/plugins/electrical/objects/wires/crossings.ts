import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { bboxToRect, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { sliceItems } from '#geometry/polyline/params.ts'
import { itemFraction, itemLength } from '#geometry/polyline/segments.ts'
import { vertices } from '#geometry/polyline/items.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { type Span, shownSpans } from '#plugins/shared/lines/gaps.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from './planeWiring.ts'

/** Millimetres on paper between a wire and the ends of the one that it parts. */
export const GAP = 1
/** Crossings that are closer to the end of a piece are joints. */
const JOINT = 1e-3
const REACH = 1

/** What lies in a space, as it will be after the step. Sheets have no index. */
export function entitiesNear(
  box: Bbox,
  parentId: string | undefined,
  transaction: BatchRequestTransaction,
): DbEntity[] {
  const { drawing, updateItems } = transaction
  const found = transaction.searchEntities(box, parentId)
  if (!parentId || parentId === drawing.id) return found
  const stored = entitiesIn(drawing, parentId, box).filter((one) => !one.isDestroyed() && !updateItems.has(one.cid))
  return [...stored, ...found]
}

export const besideWire = (wire: DbPlaneWiring, transaction: BatchRequestTransaction, reach = REACH): DbEntity[] =>
  entitiesNear(expandBbox(wire.bbox(), reach), wire.parentId, transaction)

/** Those that may be cut for it, or cut it. Most in the box of a long one lie far from it. */
export const wiresBeside = (
  wire: DbPlaneWiring,
  transaction: BatchRequestTransaction,
  reach = REACH,
): DbPlaneWiring[] =>
  besideWire(wire, transaction, reach).filter(
    (other): other is DbPlaneWiring =>
      isDbPlaneWiring(other) &&
      other !== wire &&
      !other.locked &&
      wire.toGeo().isIntersectedWith(bboxToRect(expandBbox(other.bbox(), reach))),
  )

/** Where two wires cross. At the end of a piece they meet, and nothing has to be cut. */
export function crossingsOf(wire: DbPlaneWiring, other: DbPlaneWiring): Point[] {
  const ends = [...vertices(wire.pieces), ...vertices(other.pieces)]
  const found = wire.toGeo().intersectWith(other.toGeo())
  return found.filter((point) => !ends.some((end) => samePoint(end, point, JOINT)))
}

/** A wire by the lengths along it. */
class Measured {
  private readonly lengths: number[]
  readonly length: number
  constructor(private readonly items: readonly PolylineItem[]) {
    this.lengths = items.map(itemLength)
    this.length = this.lengths.reduce((sum, one) => sum + one, 0)
  }
  /** Every place where the wire passes the point. */
  placesOf(point: Point): number[] {
    let before = 0
    return this.items.flatMap((item, i) => {
      const fraction = itemFraction(item, point, JOINT)
      const start = before
      before += this.lengths[i]
      return fraction === undefined ? [] : [start + fraction * this.lengths[i]]
    })
  }
  private param(at: number): number {
    let before = 0
    for (const [i, length] of this.lengths.entries()) {
      if (at <= before + length) return i + (length ? (at - before) / length : 0)
      before += length
    }
    return this.items.length
  }
  between([from, to]: Span): PolylineItem[] {
    return sliceItems(this.items, this.param(from), this.param(to))
  }
}

/** What is left of the pieces without these stretches; nothing when all would go. */
export function withoutStretches(
  items: readonly PolylineItem[],
  hiddenOf: (placesOf: (point: Point) => number[]) => Span[],
): PolylineItem[][] {
  const path = new Measured(items)
  return shownSpans(
    path.length,
    hiddenOf((point) => path.placesOf(point)),
  ).map((span) => path.between(span))
}

/** With a gap around each of the points. */
export const gapped = (items: readonly PolylineItem[], points: readonly Point[], gap: number): PolylineItem[][] =>
  withoutStretches(items, (placesOf) =>
    points.flatMap((point) => placesOf(point).map((at): Span => [at - gap, at + gap])),
  )

/**
 * Puts the parts of a wire in its place. The first one stays the wire; the others are new and look like it. A wire of
 * which nothing would be left stays whole.
 */
export function divideWire(
  wire: DbPlaneWiring,
  [first, ...rest]: PolylineItem[][],
  transaction: BatchRequestTransaction,
): DbPlaneWiring[] {
  if (!first) return [wire]
  wire.setPieces(first)
  transaction.updateEntity(wire)
  return [wire, ...rest.map((items) => transaction.newEntityByDbModel(wire.copyAlong(items)))]
}

/** Cuts a wire where others lie over it. */
export const cutWire = (
  wire: DbPlaneWiring,
  points: readonly Point[],
  gap: number,
  transaction: BatchRequestTransaction,
): DbPlaneWiring[] => (points.length ? divideWire(wire, gapped(wire.pieces, points, gap), transaction) : [wire])
