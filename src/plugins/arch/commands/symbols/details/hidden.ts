/*
 * Collects the entities of a drawing that count as hidden, going down from the top level through
 * the definitions of block references. External references of the top level are listed apart and
 * not searched.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { isDbBaseBlockReference } from '#database/entities/block/baseReference.ts'
import { isDbExternalReference } from '#database/entities/externalReference/externalReference.ts'

/**
 * Opacity works as transparency: 100 hides and 0 shows in full. A visibility that is not set does
 * not hide.
 */
const isHidden = ({ attrs }: DbEntity): boolean => attrs.opacity === 100 || attrs.visibility === false
const insideOf = (entity: DbEntity): DbEntity[] => {
  // Other kinds of entities, and definitions without entities, give an empty list, which ends the
  // recursion.
  const definition = isDbBaseBlockReference(entity) ? definitionOf(entity) : undefined
  return (definition as { entities?(): DbEntity[] } | undefined)?.entities?.() ?? []
}

/** Those that nobody sees, also inside of blocks. */
export const getHiddenEntities = (entities: readonly DbEntity[]): DbEntity[] =>
  entities.flatMap((entity) => [...(isHidden(entity) ? [entity] : []), ...getHiddenEntities(insideOf(entity))])

export function getShowEntities(drawing: DbDrawing) {
  const all = drawing.entities()
  return {
    hiddenEntities: getHiddenEntities(all.filter((entity) => !isDbExternalReference(entity))),
    externalReferences: all.filter(isDbExternalReference),
  }
}
