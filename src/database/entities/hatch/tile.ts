import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, dot, length } from '#geometry/base/vec.ts'
import { GCDMethod, type PatternLineData } from './patternLines.ts'

/** One stroke of a tile, or a dot where both ends are the same. */
export type Stroke = readonly [from: Point, to: Point]

/**
 * The pattern that repeats a drawn tile to the right and upwards. Each stroke becomes a family of its own, since its
 * copies lie on parallel lines.
 */
export const tilePattern = (width: number, height: number, strokes: readonly Stroke[]): PatternLineData[] =>
  strokes.map(([from, to]) => {
    const [p, q] = tilesTowards((to.x - from.x) / width, (to.y - from.y) / height)
    const period = { x: p * width, y: q * height }
    const [a, b] = besideWay(p, q)
    const next = { x: a * width, y: b * height }
    const repeat = length(period)
    const dash = distance(from, to)
    const family = [toDegree(Math.atan2(period.y, period.x)), from.x, from.y, dot(period, next), cross(period, next)]
    return [
      ...family.map((value, i) => (i < 3 ? value : value / repeat)),
      ...(dash < repeat ? [dash, dash - repeat] : []),
    ]
  })

/** The smallest whole numbers of tiles that lead in a direction; any will do for a dot. */
function tilesTowards(dx: number, dy: number): [number, number] {
  if (!dx && !dy) return [1, 0]
  const part = GCDMethod(Math.abs(dx), Math.abs(dy))
  return [Math.round(dx / part), Math.round(dy / part)]
}

/** The tile on the nearest parallel line to the left: with the way it spans the area of one tile. */
function besideWay(p: number, q: number): [number, number] {
  if (!p) return [-q, 0]
  let a = 0
  while (a < Math.abs(p) && (1 + q * a) % p !== 0) a++
  return [a, (1 + q * a) / p]
}
