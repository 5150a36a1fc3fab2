import { along, cross, dot, leftNormal, sub, unit } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import { SAME_WAY, SHORTEST } from './links.ts'

/** How far it was pushed aside, and its ends along itself. */
type Push = [aside: number, start: number, end: number]

function pushOf(from: Axis, to: Axis): Push | undefined {
  const way = unit(sub(from.end, from.start))
  const now = unit(sub(to.end, to.start))
  if (dot(way, now) < 0 || Math.abs(cross(way, now)) > SAME_WAY) return undefined
  const [start, end] = [sub(to.start, from.start), sub(to.end, from.end)]
  return [dot(start, leftNormal(way)), dot(start, way), dot(end, way)]
}

const isFar = (value: number): boolean => Math.abs(value) > JOINT

/**
 * Where a run lies that two people have changed at once. Who pushes it aside changes the length of its neighbours, so
 * each may have done something else to it. What both have changed is as in `to`. Nothing when only one has changed it, or
 * somebody has turned it.
 */
export function joinPushes(present: Axis, from: Axis, to: Axis): Axis | undefined {
  const [theirs, ours] = [pushOf(from, present), pushOf(from, to)]
  if (!theirs?.some(isFar) || !ours?.some(isFar)) return undefined
  const [aside, start, end] = ours.map((value, i) => (isFar(value) ? value : theirs[i]))
  const way = unit(sub(from.end, from.start))
  const place = (point: typeof from.start, far: number) => along(along(point, way, far), leftNormal(way), aside)
  const [first, last] = [place(from.start, start), place(from.end, end)]
  return dot(sub(last, first), way) < SHORTEST ? undefined : new GeoLine(first, last)
}
