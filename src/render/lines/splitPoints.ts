import type { LetterRun, LineTypeRecord } from '#database/core/objects/renderer.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, lerp } from '#geometry/base/vec.ts'
import { countPointAllLength, dashShares, inPatterns, patternPeriod } from './dashes.ts'
import { checkPointCorrect, getIndexByPosLength } from './lines.ts'
import { lettersAlong, lineTypeHasText } from '../letters/lineTypeTexts.ts'

/** Dashes one by one, for what needs them as lines. On the screen the graphics processor cuts them. */

/** More repeats of a pattern aren't cut. */
export const MAX_SPLIT_NUM = 1000

export interface SplitPoints {
  points: Point[]
  /** Pairs of points that are joined. */
  indexes: number[]
  /** Dots. */
  zeroPoints: Point[]
  /** What the line type writes. */
  lineTypeTextResArr: LetterRun[]
}

/** Whether the dashes of a run can be cut; else it is solid. */
export function checkLineType(
  lineType: LineTypeRecord | undefined,
  pointArr: readonly Point[],
  lineTypeScale?: number,
): boolean {
  if (!lineType?.shapeItems.some((item) => item.dashLength >= 0)) return false
  const period = lineType.patternLength * (lineTypeScale || 1)
  return !(period > 0) || countPointAllLength(pointArr) / period <= MAX_SPLIT_NUM
}

/** The same for a band; its arcs count as straight. */
export function checkHasLineType(
  lineType: LineTypeRecord | undefined,
  items: readonly PolylineItem[],
  lineTypeScale?: number,
): boolean {
  if (!lineType?.shapeItems.length) return false
  const length = items.reduce((sum, { startPoint, endPoint }) => sum + distance(startPoint, endPoint), 0)
  return length / (lineType.patternLength * (lineTypeScale || 1)) < MAX_SPLIT_NUM
}

/** The pattern goes on from one segment to the next. */
export function countSplitPoints(
  lineType: LineTypeRecord,
  segments: readonly { p1: Point; p2: Point }[],
  { lineTypeScale = 1 }: { lineTypeScale?: number } = {},
): SplitPoints {
  const result: SplitPoints = { points: [], indexes: [], zeroPoints: [], lineTypeTextResArr: [] }
  const lengths = [0]
  for (const { p1, p2 } of segments) lengths.push(lengths[lengths.length - 1] + distance(p1, p2))
  const length = lengths[segments.length]
  if (!length) return result
  const closed = segments.length > 2 && distance(segments[0].p1, segments[segments.length - 1].p2) <= 1e-9 * length
  const period = patternPeriod(lineType, lineTypeScale)
  const way = period ? inPatterns(lengths, closed, lineType, period) : undefined
  const dashes = way ? dashShares(lineType.shapeItems.map((item) => item.dashLength)) : []
  segments.forEach(({ p1, p2 }, i) => {
    const draw = (from: number, to: number) => {
      result.indexes.push(result.points.length, result.points.length + 1)
      result.points.push(lerp(p1, p2, from), lerp(p1, p2, to))
    }
    if (!way) {
      draw(0, 1)
      return
    }
    const [start, end] = [way[i], way[i + 1]]
    const share = (at: number) => (at - start) / (end - start)
    for (let n = Math.floor(start); n < end; n++) {
      for (const [from, to] of dashes) {
        // A dot begins behind its end.
        const dot = n + (from + to) / 2
        if (from > to && dot >= start && dot < end) result.zeroPoints.push(lerp(p1, p2, share(dot)))
        const [first, last] = [Math.max(start, n + from), Math.min(end, n + to)]
        if (first < last) draw(share(first), share(last))
      }
    }
    if (lineTypeHasText(lineType))
      result.lineTypeTextResArr.push(...lettersAlong([p1, p2], [start, end], lineType, lineTypeScale))
  })
  return result
}

/** The lines that draw a connected run. With `autoIndex` they simply join neighbours. */
export function countRenderPointAndIndexDetail(
  pointArr: readonly Point[],
  lineType: LineTypeRecord | undefined,
  lineTypeScale?: number,
): SplitPoints & { autoIndex: boolean } {
  const points = checkPointCorrect(pointArr) ? [...pointArr] : []
  if (lineType && points.length && checkLineType(lineType, points, lineTypeScale)) {
    const segments = points.slice(1).map((p2, i) => ({ p1: points[i], p2 }))
    return { ...countSplitPoints(lineType, segments, { lineTypeScale }), autoIndex: false }
  }
  return {
    points,
    indexes: getIndexByPosLength(points.length),
    zeroPoints: [],
    lineTypeTextResArr: [],
    autoIndex: true,
  }
}
