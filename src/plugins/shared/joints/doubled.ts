/*
 * Finds where lines lie on each other and what remains of one beside the rest. Spans are shares of
 * the line's own length, from 0 to 1, which leftOf sorts and walks through to collect the gaps.
 */
import { samePoint } from '#geometry/base/vec.ts'
import { type Axis, between, isArc, offsetFrom, pointOn, positionOn } from './axis.ts'
import { JOINT } from './nearby.ts'

/** Where a line lies on another one: its parameters there. */
export function sharedSpan(axis: Axis, other: Axis): readonly [from: number, to: number] | undefined {
  const isOn = (line: Axis, { start, end }: Axis) =>
    [start, end].every((point) => line.getNearest(point).minDist <= JOINT)
  if (isArc(axis) || isArc(other)) {
    const isOneArc = isArc(axis) && isArc(other) && samePoint(axis.center(), other.center(), JOINT)
    // An arc is covered wholly or not at all. Its middle is tested too, because two arcs can share
    // both ends and centre yet go round opposite sides.
    return isOneArc && isOn(other, axis) && isOn(other, between(axis, pointOn(axis, 0.5), axis.end))
      ? [0, 1]
      : undefined
  }
  if ([other.start, other.end].some((point) => Math.abs(offsetFrom(axis, point)) > JOINT)) return undefined
  const ends = [other.start, other.end].map((point) => Math.min(1, Math.max(0, positionOn(axis, point))))
  const [from, to] = [Math.min(...ends), Math.max(...ends)]
  return (to - from) * axis.getLength() > 2 * JOINT ? [from, to] : undefined
}

/** What is left of a line where others don't lie on it. */
export function leftOf(axis: Axis, others: readonly Axis[]): Axis[] {
  const covered = others.map((other) => sharedSpan(axis, other)).filter((span) => span !== undefined)
  if (!covered.length) return [axis]
  const least = (2 * JOINT) / axis.getLength()
  const found: Axis[] = []
  const add = (from: number, to: number) => {
    if (to - from > least)
      found.push(between(axis, from ? pointOn(axis, from) : axis.start, to < 1 ? pointOn(axis, to) : axis.end))
  }
  let at = 0
  for (const [from, to] of covered.sort((a, b) => a[0] - b[0])) {
    add(at, from)
    // A span inside an earlier one must not move this back: after [0, 0.5], [0.1, 0.2] leaves it
    // at 0.5.
    at = Math.max(at, to)
  }
  add(at, 1)
  return found
}
