import {
  countPatternLineRange,
  getHatchPatternLineVector,
  getSourceLines,
  type PatternLineData,
  periodOf,
} from '#database/entities/hatch/patternLines.ts'
import { bboxToRect } from '#geometry/bboxMath.ts'
import type { Bbox, Point } from '#geometry/types.ts'
import { add, along, dot, mul, sub } from '#geometry/vec.ts'

/** A family of hatch lines: the dashes and dots of one period, and where copies of them have to stand. */
export interface PatternGroup {
  /** Pairs of ends. */
  sourceLines: Point[]
  zeroPoints: Point[]
  /** How far each copy is moved: x, y, x, y, … */
  offsetList: number[]
}

/** As many copies as cover a box. Families without spacing draw nothing. */
export function countGroupPatternLines(patterns: readonly PatternLineData[], bbox: Bbox): PatternGroup[] {
  const box = bboxToRect(bbox)
  const center = { x: box.x + box.width / 2, y: box.y - box.height / 2 }
  const reach = Math.hypot(box.width, box.height)
  return patterns.flatMap((line) => {
    const [angle, x, y, shift, spacing, ...dashes] = line
    if (!spacing) return []
    const { sameVector, vecVector } = getHatchPatternLineVector(angle, spacing)
    const period = periodOf(line)
    const patternLength = period || reach
    const shapeItems = (period ? dashes : [reach]).map((dashLength) => ({ dashLength }))
    const pieces = getSourceLines({ x, y }, sameVector, 1, { shapeItems, patternLength })
    const offsetList: number[] = []
    const { nMin, nMax } = countPatternLineRange(box, line, vecVector, { x: 0, y: 0 })
    for (let n = nMin; n <= nMax; n++) {
      const step = along(mul(vecVector, n * Math.abs(spacing)), sameVector, n * shift)
      const middle = dot(sub(center, add({ x, y }, step)), sameVector)
      const last = Math.floor((middle + reach / 2) / patternLength)
      for (let k = Math.floor((middle - reach / 2) / patternLength); k <= last; k++) {
        const offset = along(step, sameVector, k * patternLength)
        offsetList.push(offset.x, offset.y)
      }
    }
    return [{ sourceLines: pieces.points, zeroPoints: pieces.zeroPoints, offsetList }]
  })
}
