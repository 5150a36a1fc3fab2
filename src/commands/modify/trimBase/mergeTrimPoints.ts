import type { Point } from '#geometry/types.ts'
import { samePoint } from '#geometry/vec.ts'

/** Stretches of one curve that follow each other become one, also across the start of a closed curve. */
export function mergeTrimPoints<P extends Point>(pairs: readonly P[][]): P[][] {
  if (pairs.length < 2) return [...pairs]
  const merged = [[...pairs[0]]]
  for (let i = 1; i < pairs.length; i++) {
    const [start, end] = pairs[i]
    const [previousStart, previousEnd] = pairs[i - 1]
    if (samePoint(previousStart, start) && samePoint(previousEnd, end)) continue
    if (samePoint(previousEnd, start)) merged[merged.length - 1][1] = end
    else merged.push([start, end])
  }
  const last = merged[merged.length - 1]
  if (merged.length > 1 && samePoint(merged[0][0], last[1])) {
    merged[0][0] = last[0]
    merged.pop()
  }
  return merged
}
