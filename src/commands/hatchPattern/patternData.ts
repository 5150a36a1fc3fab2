import { PrecisionLevel } from '#database/core/objects/enums.ts'
import type { DbCurve } from '#database/entities/base/curve.ts'
import type { PatternLineAttrs } from '#database/entities/hatch/hatchPattern.ts'
import { type Stroke, tilePattern } from '#database/entities/hatch/tile.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, negate, sub, unit } from '#geometry/base/vec.ts'

/** A slanted stroke meets itself again after so many tiles at most; farther, its lines would lie too close to draw. */
const MOST_TILES = 16
/** How far a stroke may be turned to get there, measured at its end and relative to the tile. */
const DEVIATION = 0.002

/** Ways from tile to tile, the short ones first. */
const waysBetweenTiles: readonly Point[] = Array.from({ length: MOST_TILES + 1 }, (_, x) =>
  Array.from({ length: 2 * MOST_TILES + 1 }, (_, i) => ({ x, y: i - MOST_TILES })),
)
  .flat()
  .filter(({ x, y }) => x || y)
  .sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y))

/** The stroke, turned a little where it has to, so that it leads to the same place of another tile. */
function repeating([from, to]: Stroke, width: number, height: number): Stroke {
  const way = sub(to, from)
  const directions = waysBetweenTiles.map(({ x, y }) => unit({ x: x * width, y: y * height }))
  const off = (direction: Point) => Math.abs(cross(direction, way))
  const direction =
    directions.find((one) => off(one) <= DEVIATION * Math.min(width, height)) ??
    directions.reduce((best, one) => (off(one) < off(best) ? one : best))
  return [from, along(from, dot(direction, way) > 0 ? direction : negate(direction), distance(from, to))]
}

/** The lines of a pattern that repeats the drawn curves to the right and upwards, seen from a base point. */
export function getHatchPatternData(
  curves: readonly DbCurve[],
  basePoint: Point,
  verticalLen: number,
  horizontalLen: number,
): PatternLineAttrs[] {
  const strokes = curves.flatMap((curve) => {
    const points = curve.getTessellationPoints(PrecisionLevel.veryLow).map((p) => sub(p, basePoint))
    return points.slice(1).flatMap((p, i): Stroke[] => (distance(points[i], p) > 0 ? [[points[i], p]] : []))
  })
  const straight = strokes.map((stroke) => repeating(stroke, horizontalLen, verticalLen))
  return tilePattern(horizontalLen, verticalLen, straight).map(([dlineAngle, x, y, shift, spacing, ...dashes]) => ({
    dlineAngle,
    basePoint: { x, y },
    patternOffset: { x: shift, y: spacing },
    dashes,
  }))
}
