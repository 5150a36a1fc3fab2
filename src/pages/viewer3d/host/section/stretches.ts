import type { Vector3 } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import { kindName } from '#viewer3d/model/kinds.ts'
import { type Circle, circleIn } from './circles.ts'
import type { Spot, Stretch } from './outlines.ts'
import type { Sheet } from './sheet.ts'

/** A stretch as the edge that it is, and not as the triangles have it. */
export interface Edge extends Stretch {
  kind: 'line' | 'circle' | 'bsplineCurve'
  length: number
  /** What it adds to the area on its left, compared with the straight pieces. */
  bulge: number
  circle?: Circle
}

const lengthOf = (points: readonly Spot[]) =>
  points.slice(1).reduce((sum, [x, y], i) => sum + Math.hypot(x - points[i][0], y - points[i][1]), 0)

/** `record` tells of the face that was cut, where it stands now. */
export function measureStretch(stretch: Stretch, sheet: Sheet, record?: MeasureData): Edge {
  const { points } = stretch
  if (points.length === 2 || kindName(record?.type, false) === 'plane')
    return { ...stretch, kind: 'line', length: lengthOf([points[0], points[points.length - 1]]), bulge: 0 }
  const circle = record && circleIn(record, sheet, sheet.pointOf(points[0]))
  if (!circle) return { ...stretch, kind: 'bsplineCurve', length: lengthOf(points), bulge: 0 }
  const { center, radius } = circle
  const [cx, cy] = sheet.spotOf(center)
  let [turn, bulge] = [0, 0]
  for (let i = 1; i < points.length; i++) {
    const [ax, ay] = [points[i - 1][0] - cx, points[i - 1][1] - cy]
    const [bx, by] = [points[i][0] - cx, points[i][1] - cy]
    const cross = ax * by - ay * bx
    const angle = Math.atan2(cross, ax * bx + ay * by)
    turn += Math.abs(angle)
    bulge += (radius ** 2 * angle - cross) / 2
  }
  return { ...stretch, kind: 'circle', length: radius * turn, bulge, circle }
}

/** What measuring asks of an edge. */
export function edgeRecord({ points, kind, length, circle }: Edge, sheet: Sheet): Omit<MeasureData, 'type'> {
  const [startVertex, endVertex] = [points[0], points[points.length - 1]].map((spot) => plain(sheet.pointOf(spot)))
  const vDir = kind === 'line' ? sheet.pointOf(points[1]).sub(sheet.pointOf(points[0])).normalize() : sheet.plane.normal
  const record = { length, startVertex, endVertex, vDir: plain(vDir) }
  if (!circle) return record
  const center = plain(circle.center)
  return { ...record, center, loc: center, radius: circle.radius }
}

export const plain = ({ x, y, z }: Vector3) => ({ x, y, z })
