import {
  countPatternLineRange,
  getHatchPatternLineVector,
  getSourceLines,
  type PatternLineData,
  periodOf,
} from '#database/entities/hatch/patternLines.ts'
import type { Point } from '#geometry/types.ts'
import { along, dot, sub } from '#geometry/vec.ts'

/** Side of the shown piece: two tiles of most patterns, on paper in millimetres. */
export const PICTURE_SIZE = 24

const ORIGIN: Point = { x: 0, y: 0 }
const square = { x: 0, y: PICTURE_SIZE, width: PICTURE_SIZE, height: PICTURE_SIZE }
const center: Point = { x: PICTURE_SIZE / 2, y: PICTURE_SIZE / 2 }

/** The lines of a pattern in a square as the path of an SVG picture, y downwards. What sticks out is cut off there. */
export function patternPath(pattern: readonly PatternLineData[]): string {
  const parts: string[] = []
  const draw = (a: Point, b: Point) => {
    const [from, to] = [a, b].map(({ x, y }) => `${round(x)} ${round(PICTURE_SIZE - y)}`)
    parts.push(`M${from}L${to}`)
  }
  for (const line of pattern) {
    const [angle, x, y, shift, spacing, ...dashes] = line
    if (!spacing) continue
    const { sameVector, vecVector } = getHatchPatternLineVector(angle, spacing)
    const { nMin, nMax } = countPatternLineRange(square, line, vecVector, ORIGIN)
    const patternLength = periodOf(line)
    for (let n = nMin; n <= nMax; n++) {
      const base = along(along({ x, y }, vecVector, n * Math.abs(spacing)), sameVector, n * shift)
      const middle = dot(sub(center, base), sameVector)
      if (!patternLength) {
        draw(along(base, sameVector, middle - PICTURE_SIZE), along(base, sameVector, middle + PICTURE_SIZE))
        continue
      }
      const first = Math.floor((middle - PICTURE_SIZE) / patternLength)
      const periods = Math.ceil((2 * PICTURE_SIZE) / patternLength) + 1
      const shapeItems = dashes.map((dashLength) => ({ dashLength }))
      const start = along(base, sameVector, first * patternLength)
      const { points, zeroPoints } = getSourceLines(start, sameVector, periods, { shapeItems, patternLength })
      for (let i = 0; i < points.length; i += 2) if (isNear(points[i], points[i + 1])) draw(points[i], points[i + 1])
      for (const dot of zeroPoints) if (isNear(dot, dot)) draw(dot, dot)
    }
  }
  return parts.join('')
}

const round = (value: number) => Math.round(value * 100) / 100

const isNear = (a: Point, b: Point) =>
  Math.max(a.x, b.x) >= 0 &&
  Math.min(a.x, b.x) <= PICTURE_SIZE &&
  Math.max(a.y, b.y) >= 0 &&
  Math.min(a.y, b.y) <= PICTURE_SIZE
