import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { offsetFrom, positionOn } from '#plugins/shared/joints/axis.ts'
import { clearStretch, lengthAlong } from '../../objects/wall/freeStretch.ts'
import { isWall, type Wall } from '../../objects/wall/wallProps.ts'
import { axisTest } from '../../shared/axisLayers.ts'

/** How far a point lies outside the faces of a wall; nothing beyond its ends. */
function outside({ axis, leftWidth, rightWidth }: Wall, point: Point, reach: number): number {
  const at = positionOn(axis, point)
  const slack = reach / (axis.getLength() || 1)
  if (!(at >= -slack && at <= 1 + slack)) return Number.POSITIVE_INFINITY
  const away = offsetFrom(axis, point)
  return Math.max(0, away - leftWidth, -away - rightWidth)
}

/** The walls that are seen at a point of the model, or so near that a person means them. On a sheet there are none. */
function wallsSeen(drawing: DbDrawing, point: Point, reach: number): (DbEntity & Wall)[] {
  if (drawing.activeLayout && !drawing.activeLayout.activeViewport) return []
  const box = expandBbox({ minX: point.x, minY: point.y, maxX: point.x, maxY: point.y }, reach)
  const found = drawing
    .searchEntities(box)
    .filter((entity): entity is DbEntity & Wall => isWall(entity) && entity.selectable)
    .map((wall) => ({ wall, away: outside(wall, point, reach) }))
    .filter(({ away }) => away <= reach)
  return found.sort((a, b) => a.away - b.away).map(({ wall }) => wall)
}

/** For what only stands beside a wall, which may be locked. */
export const wallBeside = (drawing: DbDrawing, point: Point, reach: number): Wall | undefined =>
  wallsSeen(drawing, point, reach)[0]

/** For what changes the wall. */
export const wallNear = (drawing: DbDrawing, point: Point, reach: number): Wall | undefined =>
  wallsSeen(drawing, point, reach).find(({ locked }) => !locked)

interface Picking {
  drawing: DbDrawing
  view: { getSelectRect(point: Point): { width: number } }
}

/** What to say where that finds none that suits. */
export function whyNoWall({ drawing, view }: Picking, point: Point | undefined, otherwise: string): string {
  const wall = point && wallsSeen(drawing, point, view.getSelectRect(point).width / 2)[0]
  return wall?.locked ? 'tips.select.locked' : otherwise
}

/** Where axes cross a wall, along its centre line. */
export function axesAcross(wall: Wall, axes: readonly DbEntity[]): number[] {
  const { axis } = clearStretch(wall)
  return axes.flatMap((entity) => {
    const curve = entity.toGeo?.() as GeoCurve | undefined
    return curve ? wall.axis.intersectWith(curve).map((point) => lengthAlong(axis, point)) : []
  })
}
export function axesNear(wall: Wall & DbEntity): DbEntity[] {
  const isAxis = axisTest(wall.drawing)
  return wall.drawing.searchEntities(wall.axis.getBbox()).filter((entity) => entity.selectable && isAxis(entity))
}
