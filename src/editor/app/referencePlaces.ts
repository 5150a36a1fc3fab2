/*
 * Finds the places where references to given drawings appear, and the matrix that leads to each.
 * placesOf lets holds tell whether an entity contains such a reference at any depth, and visit
 * descends only into those that do, combining the matrices on the way. A block with one such
 * reference that is inserted three times gives three places.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { isArray } from '#database/core/objects/walk.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'

type Placed = DbEntity & { getTransformMatrix(): Matrix }

const isReferenceTo = (entity: DbEntity, ids: ReadonlySet<string | undefined>): boolean =>
  entity.typeName === ObjectNameEnum.ExternalReference && ids.has(entity.attrs.extractId)

/** Wherever references to one of the drawings are seen, also in blocks and arrays: from their drawing to this one. */
export function placesOf(entities: readonly DbEntity[], ids: ReadonlySet<string | undefined>): MatrixRecord[] {
  /** Most blocks hold none, and needn't be opened each time that they are inserted. */
  const known = new Map<object, boolean>()
  const holds = (entity: DbEntity): boolean => {
    if (isReferenceTo(entity, ids)) return true
    if (isArray(entity)) return entity.getEntities().some(holds)
    const block = entity.typeName === ObjectNameEnum.BlockReference ? definitionOf(entity) : undefined
    if (!block) return false
    const answer = known.get(block)
    if (answer !== undefined) return answer
    // Stands in until the answer is known: a block that contains itself meets this false, and the
    // search ends instead of recursing for ever.
    known.set(block, false)
    const isHolding = block.entities().some(holds)
    known.set(block, isHolding)
    return isHolding
  }
  const places: MatrixRecord[] = []
  const visit = (list: readonly DbEntity[], outer: Matrix) => {
    for (const entity of list) {
      if (!holds(entity)) continue
      if (isArray(entity)) {
        visit(entity.getAllEntities(), outer)
        continue
      }
      // Only references and block references get here, which the cast relies on. In a block moved
      // by 10 along x, a reference moved by 5 gets a place moved by 15.
      const place = Matrix.create((entity as Placed).getTransformMatrix()).prepend(outer)
      if (isReferenceTo(entity, ids)) places.push(place)
      else visit(definitionOf(entity)?.entities() ?? [], place)
    }
  }
  visit(entities, new Matrix())
  return places
}
