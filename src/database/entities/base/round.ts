import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { OsnapPoint } from '#database/core/objects/entity.ts'
import { arcCircle, isInArcRange, isLargeSweep } from '#geometry/arc/arcMath.ts'
import { commonTangents, tangentsFromPoint } from '#geometry/arc/tangentCircles.ts'
import type { ArcRecord, CircleRecord, Point } from '#geometry/base/types.ts'
import { distance, pointTowards } from '#geometry/base/vec.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { leastOf, nearestOf } from './snapResults.ts'

/** Snapping to circles, arcs and the arcs of polylines. */

/** A circle, or with `arc` the part of it that the arc covers. */
export interface Round {
  circle: CircleRecord
  arc?: ArcRecord
}

const centerOf = ({ circle }: Round): Point => ({ x: circle.cx, y: circle.cy })

/** Top, bottom, left and right. */
export function quadrantPoints({ circle: { cx, cy, radius }, arc }: Round): Point[] {
  const points = [
    { x: cx, y: cy + radius },
    { x: cx, y: cy - radius },
    { x: cx - radius, y: cy },
    { x: cx + radius, y: cy },
  ]
  return arc ? points.filter((p) => isInArcRange(arc, p)) : points
}

/** Both points of the circle on the line through its centre and `p`, first the one away from `p`. */
function pointsInLineWith(round: Round, p: Point): Point[] {
  const center = centerOf(round)
  if (GeoPoint.equal(center, p)) return []
  const { radius } = round.circle
  return [pointTowards(center, p, -radius), pointTowards(center, p, radius)]
}

function tangents(round: Round, from: Point): Point[] {
  if (distance(centerOf(round), from) <= round.circle.radius) return []
  const points = tangentsFromPoint(round.circle, from)
  return round.arc ? points.filter((p) => isInArcRange(round.arc!, p)) : points
}

/** `nearest` is the distance of the pointer from the curve. */
export function tangentSnap(
  round: Round,
  from: Point,
  pos: Point,
  tol: number,
  nearest: number,
  options?: Record<string, unknown>,
): OsnapPoint | undefined {
  // A circle drawn by centre and radius touches another one where the line of both centres crosses it.
  const touchesCircle = !round.arc && options?.type === 'circle' && options.drawType === 'cr'
  const isOutside = distance(centerOf(round), from) > round.circle.radius
  const candidates = touchesCircle && isOutside ? pointsInLineWith(round, from) : tangents(round, from)
  const snapPos = nearestOf(candidates, pos)
  if (!snapPos) return undefined
  const away = distance(snapPos, pos)
  return away <= tol || !round.arc ? { snapPos, minDist: away } : { snapPos, minDist: nearest, length: away }
}

/** The tangent point from `from` whose direction from the centre is nearest to that of `pos`; `length` is the angle. */
export function tangentNearest(round: Round, from: Point, pos: Point): OsnapPoint | undefined {
  const center = centerOf(round)
  const angleTo = (p: Point) => GeoPoint.getThreePointAngle(center, p, pos)
  const snapPos = leastOf(tangents(round, from), angleTo)
  return snapPos && { snapPos, length: angleTo(snapPos) }
}

/** `nearest` is the point of the curve under the pointer, if there is one. */
export function normalSnap(
  round: Round,
  from: Point,
  pos: Point,
  tol: number,
  nearest: Point | undefined,
): OsnapPoint | undefined {
  const feet = pointsInLineWith(round, from)
  const hit = feet.find((p) => distance(p, pos) <= tol)
  if (hit) return { snapPos: hit, minDist: distance(hit, pos) }
  const snapPos = nearest && nearestOf(feet, nearest)
  // The radius stands as distance, so that points under the pointer itself are preferred.
  return snapPos && { snapPos, minDist: round.circle.radius, length: distance(snapPos, nearest) }
}

/** The piece that a trim takes away: counter-clockwise from the second point to the first. */
export function trimmedArc(round: Round, [end, start]: readonly Point[]) {
  const { radius } = round.circle
  const { x, y } = start
  const isLargeArc = isLargeSweep(centerOf(round), start, end)
  return { start: { x, y }, end: { x: end.x, y: end.y }, rx: radius, ry: radius, angle: 0, isLargeArc, isSweep: false }
}

export const circleOf = (entity: unknown): CircleRecord | undefined => {
  const { typeName, attrs } = (entity ?? {}) as { typeName?: string; attrs?: any }
  if (typeName === ObjectNameEnum.Circle) return attrs
  return typeName === ObjectNameEnum.Arc ? arcCircle(attrs) : undefined
}

/** On a tangent that began at another circle or arc, which the options name, the common tangent of both. */
export function preciseTangent(modelA: unknown, modelB: unknown, tangent: OsnapPoint, pos: Point): OsnapPoint {
  const snapPos = nearestOf(commonTangentPoints(modelA, modelB), tangent.snapPos)
  return snapPos ? { snapPos, minDist: distance(snapPos, pos) } : tangent
}

/** Where the common tangents of two circles or arcs touch the second one. */
export function commonTangentPoints(modelA: unknown, modelB: unknown): Point[] {
  const [first, second] = [circleOf(modelA), circleOf(modelB)]
  return first && second ? commonTangents(first, second).resPointsB : []
}
