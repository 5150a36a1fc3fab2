import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'

/**
 * Dashes are cut by the graphics processor: a vertex knows how far along the line it is, counted in patterns. A line
 * thus costs the same however many dashes it has, and they are sharp at every zoom.
 */

/** Patterns of more items than this are drawn with their first ones. */
export const MAX_DASHES = 16

/** Length of one pattern in drawing units; 0 for a line without gaps. */
export function patternPeriod(lineType: LineTypeRecord | undefined, scale = 1): number {
  const items = lineType?.shapeItems
  if (!items?.length || !items.some((item) => item.dashLength >= 0) || !items.some((item) => item.dashLength < 0))
    return 0
  return items.reduce((sum, item) => sum + Math.abs(item.dashLength), 0) * Math.abs(scale || 1)
}

export const dashesOf = (lineType?: LineTypeRecord) => lineType?.shapeItems.map((item) => item.dashLength) ?? []

export const countPointAllLength = (points: readonly Point[]): number =>
  points.reduce((sum, p, i) => (i ? sum + distance(points[i - 1], p) : 0), 0)

/** Of the gap beside a dot, how much the dot of a wide line may take. */
const DOT_SHARE = 0.25

/**
 * Begin and end of each dash as shares of the pattern. A dot begins behind its end: on wide lines it may grow to that
 * length.
 */
export function dashShares(lengths: readonly number[]): [from: number, to: number][] {
  const period = lengths.reduce((sum, d) => sum + Math.abs(d), 0)
  const shares: [number, number][] = []
  const gapAt = (i: number) => Math.max(0, -lengths[(i + lengths.length) % lengths.length])
  let at = 0
  lengths.forEach((length, i) => {
    const end = at + Math.abs(length)
    const reach = length === 0 ? DOT_SHARE * Math.min(gapAt(i - 1), gapAt(i + 1)) : 0
    if (length >= 0) shares.push([(at + reach) / period, (end - reach) / period])
    at = end
  })
  return shares.slice(0, MAX_DASHES)
}

/** How far along the run each point is, in patterns; nothing when the run is too short to show one, it is solid then. */
export function wayAlong(points: readonly Point[], lineType: LineTypeRecord, period: number): number[] | undefined {
  const way = [0]
  let length = 0
  for (let i = 1; i < points.length; i++) {
    length += distance(points[i - 1], points[i])
    way.push(length)
  }
  return inPatterns(way, isClosed(points, length), lineType, period)
}

export const isClosed = (points: readonly Point[], length: number): boolean =>
  points.length > 3 && distance(points[0], points[points.length - 1]) <= 1e-9 * length

/**
 * How many patterns lie on a run; none when it is too short to show one. They are stretched a little, so that a closed
 * run has no seam and an open one begins and ends in the middle of a dash.
 */
export function countPatterns(
  length: number,
  closed: boolean,
  { notExtend }: Pick<LineTypeRecord, 'notExtend'>,
  period: number,
): number {
  const patterns = length / period
  if (patterns < 1) return 0
  if (notExtend) return patterns
  return closed ? Math.ceil(patterns - 1e-9) : Math.round(patterns)
}

/** Lengths from the beginning of a run, counted in patterns. */
export function inPatterns(
  way: readonly number[],
  closed: boolean,
  lineType: LineTypeRecord,
  period: number,
): number[] | undefined {
  const length = way[way.length - 1]
  const patterns = countPatterns(length, closed, lineType, period)
  if (!patterns) return undefined
  if (lineType.notExtend) return way.map((w) => w / period)
  const [{ dashLength }] = lineType.shapeItems
  const total = lineType.shapeItems.reduce((sum, item) => sum + Math.abs(item.dashLength), 0)
  const phase = dashLength > 0 ? dashLength / total / 2 : 0
  return way.map((w) => phase + (w / length) * patterns)
}

/**
 * Far from where a pattern begins, 32 bits have no digits left for the place in it: whole patterns are taken off. Works
 * in place and answers how many they were.
 */
export function offsetValueWhenPosTooLarge(way: number[]): number {
  const whole = Math.floor(way[0])
  if (whole) for (let i = 0; i < way.length; i++) way[i] -= whole
  return whole
}
