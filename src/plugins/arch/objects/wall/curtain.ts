import type { Point } from '#geometry/base/types.ts'
import { lerp, samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'

/**
 * Where the end of a glass wall is divided into `num` parts, the two corners left out. At a joint the end is bent: two
 * lines that share a point.
 */
export function curtainPoints(border: readonly GeoLine[], num: number): Point[] {
  const edges = border.filter(({ p1, p2 }) => !samePoint(p1, p2))
  if (edges.length === 1) return GeoLine.getEqualPoints(edges[0].p1, edges[0].p2, num)
  if (edges.length !== 2) return []
  const [a, b] = edges
  for (const [shared, far] of [
    [a.p1, a.p2],
    [a.p2, a.p1],
  ])
    for (const [other, itsFar] of [
      [b.p1, b.p2],
      [b.p2, b.p1],
    ]) {
      if (!samePoint(shared, other)) continue
      if (num === 3) return [lerp(shared, far, 1 / 3), lerp(shared, itsFar, 1 / 3)]
      return num === 2 ? [shared] : []
    }
  return []
}
