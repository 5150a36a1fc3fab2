import { DEFAULT_TOL } from '#common/tolerance.ts'
import { isIntersected } from '../bboxMath.ts'
import { itemPiece, meet, segment, straightsMeet } from '../intersect/meet.ts'
import { areCollinear, footRatio } from '../lineMath.ts'
import type { Bbox, Point, PolylineItem } from '../types.ts'
import { distance } from '../vec.ts'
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
 * The pairs i < j of boxes that touch, in order. The boxes are walked from left to right, since a contour line may have
 * thousands of items.
 */
export function overlappingPairs(boxes: readonly Bbox[]): [number, number][] {
  const byLeft = boxes.map((_, i) => i).sort((i, j) => boxes[i].minX - boxes[j].minX)
  const pairs: [number, number][] = []
  let open: number[] = []
  for (const i of byLeft) {
    open = open.filter((j) => boxes[j].maxX >= boxes[i].minX - DEFAULT_TOL)
    for (const j of open) {
      if (isIntersected(boxes[i], boxes[j])) pairs.push(i < j ? [i, j] : [j, i])
    }
    open.push(i)
  }
  return pairs.sort((a, b) => a[0] - b[0] || a[1] - b[1])
}

/** A crossing of two vertex chains; the parameters are the index of the chord and the ratio along it. */
export interface ChordCrossing {
  point: Point
  p1: number
  p2: number
}

/** Arc items count as their chords. */
export function chainCrossings(first: readonly Point[], second: readonly Point[]): ChordCrossing[] {
  const found: ChordCrossing[] = []
  for (let i = 0; i + 1 < first.length; i++) {
    for (let j = 0; j + 1 < second.length; j++) addCrossing(found, first, i, second, j)
  }
  return found
}

/** The crossings of chords that don't follow one another; the closing vertex of a ring is one. */
export function chainSelfCrossings(chain: readonly Point[]): ChordCrossing[] {
  const found: ChordCrossing[] = []
  for (let i = 0; i + 1 < chain.length; i++) {
    for (let j = i + 2; j + 1 < chain.length; j++) addCrossing(found, chain, i, chain, j)
  }
  return found
}

function addCrossing(found: ChordCrossing[], first: readonly Point[], i: number, second: readonly Point[], j: number) {
  const [a, b, c, d] = [first[i], first[i + 1], second[j], second[j + 1]]
  const point = straightsMeet(segment(a, b), segment(c, d), false, DEFAULT_TOL)
  if (point) found.push({ point, p1: i + footRatio(a, b, point), p2: j + footRatio(c, d, point) })
}

/** Whether chords of the two chains lie on one line and share a stretch of it. */
export function chainsOverlap(first: readonly Point[], second: readonly Point[]): boolean {
  for (let i = 0; i + 1 < first.length; i++) {
    for (let j = 0; j + 1 < second.length; j++) {
      if (segmentsOverlap(first[i], first[i + 1], second[j], second[j + 1])) return true
    }
  }
  return false
}

function segmentsOverlap(a: Point, b: Point, c: Point, d: Point): boolean {
  const l = distance(a, b)
  if (l === 0 || !areCollinear({ p1: a, p2: b }, { p1: c, p2: d })) return false
  const t = footRatio(a, b, c)
  const u = footRatio(a, b, d)
  return (Math.min(1, Math.max(t, u)) - Math.max(0, Math.min(t, u))) * l > DEFAULT_TOL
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
