import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'

/** A curve may pass one place several times; these tell which time is meant. */
export type TrimPoint = Point & { param?: number; u?: number }

export const isSameTrimPoint = (a: TrimPoint, b: TrimPoint): boolean =>
  samePoint(a, b) && a.param === b.param && a.u === b.u

/** Stretches of one curve that follow each other become one, also across the start of a closed curve. */
export function mergeTrimPoints(pairs: readonly TrimPoint[][]): TrimPoint[][] {
  if (pairs.length < 2) return [...pairs]
  const merged = [[...pairs[0]]]
  for (let i = 1; i < pairs.length; i++) {
    const [start, end] = pairs[i]
    const [previousStart, previousEnd] = pairs[i - 1]
    if (isSameTrimPoint(previousStart, start) && isSameTrimPoint(previousEnd, end)) continue
    if (isSameTrimPoint(previousEnd, start)) merged[merged.length - 1][1] = end
    else merged.push([start, end])
  }
  const last = merged[merged.length - 1]
  if (merged.length > 1 && isSameTrimPoint(merged[0][0], last[1])) {
    merged[0][0] = last[0]
    merged.pop()
  }
  return merged
}
