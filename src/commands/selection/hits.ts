import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { boxOfRect, GeoSelect } from '#database/core/objects/geoSelect.ts'
import { bboxToPoints, countPointsBbox, isIntersected } from '#geometry/base/bboxMath.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, Point, Rect } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'

/** Which entities a rectangle or a lasso takes. */

type WithCells = DbEntity & { isIntersectedWith(rect: Rect, builtinSelect?: boolean): boolean }

/** A block may hold a ray; its box then says nothing. */
const hasNoBox = (entity: DbEntity, box: Bbox) =>
  entity.isUnbounded || entity.typeName === ObjectNameEnum.Point || !(Math.abs(box.maxX - box.minX) < 1e36)

/**
 * The candidates inside the rectangle, when crossing also those that it touches. A user's window takes a table only
 * when the table says so itself, since it then selects cells.
 */
export function findEntityInRect(
  rect: Rect,
  candidates: readonly DbEntity[],
  isIntersectMode: boolean,
  isBuiltInSelect = false,
): DbEntity[] {
  const area = boxOfRect(rect)
  return candidates.filter((entity) => {
    const isTable = entity.typeName === ObjectNameEnum.Table
    const ownRule = isTable && !isBuiltInSelect
    // Boxes of lines without an end hold little more than the base point.
    if (!ownRule && !entity.isUnbounded && GeoSelect.contain(entity, rect)) return true
    if (!isIntersectMode && !ownRule) return false
    const box = entity.bbox()
    if (!ownRule && !hasNoBox(entity, box) && !isIntersected(box, area)) return false
    if (isTable) return isBuiltInSelect || (entity as WithCells).isIntersectedWith(rect, false)
    return entity.isIntersectedWith(rect)
  })
}

/** The same for a closed lasso. Containment is judged by the boxes. */
export function findEntityInPolygon(
  points: readonly Point[],
  candidates: readonly DbEntity[],
  isIntersectMode: boolean,
): DbEntity[] {
  if (points.length < 3) return []
  const area = countPointsBbox(points)
  const lasso = GeoPolyline.fromPoints(points, true)
  return candidates.filter((entity) => {
    const box = entity.bbox()
    const corners = bboxToPoints(box)
    if (entity.isUnbounded) return isIntersectMode && entity.isIntersectedWithPolyline(lasso)
    if (samePoint(corners[0], corners[2])) {
      if (pointInPolygon(corners[0], points)) return true
    } else if (isEnclosed(corners, points, lasso)) return true
    if (!isIntersectMode) return false
    return (hasNoBox(entity, box) || isIntersected(box, area)) && entity.isIntersectedWithPolyline(lasso)
  })
}

function isEnclosed(corners: Point[], ring: readonly Point[], lasso: GeoPolyline): boolean {
  return (
    corners.every((p) => pointInPolygon(p, ring)) && !GeoPolyline.fromPoints(corners, true).intersectWith(lasso).length
  )
}
