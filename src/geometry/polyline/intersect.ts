import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { isIntersected } from '../base/bboxMath.ts'
import { itemPiece, meet, segment } from '../intersect/meet.ts'
import { GeoLine } from '../line/line.ts'
import type { TwoPoints } from '../line/lineMath.ts'
import type { Bbox, Point, PolylineItem } from '../base/types.ts'
import { itemBox } from './segments.ts'

/** Where polylines meet themselves and each other. */

/** Snapping asks on every pointer move, each time with a new geometry over the same list of items. */
const selfCrossings = new WeakMap<readonly PolylineItem[], readonly Point[]>()

export function cachedSelfIntersection(items: readonly PolylineItem[]): readonly Point[] {
  let points = selfCrossings.get(items)
  if (!points) selfCrossings.set(items, (points = selfIntersection(items)))
  return points
}

/** Where any two items meet, pair by pair; the joints of items that turn are among the points. */
export function selfIntersection(items: readonly PolylineItem[]): Point[] {
  const pieces = items.map(itemPiece)
  return overlappingPairs(items.map(itemBox)).flatMap(([i, j]) => meet(pieces[i], pieces[j]))
}

/**
 * The pairs i < j of boxes that touch, in order; only those that `matters` accepts. The boxes are walked from left to
 * right, since a contour line may have thousands of items.
 */
export function overlappingPairs(
  boxes: readonly Bbox[],
  matters: (i: number, j: number) => boolean = () => true,
): [number, number][] {
  const byLeft = boxes.map((_, i) => i).sort((i, j) => boxes[i].minX - boxes[j].minX)
  const pairs: [number, number][] = []
  let open: number[] = []
  for (const k of byLeft) {
    open = open.filter((other) => boxes[other].maxX >= boxes[k].minX - DEFAULT_TOL)
    for (const other of open) {
      const [i, j] = k < other ? [k, other] : [other, k]
      if (matters(i, j) && isIntersected(boxes[i], boxes[j])) pairs.push([i, j])
    }
    open.push(k)
  }
  return pairs.sort((a, b) => a[0] - b[0] || a[1] - b[1])
}

/** A crossing of two vertex chains; the parameters are the index of the chord and the ratio along it. */
export interface ChordCrossing {
  point: Point
  p1: number
  p2: number
}

/** The chords of a vertex chain; arc items count as theirs. */
const chords = (chain: readonly Point[]): TwoPoints[] => chain.slice(1).map((p2, i) => ({ p1: chain[i], p2 }))

function chordCrossing(a: TwoPoints, i: number, b: TwoPoints, j: number): ChordCrossing[] {
  const crossing = GeoLine.intersect(a, b)
  return crossing ? [{ point: crossing.point, p1: i + crossing.p1, p2: j + crossing.p2 }] : []
}

export function chainCrossings(first: readonly Point[], second: readonly Point[]): ChordCrossing[] {
  const others = chords(second)
  return chords(first).flatMap((a, i) => others.flatMap((b, j) => chordCrossing(a, i, b, j)))
}

/** The crossings of chords that don't follow one another; the closing vertex of a ring is one. */
export function chainSelfCrossings(chain: readonly Point[]): ChordCrossing[] {
  const all = chords(chain)
  return all.flatMap((a, i) => all.slice(i + 2).flatMap((b, j) => chordCrossing(a, i, b, i + 2 + j)))
}

/** Whether chords of the two chains lie on one line and share a stretch of it. */
export function chainsOverlap(first: readonly Point[], second: readonly Point[]): boolean {
  const others = chords(second)
  return chords(first).some((a) => others.some((b) => GeoLine.hasOverlap(a, b)))
}

/** One point where the line touches the circle; nothing when they don't meet. */
export function countCircleAndLineIntersect(
  center: Point,
  radius: number,
  lineP1: Point,
  lineP2: Point,
): Point[] | undefined {
  const points = meet({ circle: { cx: center.x, cy: center.y, radius } }, segment(lineP1, lineP2), { extended: true })
  return points.length ? points : undefined
}

/** The roots of a·x² + b·x + c, equal ones twice; nothing when they are not real. */
export function countUnaryQuadraticEquation(a: number, b: number, c: number): [number, number] | undefined {
  if (a === 0) return b === 0 ? undefined : [-c / b, -c / b]
  const discriminant = b * b - 4 * a * c
  if (discriminant < 0) return undefined
  // Adding numbers of one sign keeps the digits that b² and 4ac have in common.
  const q = -(b + Math.sign(b || 1) * Math.sqrt(discriminant)) / 2
  return q === 0 ? [0, 0] : [q / a, c / q]
}
