import { sweepBetween, TWO_PI } from '#geometry/angle.ts'
import type { Mark } from '#geometry/remains.ts'

/** A stretch of a closed curve, counter-clockwise; positions and its length in radians. */
export interface Span {
  from: Mark
  to: Mark
  sweep: number
}

const SLACK = 1e-9

const away = (from: Span, to: Span): number => {
  const turn = sweepBetween(from.from.at, to.from.at)
  return turn > TWO_PI - SLACK ? 0 : turn
}

/** The stretch that begins with `first` and goes on as long as others touch or overlap it. */
function grown(first: Span, others: readonly Span[]): Span {
  const span = { ...first }
  for (const next of [...others].sort((a, b) => away(first, a) - away(first, b))) {
    const gap = away(first, next)
    if (gap <= span.sweep + SLACK && gap + next.sweep > span.sweep)
      Object.assign(span, { to: next.to, sweep: gap + next.sweep })
  }
  return span
}

/**
 * One stretch for all: exactly what they cover when they hang together, whatever their order. Over gaps it runs
 * clockwise from the first one to the last. "whole" when they go all the way round.
 */
export function uniteSpans(spans: readonly Span[]): Span | 'whole' {
  // Of those that begin at one place only the longest counts.
  const distinct = spans.filter(
    (span, i) =>
      !spans.some(
        (o, k) => o !== span && away(o, span) <= SLACK && (o.sweep > span.sweep || (o.sweep === span.sweep && k < i)),
      ),
  )
  const isFree = (span: Span) => !distinct.some((o) => o !== span && away(o, span) <= o.sweep + SLACK)
  const parts = distinct.filter(isFree).map((span) => grown(span, distinct))
  if (!parts.length || parts.some(({ sweep }) => sweep >= TWO_PI - SLACK)) return 'whole'
  if (parts.length === 1) return parts[0]
  const [first] = spans
  const own = parts.find((part) => away(part, first) <= part.sweep + SLACK) as Span
  const after = (part: Span) => sweepBetween(own.to.at, part.from.at)
  const next = parts.filter((part) => part !== own).reduce((a, b) => (after(a) <= after(b) ? a : b))
  return { from: next.from, to: own.to, sweep: sweepBetween(next.from.at, own.to.at) }
}
