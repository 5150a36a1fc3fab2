import type { Point } from '../base/types.ts'
import { add, cross, dot, lerp, midPoint, mul, samePoint, side, sub } from '../base/vec.ts'

/** Functions on rings of points; the last point joins the first, whether it is repeated or not. */

type Ring = readonly Point[]

/** Positive for a ring that runs counter-clockwise. */
export function signedArea(ring: Ring): number {
  let twice = 0
  for (let i = 2; i < ring.length; i++) twice += side(ring[0], ring[i - 1], ring[i])
  return twice / 2
}

export const polygonArea = (ring: Ring): number => Math.abs(signedArea(ring))

/** The centre of the enclosed area; for a ring without area the middle between its outermost points. */
export function getPolygonGeoCenter(ring: Ring): Point {
  if (!ring.length) return { x: 0, y: 0 }
  // Measured from the first point: products of building coordinates would lose their last digits.
  const origin = ring[0]
  let twice = 0
  let sum = { x: 0, y: 0 }
  for (let i = 2; i < ring.length; i++) {
    const a = sub(ring[i - 1], origin)
    const b = sub(ring[i], origin)
    const part = cross(a, b)
    twice += part
    sum = add(sum, mul(add(a, b), part))
  }
  if (Math.abs(twice) > 0) return add(origin, mul(sum, 1 / (3 * twice)))
  const [first, last] = ring.reduce(
    ([min, max], p) => [comesBefore(p, min) ? p : min, comesBefore(max, p) ? p : max],
    [origin, origin],
  )
  return midPoint(first, last)
}

const comesBefore = (a: Point, b: Point) => a.y < b.y || (a.y === b.y && a.x < b.x)

/** Even-odd crossing test; a point on the outline gets whatever the crossings give. */
export function pointInPolygon(point: Point, ring: Ring): boolean {
  let inside = false
  let previous = ring[ring.length - 1]
  for (const current of ring) {
    if (current.y > point.y !== previous.y > point.y) {
      const x = current.x + ((previous.x - current.x) * (point.y - current.y)) / (previous.y - current.y)
      if (point.x < x) inside = !inside
    }
    previous = current
  }
  return inside
}

/**
 * Whether the crossings to the left and to the right of the point are both odd. At the height of a corner its two sides
 * must count once where the outline passes and not at all (or twice) where it turns back, which holds when of each side
 * one end counts. Both choices of that end are tried, so that the lowest and the highest points count as inside.
 */
export function isPointInPoly(point: Point, ring: Ring, tol = 1e-5): boolean {
  return isBetweenCrossings(point, ring, tol, true) || isBetweenCrossings(point, ring, tol, false)
}

function isBetweenCrossings({ x, y }: Point, ring: Ring, tol: number, lowEndCounts: boolean): boolean {
  let left = 0
  let right = 0
  let a = ring[ring.length - 1]
  for (const b of ring) {
    const low = Math.min(a.y, b.y)
    const high = Math.max(a.y, b.y)
    if (high - low > tol && (lowEndCounts ? low <= y && y < high : low < y && y <= high)) {
      if (a.x + ((b.x - a.x) * (y - a.y)) / (b.y - a.y) <= x) left++
      else right++
    }
    a = b
  }
  return left % 2 === 1 && right % 2 === 1
}

/**
 * The hull counter-clockwise from its lowest (then leftmost) point, without points on its edges. Fewer than four points
 * are given back as they are.
 */
export function convexHull(points: Point[]): Point[] {
  if (points.length < 4) return points
  const sorted = [...points].sort((a, b) => a.y - b.y || a.x - b.x)
  const up = hullChain(sorted)
  const down = hullChain(sorted.reverse())
  const hull = [...up.slice(0, -1), ...down.slice(0, -1)]
  return hull.length ? hull.map(({ x, y }) => ({ x, y })) : [{ ...sorted[0] }]
}

/** The points that are left when only left turns are allowed. */
function hullChain(sorted: Ring): Point[] {
  const chain: Point[] = []
  for (const p of sorted) {
    if (chain.length && samePoint(chain[chain.length - 1], p)) continue
    while (chain.length > 1 && !turnsLeft(chain[chain.length - 2], chain[chain.length - 1], p)) chain.pop()
    chain.push(p)
  }
  return chain
}

/** Where the way leads back, the least turn counts: `b` is the farthest point there. */
function turnsLeft(a: Point, b: Point, c: Point): boolean {
  const ab = sub(b, a)
  const bc = sub(c, b)
  const least = dot(ab, bc) < 0 ? 0 : 1e-12 * Math.hypot(ab.x, ab.y) * Math.hypot(bc.x, bc.y)
  return cross(ab, bc) > least
}

/** Sutherland–Hodgman: the part of the subject within the convex, counter-clockwise clip ring; empty when none is left. */
export function clipPolygon(subject: Ring, clip: Ring): Point[] {
  let kept = [...subject]
  clip.forEach((a, i) => {
    const b = clip[(i + 1) % clip.length]
    const input = kept
    kept = []
    let s = input[input.length - 1]
    for (const e of input) {
      const sSide = side(a, b, s)
      const eSide = side(a, b, e)
      if (sSide > 0 !== eSide > 0) kept.push(lerp(s, e, sSide / (sSide - eSide)))
      if (eSide > 0) kept.push(e)
      s = e
    }
  })
  return kept
}

/**
 * The area that two simple polygons share. Each is the signed sum of the triangles from one corner to its sides, and
 * triangles are convex, so that neither polygon has to be.
 */
export function sharedArea(a: Ring, b: Ring): number {
  let sum = 0
  for (const one of signedTriangles(a)) {
    for (const other of signedTriangles(b)) {
      const common = clipPolygon(one.corners, other.corners)
      if (common.length) sum += one.sign * other.sign * polygonArea(common)
    }
  }
  return Math.abs(sum)
}

function signedTriangles(ring: Ring): { corners: Point[]; sign: number }[] {
  const triangles = []
  for (let i = 2; i < ring.length; i++) {
    const turn = side(ring[0], ring[i - 1], ring[i])
    if (turn > 0) triangles.push({ corners: [ring[0], ring[i - 1], ring[i]], sign: 1 })
    if (turn < 0) triangles.push({ corners: [ring[0], ring[i], ring[i - 1]], sign: -1 })
  }
  return triangles
}

/**
 * The part of a closed outline between two trim points, as parameters. `corners` are those of its corners (0, 1, … n - 1);
 * n is the start again. A part across the first corner is listed from its end backwards.
 */
export function filterPoints(corners: readonly number[], start: number, end: number): number[] {
  const wrapped = (param: number) => (param === corners.length ? 0 : param)
  if (start === end) return [start, end]
  if (start < end) return [start, ...corners.filter((k) => k > start && k < end), wrapped(end)]
  const down = [...corners].reverse()
  return [end, ...down.filter((k) => k < end), ...down.filter((k) => k > start), wrapped(start)]
}
