import type { Vector3 } from 'three'
import { between, buildVector3, type Coords } from './vectors.ts'

/** Where the foot of a point lies on the line from `a` to `b`: 0 at `a`, 1 at `b`; 0 when the two are one point. */
function footRatio(point: Coords, a: Coords, b: Coords): number {
  const along = between(a, b)
  return between(a, point).dot(along) / (along.lengthSq() || 1)
}

const onLine = (a: Coords, b: Coords, ratio: number) => buildVector3(a).addScaledVector(between(a, b), ratio)

export function footOnLine(point: Coords, a: Coords, b: Coords): Vector3 {
  return onLine(a, b, footRatio(point, a, b))
}

/** The point nearest to another one between two ends. */
export function nearestOnSegment(point: Coords, start: Coords, end: Coords): Vector3 {
  return onLine(start, end, Math.min(Math.max(footRatio(point, start, end), 0), 1))
}

export function getPointToLineDistance(point: Coords, a: Coords, b: Coords): number {
  return footOnLine(point, a, b).distanceTo(point as Vector3)
}
