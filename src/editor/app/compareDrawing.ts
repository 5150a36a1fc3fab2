import type { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity } from '#database/core/entity.ts'
import { checkSimilar, IGNORED_DIFF_TYPES } from '#database/entities/block/similar.ts'
import { bboxEqual, expandBbox } from '#geometry/bboxMath.ts'

/** Texts are measured with the fonts at hand, so boxes may differ a little. */
const BOX_TOL = 1

const isCompared = (entity: DbEntity) => entity.display && !IGNORED_DIFF_TYPES.has(entity.typeName)

export const comparedEntities = (drawing: DbDrawing): DbEntity[] => drawing.entities().filter(isCompared)

/** The entities of the first drawing to which the second has nothing alike at the same place. */
export function compareDrawing(first: DbDrawing, second: DbDrawing): DbEntity[] {
  return comparedEntities(first).filter((entity) => {
    const box = entity.bbox()
    const near = second.searchEntities(expandBbox(box, BOX_TOL)).filter(isCompared)
    return !near.some((other) => bboxEqual(box, other.bbox(), BOX_TOL) && checkSimilar(entity, other))
  })
}
