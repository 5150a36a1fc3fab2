import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoPolyline, getPolylineOffsetCurves } from '#geometry/polyline/polyline.ts'
import type { AreaLine } from './areaLine/areaLineGroup.ts'
import type { SpaceBorder } from './border.ts'
import { boxOfPoint, itemsOf, type Loop, Territory } from './loops.ts'
import { type DbRoom, isDbRoom, type RoomProps } from './room.ts'

/** Records that commands make of what they have found, for the preview and for the commit. */

/** A room in a closed space, with its title in the middle. */
export const buildRoom = (params: Partial<RoomProps>, { loops, ids, area }: SpaceBorder): Partial<RoomProps> => ({
  ...params,
  contoursIds: ids,
  area,
  boundaryArea: area,
  txtPos: new Territory(loops).innermost(),
})

/** An area line round a space or an outline along axes, pushed out by the width of the outer walls. */
export function buildAreaLine(name: string, loop: Loop, outwards = 0): AreaLine {
  const dataArray = itemsOf(loop)
  if (!outwards || !dataArray.length) return { name, dataArray }
  const path = new GeoPolyline(dataArray)
  const { minX, maxY } = path.getBbox()
  const [outer] = getPolylineOffsetCurves(path, outwards, { x: minX, y: maxY + 10 })
  return { name, dataArray: outer?.dataArray ?? dataArray }
}

/** The room that is there already. */
export const roomAt = (drawing: DbDrawing, point: Point): DbRoom | undefined =>
  drawing.searchEntities(boxOfPoint(point)).find((entity) => isDbRoom(entity) && entity.isPtInside(point)) as
    | DbRoom
    | undefined
