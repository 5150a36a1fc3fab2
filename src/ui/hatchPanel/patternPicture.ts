import type { PatternLineData } from '#database/entities/hatch/patternLines.ts'
import type { Point } from '#geometry/base/types.ts'
import { add } from '#geometry/base/vec.ts'
import { countGroupPatternLines } from '#render/patternGroups.ts'

/** Side of the shown piece: two tiles of most patterns, on paper in millimetres. */
export const PICTURE_SIZE = 24

/** The lines of a pattern in a square as the path of an SVG picture, y downwards. What sticks out is cut off there. */
export function patternPath(pattern: readonly PatternLineData[]): string {
  const parts: string[] = []
  const square = { minX: 0, minY: 0, maxX: PICTURE_SIZE, maxY: PICTURE_SIZE }
  for (const { sourceLines, zeroPoints, offsetList } of countGroupPatternLines(pattern, square)) {
    const ends = [...sourceLines, ...zeroPoints.flatMap((dot) => [dot, dot])]
    for (let i = 0; i < offsetList.length; i += 2) {
      const offset = { x: offsetList[i], y: offsetList[i + 1] }
      for (let k = 0; k < ends.length; k += 2) {
        const [a, b] = [add(ends[k], offset), add(ends[k + 1], offset)]
        if (isNear(a, b)) parts.push(`M${placeOf(a)}L${placeOf(b)}`)
      }
    }
  }
  return parts.join('')
}

const round = (value: number) => Math.round(value * 100) / 100
const placeOf = ({ x, y }: Point) => `${round(x)} ${round(PICTURE_SIZE - y)}`

const isNear = (a: Point, b: Point) =>
  Math.max(a.x, b.x) >= 0 &&
  Math.min(a.x, b.x) <= PICTURE_SIZE &&
  Math.max(a.y, b.y) >= 0 &&
  Math.min(a.y, b.y) <= PICTURE_SIZE
