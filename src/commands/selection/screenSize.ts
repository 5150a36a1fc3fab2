import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbBlockReference } from '#database/entities/block/reference.ts'
import type { Bbox } from '#geometry/base/types.ts'

/** Which entities are large enough on the screen to be meant, and what blocks are made of. */

/** Percent of the view's side. */
export const SNAP_THRESHOLD = 0.5

type WithContent = DbEntity & { entities?(): DbEntity[] }

export const isReference = (entity: DbEntity): boolean => isDbBlockReference(entity)

const contentOf = (entity: WithContent): DbEntity[] => entity.entities?.() ?? entity.childEntities()

/** The content of a block reference, with the content of nested ones in their place. */
export function breakupBlockReference(reference: DbEntity): DbEntity[] {
  return contentOf(reference).flatMap((entity) => (isReference(entity) ? breakupBlockReference(entity) : [entity]))
}

export function isInViewBBox(
  entity: DbEntity,
  viewHeight: number,
  viewWidth: number,
  tol: number = SNAP_THRESHOLD,
): boolean {
  if (entity.isUnbounded) return true
  const { minX, minY, maxX, maxY } = entity.bbox()
  const width = maxX - minX
  const height = maxY - minY
  return 300 * (width > height ? width / viewWidth : height / viewHeight) > tol
}

export function filterBlockReferenceByViewBox(
  entity: DbEntity,
  viewHeight: number,
  viewWidth: number,
  isFilterAgain = false,
): DbEntity[] {
  const leaves = breakupBlockReference(entity)
  return isFilterAgain ? leaves.filter((leaf) => isInViewBBox(leaf, viewHeight, viewWidth, 0.5)) : leaves
}

/** The parts of a dimension: its lines, arrows and text. */
export const filterDimensionByViewBox = (
  dimension: DbEntity,
  viewHeight: number,
  viewWidth: number,
  tol?: number,
): DbEntity[] => dimension.childEntities().filter((part) => isInViewBBox(part, viewHeight, viewWidth, tol))

/** The more entities, the larger one has to be. For snapping, blocks and dimensions give their parts. */
export function filterByViewBox(
  entities: readonly DbEntity[],
  viewBBox: Bbox,
  isSnap = false,
  isFilterAgain = false,
  tol: number = Math.max(0.5, entities.length / 5000),
): DbEntity[] {
  const height = Math.abs(viewBBox.maxY - viewBBox.minY)
  const width = Math.abs(viewBBox.maxX - viewBBox.minX)
  return entities.flatMap((entity) => {
    if (!isInViewBBox(entity, height, width, tol)) return []
    if (isSnap && isReference(entity)) return filterBlockReferenceByViewBox(entity, height, width, isFilterAgain)
    if (isSnap && entity.isDimension) return filterDimensionByViewBox(entity, height, width, tol)
    return [entity]
  })
}
