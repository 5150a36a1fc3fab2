import earcut from 'earcut'
import type { Point } from '#geometry/base/types.ts'

/** x and y of every point in one list. */
export function tranPosArr(points: readonly Point[]): number[] {
  const positions = new Array<number>(2 * points.length)
  points.forEach(({ x, y }, i) => {
    positions[2 * i] = x
    positions[2 * i + 1] = y
  })
  return positions
}

/** Counts positions from another point. Works in place. */
export function translate(positions: number[], { x, y }: Readonly<Point>): number[] {
  for (let i = 0; i < positions.length; i += 2) {
    positions[i] -= x
    positions[i + 1] -= y
  }
  return positions
}

/** The corners of triangles that fill a ring but for its holes, which begin at the given points. */
export function triangulate({ points, holes }: { points: readonly Point[]; holes?: readonly number[] }): number[] {
  // Near the first point, since far away there are no digits left for the fine parts.
  return points.length ? earcut(translate(tranPosArr(points), points[0]), holes as number[] | undefined) : []
}
