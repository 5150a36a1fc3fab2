import { boxesMeet, type DbEntity, type ParentStyle } from '#database/core/objects/entity.ts'
import { boxOfRect, GeoSelect } from '#database/core/objects/geoSelect.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { GeoRect } from '#geometry/polygon/rect.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import type { Bbox, MatrixRecord, Rect } from '#geometry/base/types.ts'
import { similarityOf } from '../base/motions.ts'
import { type BlockContent, inStyle, isEndless, isField } from './content.ts'
import { placedEntities } from './copies.ts'

/** What a window or the pointer hits of the things that a block shows. */

/** The curves among shown things at which hatches end, each with the name of its entity. */
export const hatchPieces = (shown: readonly DbEntity[], viewBox?: Bbox): CurveRecord[] =>
  shown.flatMap((entity) => (entity.display && !isField(entity) ? entity.getHatchGeoObject(viewBox) : []))

/** Whether the window touches something of the entity that is seen. */
export function meetsRect(entity: DbEntity, rect: Rect): boolean {
  if (entity.isGeometry === false || !entity.display) return false
  if (isEndless(entity)) return entity.isIntersectedWith(rect)
  return (
    boxesMeet(entity.bbox(), boxOfRect(rect)) && (GeoSelect.contain(entity, rect) || entity.isIntersectedWith(rect))
  )
}

/** For what a matrix may turn into something that no entity of the kind can be. */
type Seen = DbEntity & { isSeenIn?(rect: Rect, tf: MatrixRecord): boolean | undefined }

export const meetsThrough = (entity: Seen, matrix: MatrixRecord, rect: Rect): boolean =>
  entity.isSeenIn?.(rect, matrix) ?? placedEntities([entity], matrix).some((placed) => meetsRect(placed, rect))

/** The same for block content under a matrix. Where the matrix distorts, copies stand for what is seen. */
export function contentMeetsRect(
  content: BlockContent,
  matrix: MatrixRecord,
  rect: Rect,
  style?: ParentStyle,
): boolean {
  return content.enter(false, () => {
    const inverse = Matrix.create(matrix).inverse()
    const inside = similarityOf(matrix) && { ...rect }
    if (inside) GeoRect.transformBy(inside, inverse)
    return content
      .near(transformBbox(boxOfRect(rect), inverse))
      .some(
        (entity) =>
          !isField(entity) &&
          inStyle(entity, style, () =>
            inside ? meetsRect(entity, inside) : entity.display && meetsThrough(entity, matrix, rect),
          ),
      )
  })
}

export function contentMeetsPolyline(
  content: BlockContent,
  matrix: MatrixRecord,
  polyline: GeoCurve,
  style?: ParentStyle,
): boolean {
  return content.enter(false, () =>
    content
      .near(transformBbox(polyline.getBbox(), Matrix.create(matrix).inverse()))
      .some(
        (entity) =>
          !isField(entity) &&
          inStyle(
            entity,
            style,
            () =>
              entity.display &&
              placedEntities([entity], matrix).some((placed) => placed.isIntersectedWithPolyline(polyline)),
          ),
      ),
  )
}
