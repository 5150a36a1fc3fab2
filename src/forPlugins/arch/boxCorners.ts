import type { Point } from '#geometry/base/types.ts'

/** The lower left and the upper right corner of the box between two points. Points that are corners stay the same. */
export function changeTwoPoint(s: Point, r: Point): [Point, Point] {
  if (r.x >= s.x && r.y >= s.y) return [s, r]
  if (r.x <= s.x && r.y <= s.y) return [r, s]
  return [
    { x: Math.min(s.x, r.x), y: Math.min(s.y, r.y) },
    { x: Math.max(s.x, r.x), y: Math.max(s.y, r.y) },
  ]
}
