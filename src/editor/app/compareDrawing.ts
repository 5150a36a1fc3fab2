import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { checkSimilar, IGNORED_DIFF_TYPES } from '#database/entities/block/similar.ts'
import { bboxEqual, expandBbox, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'

/** Texts are measured with the fonts at hand, so boxes may differ a little. */
const BOX_TOL = 1

const isCompared = (entity: DbEntity) => entity.display && !IGNORED_DIFF_TYPES.has(entity.typeName)

export const comparedEntities = (drawing: DbDrawing): DbEntity[] => drawing.entities().filter(isCompared)

/** The entities of the first drawing to which the second, carried by the matrix, has nothing alike at the same place. */
export function compareDrawing(first: DbDrawing, second: DbDrawing, tf?: MatrixRecord, tol?: number): DbEntity[] {
  const back = tf && Matrix.create(tf).inverse()
  return comparedEntities(first).filter((entity) => {
    const box = entity.bbox()
    const near = expandBbox(box, BOX_TOL)
    return !second.searchEntities(back ? transformBbox(near, back) : near).some((other) => {
      const otherBox = tf ? transformBbox(other.bbox(), tf) : other.bbox()
      return isCompared(other) && bboxEqual(box, otherBox, BOX_TOL) && checkSimilar(entity, other, tf, tol)
    })
  })
}
