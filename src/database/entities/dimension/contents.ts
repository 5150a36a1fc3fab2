import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { type BlockDefinition, definitionOf } from '#database/core/objects/parametric.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { formerShapes } from '../base/formerShapes.ts'
import { cloneBlockEntities } from '../block/copies.ts'
import { combined } from '../block/placement.ts'
import { holdOf, isHeld, type OwnPlace, placesOn } from './holds.ts'
import { roundChange, type WithOwnRounds } from './roundChange.ts'

/** Dimensions on lines and circles that a block shows, when the block itself was changed and its insertions stayed where they are. */

interface InsidePlace extends OwnPlace {
  /** Where the point is now. */
  to: Point
}

type Placed = DbEntity & { getTransformMatrix?(): Matrix }

interface Changed {
  entity: DbEntity
  former: DbEntity
  matrix: Matrix
}

/** The library symbol that an insertion showed before a block of the drawing was made of it. */
export function replacedSymbol({ heirs, drawing }: PendingChanges, entity: DbEntity): BlockDefinition | undefined {
  const symbolId = heirs.size && !entity.attrs.symbolId && entity.originAttrs?.symbolId
  const symbol = symbolId ? (drawing.getSymbol(symbolId) as BlockDefinition | undefined) : undefined
  return symbol?.entities().some((part) => heirs.has(part)) ? symbol : undefined
}

/**
 * For an insertion of a changed block a stand-in that knows where points and circles of the former block are now. Nothing for all other
 * entities, and when no block has changed.
 */
export function changedInsertions(changes: PendingChanges): ((entity: DbEntity) => DbEntity | undefined) | undefined {
  const owners = new Set<string | undefined>()
  for (const object of changes.updateItems.values())
    if (object instanceof DbEntity && object.parent && !(object.parent instanceof DbEntity)) owners.add(object.parentId)
  owners.delete(changes.drawing.id)
  if (!owners.size && !changes.heirs.size) return undefined
  const formerOf = formerShapes(changes)

  /** What has changed in a block, as it was and as it is. The matrix says where the block shows it. */
  function* changedIn(
    block: BlockDefinition,
    matrix: Matrix,
    within: readonly BlockDefinition[] = [],
  ): Generator<Changed> {
    for (const entity of within.includes(block) ? [] : block.entities()) {
      const former = formerOf(entity)
      const inner = former ? undefined : definitionOf(entity)
      const place = inner && (entity as Placed).getTransformMatrix?.()
      if (former) yield { entity, former, matrix }
      else if (inner && place) yield* changedIn(inner, combined(matrix, place), [...within, block])
    }
  }

  /** The same for a symbol, whose entities have others in their place now. */
  function* changedFrom(symbol: BlockDefinition, matrix: Matrix): Generator<Changed> {
    for (const former of symbol.entities())
      for (const entity of changes.heirs.get(former) ?? []) yield { entity: entity as DbEntity, former, matrix }
  }

  return (entity) => {
    const symbol = replacedSymbol(changes, entity)
    if (!symbol && !owners.size) return undefined
    const block = entity.existBlock() ? definitionOf(entity) : undefined
    const matrix = block && (entity as Placed).getTransformMatrix?.()
    if (!block || !matrix || (block.attrs.anonymous && !owners.has(block.selId))) return undefined
    const changed = () => (symbol ? changedFrom(symbol, matrix) : changedIn(block, matrix))
    const placeOf = (point: Point): InsidePlace | undefined => {
      for (const { entity: inside, former, matrix: shown } of changed()) {
        const hold = holdOf(former, transform(point, shown.clone().inverse()))
        if (!isHeld(hold)) continue
        const [[, to]] = placesOn({ entity: inside, former, options: [{ associationType: 0, ...hold }] })
        return { way: { x: 1, y: 0 }, isCorner: true, to: transform(to, shown) }
      }
      return undefined
    }
    const changeOfRound: WithOwnRounds['changeOfRound'] = (center, onCurve) => {
      for (const { matrix: shown, ...inside } of changed()) {
        const [now, former] = [inside.entity, inside.former].map((one) => cloneBlockEntities(one, false, shown))
        const change = roundChange({ entity: now, former, options: [] }, center, onCurve)
        if (change) return change
      }
      return undefined
    }
    const pointAt = ({ to }: InsidePlace) => to
    return Object.assign(entity.clone({ retainExtractId: true }), { placeOf, pointAt, changeOfRound })
  }
}
