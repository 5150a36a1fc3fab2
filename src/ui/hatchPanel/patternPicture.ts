import { getHatchPatternHLAndVL, type PatternLineData } from '#database/entities/hatch/patternLines.ts'
import type { Point } from '#geometry/base/types.ts'
import { add } from '#geometry/base/vec.ts'
import { countGroupPatternLines } from '#render/lines/patternGroups.ts'

/** Side of the shown piece: two tiles of most patterns, on paper in millimetres. */
export const PICTURE_SIZE = 24

/** More strokes than this are grey in so small a picture, and take their time. */
const MOST_STROKES = 2000

function strokesIn(pattern: readonly PatternLineData[], side: number): number {
  return pattern.reduce((sum, [, , , , spacing, ...dashes]) => {
    const period = dashes.reduce((length, dash) => length + Math.abs(dash), 0)
    return sum + (side / (Math.abs(spacing) || side)) * Math.max(1, side / (period || side))
  }, 0)
}

/**
 * Patterns of a drawing's own come in any size: two repeats fill the picture. Dots that lie as if by chance repeat only
 * after kilometres, and of these a part is enough.
 */
export function fitted(pattern: readonly PatternLineData[]): PatternLineData[] {
  const { horizonLen, verticalLen } = getHatchPatternHLAndVL(pattern)
  let side = 2 * Math.max(horizonLen, verticalLen) || PICTURE_SIZE
  while (strokesIn(pattern, side) > MOST_STROKES) side /= 2
  return pattern.map(([angle, ...lengths]) => [angle, ...lengths.map((length) => (length * PICTURE_SIZE) / side)])
}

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
