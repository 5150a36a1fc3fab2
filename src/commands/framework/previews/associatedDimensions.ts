import { NORMAL_MAX_SELECT_ENTITY_NUM } from '#common/limits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { putBack } from './putBack.ts'

/** How a dimension hangs on an entity. */
export interface DimensionLink {
  dimension: Dimension
  options?: unknown[]
}

export type Dimension = DbEntity & {
  getDimensionsByEntity?(entity: DbEntity): DimensionLink[]
  /** Follows the changed entity and gives the associations that changed with it. */
  updateByAssociatedEntity?(entity: DbEntity, options?: unknown[]): DbObject[] | undefined
}

interface Measured {
  entity: DbEntity
  dimensions: DimensionLink[]
}

/** The dimensions that measure what a command changes, and follow it. */
export class AssociatedDimensions {
  private measured: Measured[] = []
  /** By what they show: one copy for each entity and dimension, whatever hangs on what. */
  private readonly copies = new Map<DbEntity, DbEntity>()

  constructor(private readonly drawing: DbDrawing) {}

  /** Looks through the dimensions of the drawing once, whatever the number of entities. */
  collect(entities: readonly DbEntity[]): void {
    this.clear()
    const dimensions = this.drawing.activeEntities.filter(
      (entity: Dimension) => entity.getDimensionsByEntity && !entity.isDestroyed(),
    ) as Dimension[]
    if (!dimensions.length) return
    this.measured = [...new Set(entities)].flatMap((entity) => {
      const links = dimensions.flatMap((dimension) => dimension.getDimensionsByEntity?.(entity) ?? [])
      return links.length ? [{ entity, dimensions: links }] : []
    })
  }

  /** The dimensions, followed by their association objects. */
  get all(): DbObject[] {
    const dimensions = new Set(this.measured.flatMap((m) => m.dimensions.map((link) => link.dimension)))
    const associations = new Set<DbObject>()
    for (const dimension of dimensions)
      for (const id of dimension.attrs.reactorIds ?? []) {
        const object = this.drawing.getObject(id)
        if (object?.typeName === ObjectNameEnum.DimAssoc) associations.add(object)
      }
    return [...dimensions, ...associations]
  }

  /** Shows the dimensions as they will be. Selected ones are shown by the command itself. */
  preview(transform: (copy: DbEntity, origin: DbEntity) => void, withSelected = false): void {
    const { drawing, measured } = this
    if (measured.length > NORMAL_MAX_SELECT_ENTITY_NUM) return
    const shown = new Map<DbEntity, Dimension>()
    for (const { entity, dimensions } of measured) {
      const copy = this.freshCopy(entity)
      transform(copy, entity)
      for (const { dimension, options } of dimensions) {
        if (!withSelected && drawing.selectSet.has(dimension)) continue
        const follower = shown.get(dimension) ?? this.freshCopy(dimension)
        follower.updateByAssociatedEntity?.(copy, options)
        shown.set(dimension, follower)
      }
    }
    if (shown.size) drawing.updateEntity([...shown.values()])
  }

  private freshCopy<E extends DbEntity>(origin: E): E {
    const copy = (this.copies.get(origin) as E | undefined) ?? origin.clone()
    copy.status = 'preview'
    putBack(copy, origin)
    this.copies.set(origin, copy)
    return copy
  }

  /** After the entities have changed: queues the dimensions that follow, except those that the command moved too. */
  update(transaction: BatchRequestTransaction): void {
    if (!this.measured.length) return
    const moved = new Set(transaction.updateItems.keys())
    for (const { entity, dimensions } of this.measured)
      for (const { dimension, options } of dimensions) {
        if (moved.has(dimension.cid)) continue
        const associations = dimension.updateByAssociatedEntity?.(entity, options) ?? []
        for (const object of [dimension, ...associations]) transaction.updateEntity(object)
      }
  }

  clear(): void {
    if (this.copies.size) this.drawing.events.onDestroyEntity.dispatch([...this.copies.values()])
    this.copies.clear()
  }
}
