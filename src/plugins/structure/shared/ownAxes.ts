import { directionAngle } from '#geometry/base/angle.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, distance, rotateVector, sub } from '#geometry/base/vec.ts'
import type { TwoPoints } from '#geometry/line/lineMath.ts'
import { transformItems } from '#geometry/polyline/items.ts'

/** Axes in which something that stands turned in the drawing lies level. */
export interface OwnAxes {
  origin: Point
  /** Radians. */
  angle: number
}

/** Those of the drawing. */
export const WORLD: OwnAxes = { origin: { x: 0, y: 0 }, angle: 0 }

export const pointInto = ({ origin, angle }: OwnAxes, point: Point): Point =>
  angle ? rotateVector(sub(point, origin), -angle) : point
export const pointOutOf = ({ origin, angle }: OwnAxes, point: Point): Point =>
  angle ? add(rotateVector(point, angle), origin) : point
export const itemsInto = ({ origin, angle }: OwnAxes, items: readonly PolylineItem[]): PolylineItem[] =>
  angle
    ? transformItems(items, new Matrix().translate({ x: -origin.x, y: -origin.y }).rotate(-angle))
    : (items as PolylineItem[])

export const QUARTER = Math.PI / 2
/** Radians by which lines of one table may differ, and what is level. */
const [ALIKE, LEVEL] = [1e-3, 1e-9]

/** Lines that run along each other or across, with axes of theirs. The longest one tells the angle best. */
export function byAxes<L extends TwoPoints>(lines: readonly L[]): { axes: OwnAxes; lines: L[] }[] {
  const found: { axes: OwnAxes; lines: L[] }[] = []
  for (const line of lines.toSorted((a, b) => distance(b.p1, b.p2) - distance(a.p1, a.p2))) {
    const slope = directionAngle(line.p1, line.p2)
    const angle = slope - Math.round(slope / QUARTER) * QUARTER
    const isAlike = ({ axes }: (typeof found)[number]) => {
      const turn = Math.abs(angle - axes.angle)
      return Math.min(turn, QUARTER - turn) < ALIKE
    }
    const group = found.find(isAlike)
    if (group) group.lines.push(line)
    else found.push({ axes: { origin: line.p1, angle: Math.abs(angle) < LEVEL ? 0 : angle }, lines: [line] })
  }
  return found
}
