import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { type BlockDefinition, definitionOf } from '#database/core/objects/parametric.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { formerShapes } from '../base/formerShapes.ts'
import { holdOf, isHeld, type OwnPlace, placesOn } from './holds.ts'

/** Dimensions on lines that a block shows, when the block itself was changed and its insertions stayed where they are. */

interface InsidePlace extends OwnPlace {
  /** Where the point is now. */
  to: Point
}

type Placed = DbEntity & { getTransformMatrix?(): Matrix }

/**
 * For an insertion of a changed block a stand-in that knows where points of the former block are now. Nothing for all other
 * entities.
 */
export function changedInsertions(changes: PendingChanges): (entity: DbEntity) => DbEntity | undefined {
  const owners = new Set<string | undefined>()
  for (const object of changes.updateItems.values())
    if (object instanceof DbEntity && object.parent && !(object.parent instanceof DbEntity)) owners.add(object.parentId)
  owners.delete(changes.drawing.id)
  if (!owners.size) return () => undefined
  const formerOf = formerShapes(changes)

  const carried = (
    block: BlockDefinition,
    point: Point,
    within: readonly BlockDefinition[] = [],
  ): Point | undefined => {
    for (const entity of within.includes(block) ? [] : block.entities()) {
      const former = formerOf(entity)
      const hold = former && holdOf(former, point)
      if (former && hold && isHeld(hold)) {
        const [[, to]] = placesOn({ entity, former, options: [{ associationType: 0, ...hold }] })
        return to
      }
      const inner = former ? undefined : definitionOf(entity)
      const matrix = inner && (entity as Placed).getTransformMatrix?.()
      const to = inner && matrix && carried(inner, transform(point, matrix.clone().inverse()), [...within, block])
      if (matrix && to) return transform(to, matrix)
    }
    return undefined
  }

  return (entity) => {
    const block = entity.existBlock() ? definitionOf(entity) : undefined
    const matrix = block && (entity as Placed).getTransformMatrix?.()
    if (!block || !matrix || (block.attrs.anonymous && !owners.has(block.selId))) return undefined
    const placeOf = (point: Point): InsidePlace | undefined => {
      const to = carried(block, transform(point, matrix.clone().inverse()))
      return to && { way: { x: 1, y: 0 }, isCorner: true, to: transform(to, matrix) }
    }
    return Object.assign(entity.clone({ retainExtractId: true }), { placeOf, pointAt: ({ to }: InsidePlace) => to })
  }
}
