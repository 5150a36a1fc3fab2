import type { Vector3 } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import type { Surface } from '#viewer3d/tools/measuring/surfaces.ts'
import { type Circle, circleIn } from './circles.ts'
import { type Ellipse, ellipseIn } from './ellipses.ts'
import { onto } from './exactOutlines.ts'
import type { Spot, Stretch } from './outlines.ts'
import type { Sheet } from './sheet.ts'

/** A stretch as the edge that it is, and not as the triangles have it. */
export interface Edge extends Stretch {
  kind: 'line' | 'circle' | 'ellipse' | 'bsplineCurve'
  length: number
  /** What it adds to the area on its left, compared with the straight pieces. */
  bulge: number
  circle?: Circle
  ellipse?: Ellipse
}

/** Of its length: what leaves the straight way less is straight. */
const STRAIGHT = 1e-6

/** Pieces into which a curve is divided between two of its points. */
const PIECES = 8

const lengthOf = (points: readonly Spot[]) =>
  points.slice(1).reduce((sum, [x, y], i) => sum + Math.hypot(x - points[i][0], y - points[i][1]), 0)

/** The area between a chain of points and the straight way back. */
const areaOf = (points: readonly Spot[]) => {
  const [[x, y]] = points
  return points.slice(1).reduce((sum, [bx, by], i) => {
    const [ax, ay] = points[i]
    return sum + ((ax - x) * (by - y) - (bx - x) * (ay - y)) / 2
  }, 0)
}

function isStraight(points: readonly Spot[]): boolean {
  const [[x, y], [endX, endY]] = [points[0], points[points.length - 1]]
  const length = Math.hypot(endX - x, endY - y)
  const off = ([px, py]: Spot) => Math.abs((px - x) * (endY - y) - (py - y) * (endX - x))
  return length > 0 && points.every((spot) => off(spot) <= STRAIGHT * length ** 2)
}

/** `record` tells of the face that was cut, where it stands now, and `surface` is the one in which it lies. */
export function measureStretch(stretch: Stretch, sheet: Sheet, record?: MeasureData, surface?: Surface): Edge {
  const { points } = stretch
  const line = (): Edge => ({
    ...stretch,
    kind: 'line',
    length: lengthOf([points[0], points[points.length - 1]]),
    bulge: 0,
  })
  if (surface?.type === 'plane' || (!surface && points.length === 2)) return line()
  const circle = record && circleIn(record, sheet, sheet.pointOf(points[0]))
  if (circle) return { ...stretch, ...measureArc(points, sheet, circle), kind: 'circle', circle }
  if (!surface) return { ...stretch, kind: 'bsplineCurve', length: lengthOf(points), bulge: 0 }

  const divided = points.slice(1).map((end, i) => divide(points[i], end, sheet, surface))
  if (isStraight(divided.flat())) return line()
  let [length, bulge] = [0, 0]
  for (const fine of divided) {
    const coarse = fine.filter((_, i) => i % 2 === 0)
    // Half as long pieces are a quarter as wrong, so both together tell what is right.
    length += (4 * lengthOf(fine) - lengthOf(coarse)) / 3
    bulge += (4 * areaOf(fine) - areaOf(coarse)) / 3
  }
  const ellipse = ellipseIn(surface, sheet)
  return { ...stretch, kind: ellipse ? 'ellipse' : 'bsplineCurve', length, bulge, ellipse }
}

/** The curve between two of its points. */
function divide(start: Spot, end: Spot, sheet: Sheet, surface: Surface): Spot[] {
  const [dx, dy] = [end[0] - start[0], end[1] - start[1]]
  const farthest = Math.hypot(dx, dy)
  return Array.from({ length: PIECES + 1 }, (_, i): Spot => {
    if (i === 0 || i === PIECES) return i ? end : start
    return onto(surface, sheet, [start[0] + (i / PIECES) * dx, start[1] + (i / PIECES) * dy], farthest)
  })
}

function measureArc(points: readonly Spot[], sheet: Sheet, { center, radius }: Circle) {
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
  return { length: radius * turn, bulge }
}

/** What measuring asks of an edge. */
export function edgeRecord({ points, kind, length, circle, ellipse }: Edge, sheet: Sheet): Omit<MeasureData, 'type'> {
  const [startVertex, endVertex] = [points[0], points[points.length - 1]].map((spot) => plain(sheet.pointOf(spot)))
  const vDir = kind === 'line' ? sheet.pointOf(points[1]).sub(sheet.pointOf(points[0])).normalize() : sheet.plane.normal
  const record = { length, startVertex, endVertex, vDir: plain(vDir) }
  if (ellipse) {
    const [center, vxDir] = [ellipse.center, ellipse.along].map(plain)
    return { ...record, center, loc: center, vxDir, majorRadius: ellipse.major, minorRadius: ellipse.minor }
  }
  if (!circle) return record
  const center = plain(circle.center)
  return { ...record, center, loc: center, radius: circle.radius }
}

export const plain = ({ x, y, z }: Vector3) => ({ x, y, z })
