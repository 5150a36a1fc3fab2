import type { DbEntity } from '#database/core/objects/entity.ts'
import { getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'

/** The corner by which objects are held: the lower left one along the axes of whoever holds them, in radians. */
export function lowerLeft(entities: readonly DbEntity[], angle = 0): Point {
  const turnedBox = (entity: DbEntity) =>
    getBboxFromPoints(entity.polygonBorder().map((point) => rotateVector(point, -angle)))
  const { minX, minY } = mergeBboxArray(entities.map((entity) => (angle ? turnedBox(entity) : entity.bbox())))
  return rotateVector({ x: minX, y: minY }, angle)
}
