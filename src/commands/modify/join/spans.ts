import { sweepBetween, TWO_PI } from '#geometry/base/angle.ts'
import type { Mark } from '#geometry/curve/remains.ts'

/** A stretch of a closed curve, counter-clockwise; positions and its length in radians. */
export interface Span {
  from: Mark
  to: Mark
  sweep: number
}

/** How far the start of `to` lies behind that of `from`; what is a hair before it lies at it. */
function away(from: Span, to: Span, slack: number): number {
  const turn = sweepBetween(from.from.at, to.from.at)
  return turn > TWO_PI - slack ? 0 : turn
}

/** The stretch that begins with `first` and goes on as long as others touch or overlap it. */
function grown(first: Span, others: readonly Span[], slack: number): Span {
  const span = { ...first }
  for (const next of [...others].sort((a, b) => away(first, a, slack) - away(first, b, slack))) {
    const gap = away(first, next, slack)
    if (gap <= span.sweep + slack && gap + next.sweep > span.sweep)
      Object.assign(span, { to: next.to, sweep: gap + next.sweep })
  }
  return span
}

/**
 * One stretch for all: exactly what they cover when they hang together, whatever their order. Over gaps it runs
 * clockwise from the first one to the last. "whole" when they go all the way round. Gaps within `slack` are none.
 */
export function uniteSpans(spans: readonly Span[], slack: number): Span | 'whole' {
  const isBeyond = (o: Span, k: number, span: Span, i: number) =>
    o.sweep > span.sweep || (o.sweep === span.sweep && k < i)
  // Of those that begin at one place only the longest counts.
  const distinct = spans.filter(
    (span, i) => !spans.some((o, k) => k !== i && away(o, span, slack) <= slack && isBeyond(o, k, span, i)),
  )
  const isFree = (span: Span) => !distinct.some((o) => o !== span && away(o, span, slack) <= o.sweep + slack)
  const parts = distinct.filter(isFree).map((span) => grown(span, distinct, slack))
  if (!parts.length || parts.some(({ sweep }) => sweep >= TWO_PI - slack)) return 'whole'
  if (parts.length === 1) return parts[0]
  const own = parts.find((part) => away(part, spans[0], slack) <= part.sweep + slack) as Span
  const after = (part: Span) => sweepBetween(own.to.at, part.from.at)
  const next = parts.filter((part) => part !== own).reduce((a, b) => (after(a) <= after(b) ? a : b))
  return { from: next.from, to: own.to, sweep: sweepBetween(next.from.at, own.to.at) }
}
