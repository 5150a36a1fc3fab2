import type { Vector3 } from 'three'
import { getAx2ByPtAndNormal } from './planes.ts'
import { SINE_TOL } from './tolerance.ts'
import { between, buildVector3, type Coords, isVectorParall } from './vectors.ts'

/** An axis, shown by two of its points. */
export interface AxisSegment {
  pt1: Vector3
  pt2: Vector3
  direction: Vector3
}

const TURN = 2 * Math.PI
const AXIS_LENGTH = 100

/** The axis through `loc` that is parallel to the line of the two points. */
export function getAxisByLineAndPoint(p1: Coords, p2: Coords, loc: Coords): AxisSegment {
  const direction = between(p2, p1).normalize()
  const pt1 = buildVector3(loc)
  return { pt1, pt2: pt1.clone().addScaledVector(direction, AXIS_LENGTH), direction }
}

export function getAxisByCCenter(center: Coords, direction: Coords): AxisSegment {
  const vector = buildVector3(direction)
  return {
    pt1: buildVector3(center).addScaledVector(vector, -AXIS_LENGTH),
    pt2: buildVector3(center).addScaledVector(vector, AXIS_LENGTH),
    direction: vector,
  }
}

export function getPointByCircleAngle(
  center: Coords,
  radius: number,
  vxDir: Coords,
  vyDir: Coords,
  angle: number,
): Vector3 {
  return buildVector3(center)
    .addScaledVector(vxDir as Vector3, radius * Math.cos(angle))
    .addScaledVector(vyDir as Vector3, radius * Math.sin(angle))
}

/**
 * The four points at the quarters of a circle. Where both points and the centre are on one line, they tell no plane,
 * and the list is empty: the circle's own axes are needed.
 */
export function getQuadrantPoints(center: Coords, p1: Coords, p2: Coords): Vector3[] {
  const a = between(center, p1)
  const b = between(center, p2)
  if (!a.length() || !b.length() || isVectorParall(a, b, SINE_TOL)) return []
  const { vxDir, vyDir } = getAx2ByPtAndNormal(center, a.clone().cross(b))
  return [0, 1, 2, 3].map((quarter) => getPointByCircleAngle(center, a.length(), vxDir, vyDir, (quarter * TURN) / 4))
}

/** An arc as a flat list of coordinates. Angles are measured from the y axis towards the x axis. */
export function getCirclePlane(radius: number, start = 0, end = TURN, cx = 0, cy = 0, cz = 0): number[] {
  while (end < start) end += TURN
  const step = Math.min(TURN / 60, (end - start) / 2)
  const count = step > 0 ? Math.ceil((end - start) / step) : 0
  return Array.from({ length: count }, (_, i) => (i === count - 1 ? end : start + i * step)).flatMap((angle) => [
    radius * Math.sin(angle) + cx,
    radius * Math.cos(angle) + cy,
    cz,
  ])
}
