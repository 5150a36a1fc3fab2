import { arcBetween, arcCenter, arcMiddle, turnAlong } from '#geometry/arc/arcMath.ts'
import { directionAngle, isAngleInSweep, sweepBetween } from '#geometry/base/angle.ts'
import type { ArcRecord, LineRecord, Point } from '#geometry/base/types.ts'
import { distance, pointTowards, samePoint } from '#geometry/base/vec.ts'
import { arcPiece, meet, segment } from '#geometry/intersect/meet.ts'
import type { DbBaseText } from '../text/baseText.ts'
import { isInFrame } from './textPlacement.ts'

/** Steps beside dimension lines that are arcs. */

/** From one point to another about a centre, on the side where a third one lies. */
export function arcThrough(center: Point, start: Point, end: Point, through: Point): ArcRecord {
  // All the way round, it would have lost its centre.
  if (samePoint(start, end)) return arcBetween(center, start, end, false)
  const [from, to, at] = [start, end, through].map((point) => directionAngle(center, point))
  return arcBetween(center, start, end, !isAngleInSweep(at, from, sweepBetween(from, to)))
}

/** From the start of the arc to the first of the points, or from the last of them to its end. */
export function getSliceArc(arc: ArcRecord, points: readonly Point[], target: 'start' | 'end'): ArcRecord {
  const center = arcCenter(arc)
  const places = points.map((point) => ({ point, turn: turnAlong(arc, point) })).sort((a, b) => a.turn - b.turn)
  if (!places.length) return arc
  return target === 'start'
    ? arcBetween(center, arc.start, places[0].point, arc.isSweep)
    : arcBetween(center, (places.at(-1) as { point: Point }).point, arc.end, arc.isSweep)
}

export const frameHits = (arc: ArcRecord, frame: readonly LineRecord[]): Point[] =>
  frame.flatMap(({ x1, y1, x2, y2 }) => meet(segment({ x: x1, y: y1 }, { x: x2, y: y2 }), arcPiece(arc)))

/** What a text that stands on the arc leaves of it. A bent line may go in and out several times. */
export function arcAroundFrame(arc: ArcRecord, frame: readonly LineRecord[]): ArcRecord[] {
  const center = arcCenter(arc)
  const hits = frameHits(arc, frame).sort((a, b) => turnAlong(arc, a) - turnAlong(arc, b))
  const kept: ArcRecord[] = []
  let start = arc.start
  let isGoingOn = false
  for (const end of [...hits, arc.end]) {
    const piece = arcBetween(center, start, end, arc.isSweep)
    const isFree = !isInFrame(arcMiddle(piece), frame)
    if (isFree && isGoingOn) kept[kept.length - 1] = arcBetween(center, kept[kept.length - 1].start, end, arc.isSweep)
    else if (isFree && !samePoint(start, end)) kept.push(piece)
    isGoingOn = isFree && kept.length > 0
    start = end
  }
  return hits.length || !kept.length ? kept : [arc]
}

/** The outermost of more than two points. */
export function getLeftAndRight(points: readonly Point[]): [left: Point, right: Point] | undefined {
  if (points.length <= 2) return undefined
  const left = points.reduce((best, point) => (point.x < best.x ? point : best))
  const right = points.reduce((best, point) => (point.x > best.x ? point : best))
  return left === right ? undefined : [left, right]
}

/** Beside the middle of a text, on both sides. */
export function extendRectangleCorners(text: DbBaseText, away = 5): { left: Point; right: Point } {
  const { leftMiddle, rightMiddle } = text.getTextAreaAroundPoints()
  const whole = distance(leftMiddle, rightMiddle) + away
  return { left: pointTowards(rightMiddle, leftMiddle, whole), right: pointTowards(leftMiddle, rightMiddle, whole) }
}
