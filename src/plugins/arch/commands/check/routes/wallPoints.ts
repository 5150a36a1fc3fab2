import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbBaseBlockReference } from '#database/entities/block/baseReference.ts'
import { genRect } from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'
import { distanceToSegment, footOnLine, isOnSegment } from '#geometry/line/lineMath.ts'
import type { HostWall } from '../../../shared/contacts.ts'

/** Where ways meet lines and walls. */

/** Seen from the first point towards the second; what lies on the line counts as left. */
export function dividePointsByLine<T extends Point>(
  [from, to]: readonly [Point, Point],
  points: readonly T[],
): { leftSide: T[]; rightSide: T[] } {
  const isLeft = ({ x, y }: Point) =>
    (to.y - from.y) * x + (from.x - to.x) * y + (to.x * from.y - from.x * to.y) < Number.EPSILON
  return { leftSide: points.filter(isLeft), rightSide: points.filter((point) => !isLeft(point)) }
}

const endsOf = (line: DbEntity): [Point, Point] => {
  const [from, to] = line.getEndPoints()
  return [from, to]
}

export function pointToLineDist(
  lines: readonly DbEntity[],
  point: Point,
): { dist: number; nearPoint?: Point; linkPoint?: Point } {
  let dist = Number.POSITIVE_INFINITY
  let nearest: [Point, Point] | undefined
  for (const line of lines) {
    const ends = endsOf(line)
    const away = distanceToSegment(...ends, point)
    if (away < dist) [dist, nearest] = [away, ends]
  }
  if (!nearest) return { dist }
  const nearPoint = footOnLine(...nearest, point)
  const isOn = isOnSegment(...nearest, point)
  return { dist, nearPoint, ...(!isOn && { linkPoint: GeoPoint.getNearestPoint(nearest, nearPoint) }) }
}

/** The ends of a wall that no other line touches. Lines along the whole wall are its own. */
export function wallConnectPoint(
  lines: readonly DbEntity[],
  wall: HostWall,
): { connectStart?: Point; connectEnd?: Point } {
  const { start, end } = wall.customedProps
  const touching = lines.map((line) => {
    const touches = (at: Point) => endsOf(line).some((own) => samePoint(own, at, HATCH_TOL))
    return { start: touches(start), end: touches(end) }
  })
  const isTaken = (at: 'start' | 'end') => touching.some((line) => line[at] && !(line.start && line.end))
  return {
    ...(!isTaken('start') && { connectStart: copyPoint(start) }),
    ...(!isTaken('end') && { connectEnd: copyPoint(end) }),
  }
}

const PROBE = 20

/** The grip nearest to a point, of the first wall that stands there. */
export function findNearestWallPoint(walls: readonly DbEntity[], point: Point): Point | undefined {
  const wall = walls.find((one) => one.isIntersectedWith(genRect(point, PROBE)))
  return wall && copyPoint(GeoPoint.getNearestPoint(wall.getGripPoints(), point))
}

const KEPT_WHOLE = ['墙', '柱']

/** Entities with their blocks opened, except those that are walls or columns by their layer. */
export const getAreaEntities = (entities: readonly DbEntity[]): DbEntity[] =>
  entities.flatMap((entity) => {
    const layer = entity.layer?.attrs.name ?? ''
    if (!isDbBaseBlockReference(entity) || KEPT_WHOLE.some((word) => layer.includes(word))) return entity
    return getAreaEntities(entity.entities())
  })
