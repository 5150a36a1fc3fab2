import { type ChainItem, otherEnd } from '#database/entities/dimension/continued/chain.ts'
import { keepTies } from '#database/entities/dimension/continued/ties.ts'
import { MEASURED, partOfMeasured } from '#database/entities/dimension/formatting.ts'
import { distance, dot, samePoint, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'

const SAME = 1e-3
const lengthOf = ({ linePoint1, linePoint2, dimLinePoint }: ChainItem): number =>
  distance(otherEnd({ linePoint1, linePoint2, dimLinePoint }), dimLinePoint)

/** From the start of the first to the end of the last. */
function spanning(items: readonly ChainItem[], more: Partial<ChainItem> = {}): ChainItem {
  const [first, last] = [items[0], items[items.length - 1]]
  const { textPt: _text, defaultTextPt: _default, dimensionText: _written, ...look } = first
  const whole = { ...look, linePoint2: last.linePoint2, dimLinePoint: last.dimLinePoint, ...more }
  return keepTies([whole], items)[0]
}

/** Equal neighbours are written as one: "3×900=2700". How many there are is kept, the figures are worked out. */
export function withEquations(items: readonly ChainItem[]): ChainItem[] {
  const runs: ChainItem[][] = []
  for (const item of items) {
    const run = runs.at(-1)
    const isEqual = run && !item.dimensionText && Math.abs(lengthOf(run[0]) - lengthOf(item)) < SAME
    if (isEqual) run.push(item)
    else runs.push([item])
  }
  return runs.map((run) => {
    if (run.length === 1) return run[0]
    const insert = `${run.length}×${partOfMeasured(run.length)}=${MEASURED}`
    return spanning(run, { dimensionText: JSON.stringify([{ insert }]) })
  })
}

/** What is left of a chain without one of its dimensions: nothing, one part or two. */
export const withoutItem = (items: readonly ChainItem[], index: number): ChainItem[][] =>
  [items.slice(0, index), items.slice(index + 1)].filter((part) => part.length)

/** Turned round, so that it runs the other way. */
const reversed = (items: readonly ChainItem[]): ChainItem[] =>
  items.toReversed().map((item) => ({
    ...item,
    linePoint1: item.linePoint2,
    linePoint2: item.linePoint1,
    dimLinePoint: otherEnd(item),
  }))

/** Both chains as one, with the stretch between them; nothing when their dimension lines are not in line. */
export function connected(first: readonly ChainItem[], second: readonly ChainItem[]): ChainItem[] | undefined {
  const way = direction(otherEnd(first[0]), first[first.length - 1].dimLinePoint)
  const runsAlong = (items: readonly ChainItem[]) => dot(sub(items[0].dimLinePoint, otherEnd(items[0])), way) > 0
  const base = otherEnd(first[0])
  const aside = (item: ChainItem) => {
    const to = sub(item.dimLinePoint, base)
    return Math.abs(to.x * way.y - to.y * way.x)
  }
  if ([...first, ...second].some((item) => aside(item) > 1)) return undefined
  const place = (item: ChainItem) => dot(sub(otherEnd(item), base), way)
  const [a, b] = [first, runsAlong(second) ? second : reversed(second)].sort((x, y) => place(x[0]) - place(y[0]))
  const end = a[a.length - 1]
  const start = b[0]
  const gap = dot(sub(otherEnd(start), end.dimLinePoint), way)
  // Chains that overlap measure the same stretch twice.
  if (gap < -SAME) return undefined
  if (gap < SAME || samePoint(end.linePoint2, start.linePoint1)) return [...a, ...b]
  const between = { linePoint1: end.linePoint2, linePoint2: start.linePoint1, dimLinePoint: otherEnd(start) }
  return [...a, spanning([{ ...end, ...between }]), ...b]
}
