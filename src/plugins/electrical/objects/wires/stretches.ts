import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { vertices } from '#geometry/polyline/items.ts'
import { sliceItems } from '#geometry/polyline/params.ts'
import { itemFraction, itemLength } from '#geometry/polyline/segments.ts'
import { type Span, shownSpans } from '#plugins/shared/lines/gaps.ts'
import type { DbPlaneWiring } from './planeWiring.ts'

/** Millimetres on paper between a wire and the ends of the one that it parts. */
export const GAP = 1
/** Crossings that are closer to the end of a piece are joints. */
const JOINT = 1e-3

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
