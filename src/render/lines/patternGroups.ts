import {
  countPatternLineRange,
  getHatchPatternLineVector,
  getSourceLines,
  isCustomDashPattern,
  type PatternLineData,
  periodOf,
} from '#database/entities/hatch/patternLines.ts'
import { bboxToRect, countBboxMaxLength, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { add, along, distance, dot, mul, sub } from '#geometry/base/vec.ts'
import { rayAcross } from './rays.ts'

/** A family of hatch lines: the dashes and dots of one period, and where copies of them have to stand. */
export interface PatternGroup {
  /** Pairs of ends. */
  sourceLines: Point[]
  zeroPoints: Point[]
  /** How far each copy is moved: x, y, x, y, … */
  offsetList: number[]
}

/** How far apart the families begin. */
export function countPatternVerDistance(patterns: readonly PatternLineData[]): number {
  const points = patterns.map(([, x, y]) => ({ x, y }))
  return points.length ? countBboxMaxLength(getBboxFromPoints(points)) : 0
}

/** Whether a copy at `nearPos` has a dash in the box. */
export function checkPatternPointInBbox(
  box: Bbox,
  nearPos: Point,
  sameVector: Point,
  [, x, y]: PatternLineData,
  { sourceLines }: Pick<PatternGroup, 'sourceLines'>,
): boolean {
  return sourceLines.some((start, i) => {
    if (i % 2) return false
    const base = add(nearPos, sub(start, { x, y }))
    const inside = rayAcross({ base, dir: sameVector, both: false }, box)
    return inside !== undefined && inside[0] <= distance(start, sourceLines[i + 1])
  })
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
    const group = { sourceLines: pieces.points, zeroPoints: pieces.zeroPoints, offsetList: [] as number[] }
    const isSparse = isCustomDashPattern(line, bbox)
    const { nMin, nMax } = countPatternLineRange(box, line, vecVector, { x: 0, y: 0 })
    for (let n = nMin; n <= nMax; n++) {
      const step = along(mul(vecVector, n * Math.abs(spacing)), sameVector, n * shift)
      const middle = dot(sub(center, add({ x, y }, step)), sameVector)
      const last = Math.floor((middle + reach / 2) / patternLength)
      for (let k = Math.floor((middle - reach / 2) / patternLength); k <= last; k++) {
        const offset = along(step, sameVector, k * patternLength)
        if (isSparse && !checkPatternPointInBbox(bbox, add({ x, y }, offset), sameVector, line, group)) continue
        group.offsetList.push(offset.x, offset.y)
      }
    }
    return [group]
  })
}
