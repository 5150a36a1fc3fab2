import { type Axis, between, pointOn, positionOn } from '../joints/axis.ts'
import type { Point } from '#geometry/base/types.ts'

/** A stretch of a line by the distances from its start. */
export type Span = readonly [from: number, to: number]

/** Between two gaps less than this share of a gap is no stretch that anybody could see. */
const SLIVER = 1 / 200
/** Before the first gap what is shorter comes from rounding. */
const NOTHING = 1e-6

/** What is left of a line between the hidden stretches, which may overlap. */
export function shownSpans(length: number, hidden: readonly Span[]): Span[] {
  const found: Span[] = []
  let at = 0
  let least = NOTHING
  for (const [from, to] of [...hidden].sort((a, b) => a[0] - b[0])) {
    if (from - at > least) found.push([at, Math.min(from, length)])
    if (to <= at) continue
    at = to
    least = (to - from) * SLIVER
  }
  if (length - at > least) found.push([at, length])
  return found
}

/** The length is another one where a block shows the line scaled. */
export const spanAbout = (axis: Axis, place: Point, width: number, length = axis.getLength()): Span => {
  const at = positionOn(axis, place) * length
  return [at - width / 2, at + width / 2]
}

/** The line as it is drawn: without the hidden stretches. */
export function shownPieces(axis: Axis, hidden: readonly Span[]): Axis[] {
  if (!hidden.length) return [axis]
  const length = axis.getLength()
  const place = (at: number): Point => (at <= 0 ? axis.start : at >= length ? axis.end : pointOn(axis, at / length))
  return shownSpans(length, hidden).map(([from, to]) => between(axis, place(from), place(to)))
}
