import type { GripPoint } from '#database/core/objects/entity.ts'
import { IconEnum } from '#database/core/objects/enums.ts'
import type { GeoEllipseArc } from '#geometry/ellipse/ellipseArc.ts'
import { arcEllipse, ellipseArcBetween } from '#geometry/ellipse/ellipseArcMath.ts'
import { eccentricAngle, ellipseCenter, ellipsePoint, radialPoint } from '#geometry/ellipse/ellipseMath.ts'
import type { EllipseArcRecord, Point } from '#geometry/base/types.ts'
import { add, distance, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import { ellipseQuadrants } from '../ellipse/edit.ts'

/**
 * The centre, the ends of the axes (top, bottom, left, right), then the ends of the arc that stand at none of these.
 * Both ends free, they show as arrows along the arc; `ucsRotation` keeps the other grips upright.
 */
export function ellipseArcGrips(geo: GeoEllipseArc, ucsRotation: number): GripPoint[] {
  const ellipse = arcEllipse(geo)
  const axes = [ellipseCenter(ellipse), ...ellipseQuadrants(ellipse)]
  const ends = [geo.start, geo.end].filter((end) => !axes.some((axis) => samePoint(axis, end)))
  if (ends.length < 2) return [...axes, ...ends.map(({ x, y }) => ({ x, y }))]
  // These lead into the arc, the arrows out of it.
  const { startTanget, endTanget } = geo.getEndPointsTanget()
  const type = IconEnum.vertexArrow
  return [
    ...axes.map((axis) => ({ ...axis, rotate: 0 - ucsRotation })),
    { x: geo.start.x, y: geo.start.y, type, rotate: startTanget + 90 },
    { x: geo.end.x, y: geo.end.y, type, rotate: endTanget + 90 },
  ]
}

/** The end of the axis of grip 1 (top), 2 (bottom), 3 (left) or 4 (right) at a distance from the centre. */
export function axisEnd(arc: EllipseArcRecord, index: number, d: number): Point | undefined {
  const direction = [undefined, { x: 0, y: d }, { x: 0, y: -d }, { x: -d, y: 0 }, { x: d, y: 0 }][index]
  return direction && add(ellipseCenter(arcEllipse(arc)), rotateVector(direction, arc.angle ?? 0))
}

const axisOf = (index: number) => (index <= 2 ? 'ry' : 'rx')

/** Where an end of the arc goes when the axis of the grip gets another length: it keeps its eccentric angle. */
export function endAfterAxisMove(arc: EllipseArcRecord, end: Point, d: number, index: number): Point {
  const ellipse = arcEllipse(arc)
  return ellipsePoint({ ...ellipse, [axisOf(index)]: d }, eccentricAngle(ellipse, end))
}

/** The arc with one grip dragged to `pos`; `grips` are those that it had before. */
export function dragEllipseArcGrip(
  arc: EllipseArcRecord,
  grips: readonly Point[],
  index: number,
  pos: Point,
): Partial<EllipseArcRecord> | undefined {
  const ellipse = arcEllipse(arc)
  const center = ellipseCenter(ellipse)
  if (!grips[index]) return undefined
  if (index === 0) {
    const offset = sub(pos, center)
    return { start: add(arc.start, offset), end: add(arc.end, offset) }
  }
  const d = distance(center, pos)
  if (!(d > 0)) return undefined
  if (index <= 4) {
    const [start, end] = [arc.start, arc.end].map((p) => endAfterAxisMove(arc, p, d, index))
    return { start, end, [axisOf(index)]: d }
  }
  const moved = radialPoint(ellipse, pos)
  const isStart = samePoint(grips[index], arc.start)
  const [start, end] = isStart ? [moved, arc.end] : [arc.start, moved]
  return samePoint(start, end) ? undefined : ellipseArcBetween(ellipse, start, end, arc.isSweep)
}
