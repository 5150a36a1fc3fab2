import type { TwoPoints } from '../line/lineMath.ts'
import type { Point, Rect } from '../base/types.ts'
import { rotateAbout } from '../base/vec.ts'

/** Top left, bottom left, bottom right, top right. */
export function rectCorners({ x, y, width, height, angle }: Rect): [Point, Point, Point, Point] {
  const corner = { x, y }
  const turned = (p: Point) => (angle ? rotateAbout(corner, p, angle) : p)
  return [corner, turned({ x, y: y - height }), turned({ x: x + width, y: y - height }), turned({ x: x + width, y })]
}

/** The four sides, in the order of the corners. */
export function rectEdges(rect: Rect): TwoPoints[] {
  const corners = rectCorners(rect)
  return corners.map((p1, i) => ({ p1, p2: corners[(i + 1) % 4] }))
}
