import { bboxContain, countPointsBbox, rectToBbox } from '#geometry/base/bboxMath.ts'
import { GeoRect } from '#geometry/polygon/rect.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { Bbox, Rect } from '#geometry/base/types.ts'
import type { DbEntity } from './entity.ts'

/** The box around a rectangle, also a turned one. */
export const boxOfRect = (rect: Rect): Bbox => (rect.angle ? countPointsBbox(rectCorners(rect)) : rectToBbox(rect))

export const GeoSelect = {
  /** Whether the entity lies wholly inside the selection window. */
  contain(entity: DbEntity, rect: Rect): boolean {
    if (!bboxContain(boxOfRect(rect), entity.shownBbox())) return false
    return !rect.angle || GeoRect.rectContainPolygon(rect, entity.polygonBorder())
  },
}
