import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, rotateAbout, samePoint, side } from '#geometry/base/vec.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import type { HostedOpening } from '../../../shared/contacts.ts'
import { GeoWall } from '../../../objects/wall/geoWall.ts'
import { axisOf } from '../../../objects/wall/wallAxis.ts'
import { isWall, type WallParams } from '../../../objects/wall/wallProps.ts'

/** From the first to the second point through the third. */
export function arcThrough(start: Point, end: Point, through: Point): GeoArc | undefined {
  const arc = GeoArc.toGeo(GeoArc.getArcByThreePoint(start, through, end))
  return Number.isFinite(arc.radius) && !samePoint(start, end) ? arc : undefined
}

/** Bent towards a point. Nothing when the radius is too short to reach. */
export function arcOfRadius(start: Point, end: Point, radius: number, towards: Point): GeoArc | undefined {
  if (radius < distance(start, end) / 2) return undefined
  return new GeoArc(start, end, radius, false, side(start, end, towards) > 0)
}

/** Once round, with its sides at an angle. */
export function rectangleSides(a: Point, b: Point, angle: number): GeoLine[] {
  const opposite = rotateAbout(a, b, -angle)
  if (Math.abs(opposite.x - a.x) < 1e-3 || Math.abs(opposite.y - a.y) < 1e-3) return []
  const corners = [a, { x: opposite.x, y: a.y }, opposite, { x: a.x, y: opposite.y }].map((p) =>
    rotateAbout(a, p, angle),
  )
  return corners.map((corner, i) => new GeoLine(corner, corners[(i + 1) % 4]))
}

const isOpening = (entity: object): entity is HostedOpening => 'portPos' in entity

/** No wall is drawn across a door. */
export function isThroughDoorWindow(drawing: DbDrawing, line: GeoLine): boolean {
  return drawing.searchEntities(line.getBbox()).some((entity) => {
    if (!isOpening(entity) || entity.isDestroyed()) return false
    const { leftPortPos, rightPortPos } = entity.portPos()
    return !!leftPortPos && !!rightPortPos && line.intersectWith(new GeoLine(leftPortPos, rightPortPos)).length > 0
  })
}

/** A straight wall that lies wholly on another one adds nothing. */
export function isThereAlready(drawing: DbDrawing, wall: WallParams): boolean {
  if (wall.type !== 'line') return false
  const axis: Axis = axisOf(wall)
  return drawing
    .searchEntities(axis.getBbox())
    .some(
      (other) =>
        isWall(other) &&
        !other.isDestroyed() &&
        other.wallType === 'line' &&
        GeoWall.formatPoint(other.customedProps, wall).isOverlapping,
    )
}
