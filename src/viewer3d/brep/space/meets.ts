/*
 * Finds where lines, segments and planes meet, and tells whether points lie on segments or in
 * polygons; a missing meeting is null. The segment test against a plane first cuts the whole line,
 * then asks isPointInSegment whether the cut lies within reach. The polygon test drops everything
 * into two dimensions and lifts each edge back to z = 0, so outlines get the same distance
 * tolerance as segments in space.
 */
import { type Vector2, Vector3 } from 'three'
import { nearestOnSegment } from './lines.ts'
import { DISTANCE_TOL } from './tolerance.ts'
import { between, buildVector3, type Coords, isPointCoin } from './vectors.ts'

export interface Segment2D {
  start: FlatPoint
  end: FlatPoint
}

type FlatPoint = Pick<Vector2, 'x' | 'y'>

/** Cosine between a segment and a normal below which the segment runs along the plane. */
const ALONG = 1e-4
const ALONG_LINE = 1e-6
/**
 * Bounds a cross product of directions that keep their lengths, so it is an area and not a sine.
 */
const PARALLEL = 1e-6

/** Whether a point lies on a segment, its ends included. */
export function isPointInSegment(start: Coords, end: Coords, point: Coords): boolean {
  return isPointCoin(nearestOnSegment(point, start, end), point, DISTANCE_TOL)
}

export function isPointInSegment2D(start: FlatPoint, end: FlatPoint, point: FlatPoint): boolean {
  const lift = ({ x, y }: FlatPoint) => ({ x, y, z: 0 })
  return isPointInSegment(lift(start), lift(end), lift(point))
}

/** Where a segment meets a plane. */
export function getLinePlaneIntersection(
  planePoint: Coords,
  normal: Coords,
  start: Coords,
  end: Coords,
): Vector3 | null {
  const direction = between(end, start).normalize()
  // The normal is not normalised here: its length cancels in the ratio below but scales what is
  // compared with ALONG, so pass a unit normal.
  const slope = direction.dot(normal as Vector3)
  if (Math.abs(slope) <= ALONG) return null
  const ratio = between(start, planePoint).dot(normal as Vector3) / slope
  const point = buildVector3(start).addScaledVector(direction, ratio)
  return isPointInSegment(start, end, point) ? point : null
}

/** Where the whole line through two points meets a plane. */
export function getInfiniteLinePlaneIntersection(
  p: Coords,
  q: Coords,
  planePoint: Coords,
  normal: Coords,
): Coords | null {
  const direction = between(q, p).normalize()
  const unit = buildVector3(normal).normalize()
  const slope = unit.dot(direction)
  if (Math.abs(slope) < ALONG_LINE) return null
  const { x, y, z } = buildVector3(p).addScaledVector(direction, between(p, planePoint).dot(unit) / slope)
  return { x, y, z }
}

const cross = (a: FlatPoint, b: FlatPoint) => a.x * b.y - a.y * b.x
const minus = (a: FlatPoint, b: FlatPoint): FlatPoint => ({ x: a.x - b.x, y: a.y - b.y })

export function getLineLineIntersection2D(first: Segment2D, second: Segment2D): FlatPoint | null {
  const d1 = minus(first.end, first.start)
  const d2 = minus(second.end, second.start)
  const determinant = cross(d1, d2)
  if (Math.abs(determinant) < PARALLEL) return null
  const offset = minus(second.start, first.start)
  // For (0,0)–(2,2) and (0,2)–(2,0) the determinant is -8 and both cross products are -4, so both
  // shares are 0.5 and the point is (1, 1).
  const along1 = cross(offset, d2) / determinant
  const along2 = cross(offset, d1) / determinant
  if (along1 < 0 || along1 > 1 || along2 < 0 || along2 > 1) return null
  return { x: first.start.x + along1 * d1.x, y: first.start.y + along1 * d1.y }
}

/** Whether a point of a polygon's plane lies in it or on its outline. */
export function isPointInPolygon(point: Coords, polygon: readonly Coords[], normal: Coords): boolean {
  const { x, y, z } = buildVector3(normal).normalize()
  // Each candidate is perpendicular to the normal; the choice keeps its length from being zero,
  // even for (0, 1, 0), which gives (0, 0, 1).
  const right = (Math.abs(x) > Math.abs(z) ? new Vector3(-y, x, 0) : new Vector3(0, -z, y)).normalize()
  const ahead = new Vector3(x, y, z).cross(right)
  const flat = (p: Coords): FlatPoint => ({ x: right.dot(p as Vector3), y: ahead.dot(p as Vector3) })
  const p = flat(point)
  const corners = polygon.map(flat)
  let turns = 0
  for (const [i, u] of corners.entries()) {
    const v = corners[(i + 1) % corners.length]
    if (isPointInSegment2D(u, v, p)) return true
    const left = cross(minus(v, u), minus(p, u))
    // Each edge takes in its lower end but not its upper one, so a corner at the point's height
    // isn't counted twice. Reversed corners only flip the sign of the sum.
    if (u.y <= p.y && v.y > p.y && left > 0) turns++
    else if (u.y > p.y && v.y <= p.y && left < 0) turns--
  }
  return turns !== 0
}
