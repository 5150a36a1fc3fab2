/*
 * Works out where the lines across an opening run and makes preview entities of them. doorwayEnds
 * turns the wanted position into pairs of end points, and buildDoorwayLine joins such a pair by a
 * line, or by an arc around the wall's centre if the wall is round.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { GeoArc } from '#geometry/arc/arc.ts'
import { arcBetween } from '#geometry/arc/arcMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, mul, rotateVector, sub } from '#geometry/base/vec.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { type Axis, parallel, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import type { HostWall } from '../../shared/contacts.ts'
import type { DoorwayParam } from './openingProps.ts'

/** A line across an opening, round like its wall. */
export function buildDoorwayLine(start: Point, end: Point, wall: HostWall, parentId?: string): DbEntity {
  const owner = parentId ? { parent_id: parentId } : {}
  if (wall.wallType !== 'arc')
    return wall.drawing.createPreviewEntity(ObjectNameEnum.Line, {
      x1: start.x,
      y1: start.y,
      x2: end.x,
      y2: end.y,
      ...owner,
    })
  const center = (wall.getMidLine().toGeo() as GeoArc).center()
  const isSweep = cross(sub(start, center), sub(end, center)) < 0
  return wall.drawing.createPreviewEntity(ObjectNameEnum.Arc, { ...arcBetween(center, start, end, isSweep), ...owner })
}

interface Placed {
  left: Point
  right: Point
  rotate: number
  facesUp: boolean
}

/** The ends of the lines that an opening asks for. */
export function doorwayEnds(
  { posType, offset = 0 }: DoorwayParam,
  { left, right, rotate, facesUp }: Placed,
  wall: HostWall,
): [Point, Point][] {
  const half = (wall.leftWidth + wall.rightWidth) / 2
  const axis = wall.getRealMidLine().toGeo() as Axis
  const away = mul(rotateVector({ x: 0, y: 1 }, toRadian(rotate)), facesUp ? 1 : -1)
  const at = (distance: number): [Point, Point] => {
    if (!distance) return [left, right]
    // Which side of the wall's direction is the one that the opening faces.
    const [from, to] = [left, right].map((port) => positionOn(axis, port))
    // The factor at the end undoes the order of the ports: swapping left and right flips the sign
    // of the cross product and that of the factor, so the side stays the same. A product of 0
    // falls back to 1, else the line would land on the axis.
    const side = Math.sign(cross(sub(pointOn(axis, to), pointOn(axis, from)), away)) * (to > from ? 1 : -1) || 1
    const face = parallel(axis, side * distance)
    return [pointOn(face, from), pointOn(face, to)]
  }
  const beyond = half + offset
  // Here the ports themselves are the ends, and the offset has no effect.
  if (posType === 'middle') return [at(0)]
  if (posType === 'double') return [at(beyond), at(-beyond)]
  return [at(posType === 'inside' ? beyond : -beyond)]
}
