import type { OnCurveOptions } from '#geometry/curve/curve.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { GeoLine } from '#geometry/line/line.ts'
import { isOnSegment } from '#geometry/line/lineMath.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { distanceSquared, dot, polar, samePoint, sub } from '#geometry/base/vec.ts'

export const lineRecord = (start: Point, end: Point): LineRecord => ({ x1: start.x, y1: start.y, x2: end.x, y2: end.y })

/**
 * The ends of the line once the end nearer to `pos` has moved to the nearest of the points, the fixed end first.
 * Points beyond the fixed end would turn the line round and don't count.
 */
export function get2LinePt(
  line: GeoLine,
  pos: Point,
  points: readonly Point[],
  options?: OnCurveOptions,
): [Point, Point] | undefined {
  const [moving, fixed] = line.pointParam(pos, options) <= 0.5 ? [line.p1, line.p2] : [line.p2, line.p1]
  let nearest: Point | undefined
  for (const p of points) {
    if (samePoint(p, moving) || isOnSegment(moving, p, fixed)) continue
    if (!nearest || distanceSquared(moving, p) < distanceSquared(moving, nearest)) nearest = p
  }
  return nearest && [fixed, { x: nearest.x, y: nearest.y }]
}

/** The line through new ends, given in either order, in the direction that it had. */
export function withEnds({ x1, y1, x2, y2 }: LineRecord, [a, b]: readonly Point[]): LineRecord {
  return dot(sub(b, a), { x: x2 - x1, y: y2 - y1 }) < 0 ? lineRecord(b, a) : lineRecord(a, b)
}

/** Typed in the palette: the start stays where it is. */
export function editedEnd({ x1, y1, x2, y2 }: LineRecord, key: string, value: number): Point | undefined {
  const length = Math.hypot(x2 - x1, y2 - y1)
  const angle = Math.atan2(y2 - y1, x2 - x1)
  switch (key) {
    case 'length':
      return value > 0 ? polar({ x: x1, y: y1 }, value, angle) : undefined
    case 'angle':
      return polar({ x: x1, y: y1 }, length, toRadian(value))
    case 'deltaX':
      return { x: x1 + value, y: y2 }
    case 'deltaY':
      return { x: x2, y: y1 + value }
    default:
      return undefined
  }
}
