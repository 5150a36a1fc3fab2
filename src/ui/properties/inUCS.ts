import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbUCS } from '#database/core/tables/ucs.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Described } from './formData.ts'

/** The axes of the user as a transform into the world. */
function toWorld({ attrs: { origin, xDir, yDir } }: DbUCS): Matrix {
  const [x, y] = [Math.hypot(xDir.x, xDir.y), Math.hypot(yDir.x, yDir.y)]
  return new Matrix(xDir.x / x, xDir.y / x, yDir.x / y, yDir.y / y, origin.x, origin.y)
}

/** Runs the operation on the object as the user's axes see it. When it fails, the object is as it was. */
export function doInUCS<T>(entity: DbEntity, ucs: DbUCS | undefined, operation: (entity: DbEntity) => T): T {
  if (!ucs) return operation(entity)
  const before = entity.attrs
  const matrix = toWorld(ucs)
  try {
    entity.transformBy(matrix.clone().inverse())
    const result = operation(entity)
    entity.transformBy(matrix)
    return result
  } catch (error) {
    entity.replaceAttrs(before)
    throw error
  }
}

/** The object as the user's axes see it, for reading. It stays where it is itself. */
export function seenFrom(ucs: DbUCS | undefined, entity: DbEntity): Described {
  if (!ucs) return entity
  const copy = entity.clone() as DbEntity
  // Such as the vertex whose place is shown.
  for (const { items } of entity.getProperty())
    for (const { name, nonCommit } of items) if (nonCommit) copy.setProperty(name, entity.getPropertyByKey(name))
  copy.transformBy(toWorld(ucs).inverse())
  return copy
}
