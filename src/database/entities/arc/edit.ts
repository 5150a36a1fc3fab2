import { toRadian } from '#geometry/base/angle.ts'
import { arcBetween, arcCenter, arcMiddle } from '#geometry/arc/arcMath.ts'
import { getArcByThreePoint } from '#geometry/arc/arcRecords.ts'

import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { add, distance, polar, samePoint, sub } from '#geometry/base/vec.ts'

/** Points picked on curves carry more than their place. */
export function plainPoint(p: Point): Point {
  for (const key in p) if (key !== 'x' && key !== 'y') return { x: p.x, y: p.y }
  return p
}

export const arcRecord = ({ start, end, radius, isLargeArc, isSweep }: ArcRecord): ArcRecord => ({
  start: { x: start.x, y: start.y },
  end: { x: end.x, y: end.y },
  radius,
  isLargeArc,
  isSweep,
})

export const movedArc = (arc: ArcRecord, offset: Point): ArcRecord =>
  arcRecord({ ...arc, start: add(arc.start, offset), end: add(arc.end, offset) })

/** The arc with one grip (0 centre, 1 start, 2 middle, 3 end) dragged away from where it was on `origin`. */
export function dragArcGrip(origin: ArcRecord, index: number, pos: Point): ArcRecord | undefined {
  if (index === 0) return movedArc(origin, sub(pos, arcCenter(origin)))
  if (index < 0 || index > 3) return undefined
  const { start, end } = origin
  if (samePoint(pos, start) || samePoint(pos, end)) return arcRecord(origin)
  const points = [start, arcMiddle(origin), end]
  points[index - 1] = pos
  const arc = getArcByThreePoint(points[0], points[1], points[2])
  // Three points in a line give no arc: the last one stays.
  return Number.isFinite(arc.radius) ? arcRecord(arc) : undefined
}

/** An arc whose end is stretched keeps its height above the chord. */
export function updateArc(
  arc: ArcRecord,
  fixed: Point,
  moving: Point,
  moved: Point,
): Pick<ArcRecord, 'radius' | 'isLargeArc'> {
  const { radius, isLargeArc } = arc
  const half = distance(fixed, moved) / 2
  const fromCenter = Math.sqrt(Math.max(0, radius ** 2 - (distance(fixed, moving) / 2) ** 2))
  const height = isLargeArc ? radius + fromCenter : radius - fromCenter
  if (!(half > 0 && height > 0)) return { radius, isLargeArc }
  return { radius: (half ** 2 + height ** 2) / (2 * height), isLargeArc: height > half }
}

/** The arc with its start or end at another polar angle, in degrees. */
export function arcWithEndAngle(arc: ArcRecord, which: 'start' | 'end', degrees: number): ArcRecord {
  const center = arcCenter(arc)
  const ends = { start: arc.start, end: arc.end, [which]: polar(center, arc.radius, toRadian(degrees)) }
  return arcBetween(center, ends.start, ends.end, arc.isSweep)
}
