import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, leftNormal, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, carrierCrossings } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'

/** From what a row goes on: the line before it, a pipe out of which it is led, or a standpipe. */
export type Origin = Axis | Point
const isPoint = (origin: Origin): origin is Point => !('start' in origin)

/** Lines beside each other, to the left of the axis for positive offsets. Each begins where it meets its origin. */
export function bundleLines(
  { start, end }: Axis,
  offsets: readonly number[],
  origins: readonly (Origin | undefined)[] = [],
): GeoLine[] {
  const aside = leftNormal(unit(sub(end, start)))
  return offsets.map((offset, i) => {
    const [from, to] = [start, end].map((point) => along(point, aside, offset))
    const origin = origins[i]
    if (!origin) return new GeoLine(from, to)
    if (isPoint(origin)) return new GeoLine(origin, to)
    const [met] = carrierCrossings(origin, new GeoLine(from, to))
    return new GeoLine(met ?? from, to)
  })
}

/** Rows that begin at standpipes are as far apart as these are across the way. */
export const offsetsThrough = ({ start, end }: Axis, points: readonly Point[]): number[] =>
  points.map((point) => cross(unit(sub(end, start)), sub(point, start)))

/**
 * Behind a sharp corner nothing would be left of some rows, or they would run back. Straight back, or beside what is
 * parallel, there is no corner at all.
 */
export const isTooShort = ({ start, end }: Axis, lines: readonly Axis[], before: readonly Axis[] = []): boolean =>
  lines.some((line, i) => {
    const last = before[i]
    const isMet = !last || Math.abs(cross(unit(sub(last.end, last.start)), sub(line.start, last.start))) <= JOINT
    return !isMet || dot(sub(line.end, line.start), sub(end, start)) <= 0
  })

/** Beside a pipe, on the side of a point; it runs on from where the line before it ended. */
export function besidePipe(pipe: Axis, point: Point, away: number, before?: Point): { axis: GeoLine; side: number } {
  const { start, end } = pipe
  const isTurned = before !== undefined && distance(before, end) < distance(before, start)
  const [from, to] = isTurned ? [end, start] : [start, end]
  const way = unit(sub(to, from))
  const side = cross(way, sub(point, from)) >= 0 ? 1 : -1
  const [a, b] = [from, to].map((one) => along(one, leftNormal(way), side * away))
  return { axis: new GeoLine(a, b), side }
}
