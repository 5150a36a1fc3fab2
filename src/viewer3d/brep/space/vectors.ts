import { Vector2, Vector3 } from 'three'
import { SINE_TOL, TOLERANCE } from './tolerance.ts'

/** A point or a direction in space, whatever class it has. */
export interface Coords {
  x: number
  y: number
  z: number
}

export function buildVector3({ x, y, z }: { x: number; y: number; z?: number }): Vector3 {
  return new Vector3(x, y, z ?? 0)
}

export function buildVector2({ x, y }: { x: number; y: number }): Vector2 {
  return new Vector2(x, y)
}

export function isPointCoin(p: Coords, q: Coords, tolerance = TOLERANCE): boolean {
  return Math.hypot(p.x - q.x, p.y - q.y, p.z - q.z) <= tolerance
}

export const isPtCoin = isPointCoin

/** `b` − `a` */
export function between(a: Coords, b: Coords): Vector3 {
  return new Vector3(b.x - a.x, b.y - a.y, b.z - a.z)
}

export function midpoint(a: Coords, b: Coords): Vector3 {
  return new Vector3((a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2)
}

export function meanPoint(points: readonly Coords[]): Vector3 | undefined {
  if (!points.length) return undefined
  const sum = new Vector3()
  for (const point of points) sum.add(point as Vector3)
  return sum.divideScalar(points.length)
}

/** Cosine and sine of the angle between two directions; nothing when one of them is null. */
function angleOf(a: Coords, b: Coords): { cosine: number; sine: number } | undefined {
  const u = buildVector3(a)
  const v = buildVector3(b)
  const lengths = u.length() * v.length()
  return lengths > 0 ? { cosine: u.dot(v) / lengths, sine: u.cross(v).length() / lengths } : undefined
}

/** Parallel in either sense. */
export function isVectorParall(a: Coords, b: Coords, tolerance = SINE_TOL): boolean {
  const angle = angleOf(a, b)
  return !!angle && angle.sine <= tolerance
}

export function isVectorVertical(a: Coords, b: Coords, tolerance = SINE_TOL): boolean {
  const angle = angleOf(a, b)
  return !!angle && Math.abs(angle.cosine) <= tolerance
}

export const VectorUtil = {
  buildVector3,
  buildVector2,
  isEqual: isPointCoin,
  isParallelDirection: isVectorParall,

  isSimilarDirection(a: Coords, b: Coords, tolerance = SINE_TOL): boolean {
    const angle = angleOf(a, b)
    return !!angle && angle.cosine > 0 && angle.sine <= tolerance
  },

  /** Whether all lie at one place. */
  areAllVectorsClose(vectors: readonly Coords[], tolerance?: number): boolean {
    return vectors.every((vector) => isPointCoin(vectors[0], vector, tolerance))
  },

  /** How far along a direction the point lies, seen from the origin. */
  project(point: Coords, direction: Coords): number {
    return buildVector3(direction)
      .normalize()
      .dot(point as Vector3)
  },

  distanceAlong(from: Coords, to: Coords, direction: Coords): number {
    return VectorUtil.project(between(from, to), direction)
  },
}
