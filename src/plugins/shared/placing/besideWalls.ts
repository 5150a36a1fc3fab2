import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, cross, distance, rotateVector, samePoint } from '#geometry/base/vec.ts'
import {
  type Axis,
  carrierCrossings,
  endPoint,
  leaving,
  offsetFrom,
  parallel,
  pointOn,
  positionOn,
} from '../joints/axis.ts'
import { boxAbout } from '../lines/nearbyDevices.ts'

/** A wall as a standpipe beside it sees it. */
export interface WallBeside extends DbEntity {
  readonly axis: Axis
  readonly leftWidth: number
  readonly rightWidth: number
}
export type IsWall = (entity: DbEntity) => entity is WallBeside

interface Box {
  borderWidth: number
  borderHeight: number
  /** Which point of the box lies at the pointer: row by row, from the upper left. */
  arrangePosition: number
}

/** The middle of the box. `layout` is the direction of its lower side. */
export function placeInBox({ borderWidth, borderHeight, arrangePosition }: Box, pointer: Point, layout = 0): Point {
  if (!(arrangePosition >= 0 && arrangePosition <= 8)) return pointer
  const [column, row] = [arrangePosition % 3, Math.floor(arrangePosition / 3)]
  const offset = { x: ((1 - column) * borderWidth) / 2, y: ((row - 1) * borderHeight) / 2 }
  return add(pointer, rotateVector(offset, layout))
}

/** Its corners, once round. */
export function boxAround(center: Point, { borderWidth, borderHeight }: Omit<Box, 'arrangePosition'>, layout: number) {
  const [x, y] = [borderWidth / 2, borderHeight / 2]
  const corners = [
    { x: -x, y: -y },
    { x, y: -y },
    { x, y },
    { x: -x, y },
  ]
  return corners.map((corner) => add(center, rotateVector(corner, layout)))
}

/** 1 on its left, -1 on its right. */
const sideOf = (axis: Axis, point: Point): 1 | -1 => (offsetFrom(axis, point) >= 0 ? 1 : -1)
/** Where the middle of a standpipe may lie that stands so far off the face of the wall. */
function trackBeside({ axis, leftWidth, rightWidth }: WallBeside, side: 1 | -1, away: number): Axis {
  return parallel(axis, side * ((side > 0 ? leftWidth : rightWidth) + away))
}

/** Beside the wall, on the side of the pointer. */
export function placeAlongWall(wall: WallBeside, pointer: Point, away: number): Point {
  const track = trackBeside(wall, sideOf(wall.axis, pointer), away)
  return pointOn(track, positionOn(track, pointer))
}

/** In the corner that the wall makes with another one at its nearer end; beside it when there is none. */
export function placeInCorner(wall: WallBeside, others: readonly WallBeside[], pointer: Point, away: number): Point {
  const { axis } = wall
  const end = distance(pointer, axis.start) <= distance(pointer, axis.end) ? 'start' : 'end'
  const joint = endPoint(axis, end)
  const own = leaving(axis, end)
  const track = trackBeside(wall, sideOf(axis, pointer), away)
  const corners = others.flatMap((other) => {
    const its = (['start', 'end'] as const).find((one) => samePoint(endPoint(other.axis, one), joint, 1))
    // One that goes on in the same line makes no corner.
    if (other === wall || !its || Math.abs(cross(own, leaving(other.axis, its))) < 0.1) return []
    return carrierCrossings(track, trackBeside(other, sideOf(other.axis, pointer), away))
  })
  const nearest = corners.sort((a, b) => distance(a, pointer) - distance(b, pointer))[0]
  return nearest ?? placeAlongWall(wall, pointer, away)
}

/** Its two sides. */
export const facesOf = ({ axis, leftWidth, rightWidth }: WallBeside): Axis[] => [
  parallel(axis, leftWidth),
  parallel(axis, -rightWidth),
]

interface WallsAt {
  drawing: DbDrawing
  isWall: IsWall
}

/** Also those in blocks and references, where they are seen. */
export function wallsNear(point: Point, reach: number, { drawing, isWall }: WallsAt): WallBeside[] {
  const box = boxAbout(point, reach)
  const within = (entity: DbEntity): WallBeside[] => {
    if (isWall(entity)) return [entity]
    const parts = 'extract' in entity ? ((entity as { entities?(): DbEntity[] }).entities?.() ?? []) : []
    return parts.filter((part) => boxesMeet(part.bbox(), box)).flatMap(within)
  }
  return drawing
    .searchEntities(box)
    .filter(({ display }) => display)
    .flatMap(within)
}

/** The one in which the point lies, or just beside it. */
export function wallAt(point: Point, reach: number, at: WallsAt): WallBeside | undefined {
  const away = ({ axis, leftWidth, rightWidth }: WallBeside) => {
    const width = sideOf(axis, point) > 0 ? leftWidth : rightWidth
    return axis.getNearest(point).minDist - width
  }
  const found = wallsNear(point, reach, at).map((wall) => ({ wall, off: away(wall) }))
  return found.filter(({ off }) => off <= reach).sort((a, b) => a.off - b.off)[0]?.wall
}
