import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { similarityOf } from '../base/motions.ts'
import { nameMeasured } from '../dimension/association.ts'
import { keepLinks } from './connectedCopies.ts'
import { isField } from './content.ts'
import { place, placedEntities } from './copies.ts'
import type { DbExtract } from './definition.ts'
import { placementMatrix } from './placement.ts'
import type { DbBlockReference } from './reference.ts'

export interface CreateBlockOptions {
  blockName: string
  /** The block's origin in the drawing. */
  basePoint: Point
  entities: DbEntity[]
  /** `convert` puts a reference in place of the entities, `add` leaves them. */
  actionAfterCreation?: 'add' | 'convert'
  units?: number
  sx?: number
  sy?: number
  /** Degrees. */
  rotate?: number
  parent_id?: string
  layerId?: string
}

/** As much of a transaction as making a block takes. */
interface Queue {
  newExtractByModel<T extends DbObject & { entities(): DbEntity[] }>(extract: T): T
  newEntity<T extends DbObject>(typeName: string, attrs: ObjectAttrs): T
  destroyEntity(entity: DbObject): void
}

/** Copies that still name their sources, also those that a dimension measures. */
export function copiesForBlock(entities: readonly DbEntity[]): DbEntity[] {
  const names = new Set(entities.flatMap((entity) => [entity.id, entity.hasCid ? entity.cid : undefined]))
  return entities.map((entity) => {
    const copy = entity.clone()
    nameMeasured(copy, (name) => names.has(name))
    return copy
  })
}

/** Queues a definition made from entities of the drawing. The caller adds it to the drawing's blocks. */
export function createDbExtractInTransaction(
  transaction: Queue,
  options: CreateBlockOptions,
  drawing: DbDrawing,
): { extract: DbExtract; blockReference?: DbBlockReference } {
  const { blockName, basePoint, entities, actionAfterCreation = 'convert', units, sx = 1, sy = 1, rotate = 0 } = options
  const placement = { position: { ...basePoint }, sx, sy, rotate }
  const inside = placementMatrix(placement).inverse()
  const copies = copiesForBlock(entities)
  keepLinks(entities, copies)
  const extract = drawing.createExtract<DbExtract>({ name: blockName, ...(units === undefined ? {} : { units }) })
  // The copies name each other, so they go into the block themselves wherever that is possible.
  const placed = similarityOf(inside) ? copies.map((copy) => place(copy, inside)) : placedEntities(copies, inside)
  extract.setEntities(
    placed.map((entity) => {
      const { id: _id, ...attrs } = entity.attrs
      entity.replaceAttrs(attrs, true)
      return entity
    }),
  )
  transaction.newExtractByModel(extract)
  if (actionAfterCreation !== 'convert') return { extract }
  const edit = Object.fromEntries(
    entities.filter((entity) => isField(entity) && entity.attrs.name).map(({ attrs }) => [attrs.name, attrs.format]),
  )
  const blockReference = transaction.newEntity<DbBlockReference>(ObjectNameEnum.BlockReference, {
    ...placement,
    sz: 1,
    extractId: extract.selId,
    edit,
    ...(options.parent_id && { parent_id: options.parent_id }),
    ...(options.layerId && { layerId: options.layerId }),
  })
  for (const entity of entities) if (entity.status === 'normal') transaction.destroyEntity(entity)
  return { extract, blockReference }
}
