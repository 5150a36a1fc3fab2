import { NORMAL_MAX_SELECT_ENTITY_NUM } from '#common/limits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity } from '#database/core/entity.ts'
import type { DbObject } from '#database/core/object.ts'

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
  private previews: { origin: DbEntity; copy: DbEntity; dimensions: { origin: DimensionLink; copy: Dimension }[] }[] =
    []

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
    if (this.measured.length > NORMAL_MAX_SELECT_ENTITY_NUM) return
    const { drawing } = this
    this.previews = this.previews.length ? this.previews : this.measured.map((m) => this.copyOf(m))
    const shown: DbEntity[] = []
    for (const { origin, copy, dimensions } of this.previews) {
      restore(copy, origin)
      transform(copy, origin)
      for (const link of dimensions) {
        if (!withSelected && drawing.selectSet.has(link.origin.dimension)) continue
        restore(link.copy, link.origin.dimension)
        link.copy.updateByAssociatedEntity?.(copy, link.origin.options)
        shown.push(link.copy)
      }
    }
    if (shown.length) drawing.updateEntity(shown)
  }

  private copyOf({ entity, dimensions }: Measured) {
    const copy = <E extends DbEntity>(origin: E): E => {
      const made = origin.clone()
      made.status = 'preview'
      return made
    }
    return {
      origin: entity,
      copy: copy(entity),
      dimensions: dimensions.map((origin) => ({ origin, copy: copy(origin.dimension) })),
    }
  }

  /** After the entities have changed: queues the dimensions that follow, except those that the command moved too. */
  update(transaction: BatchRequestTransaction): void {
    const moved = new Set(transaction.updateItems.keys())
    for (const { entity, dimensions } of this.measured)
      for (const { dimension, options } of dimensions) {
        if (moved.has(dimension.cid)) continue
        const associations = dimension.updateByAssociatedEntity?.(entity, options) ?? []
        for (const object of [dimension, ...associations]) transaction.updateEntity(object)
      }
  }

  clear(): void {
    const shown = this.previews.flatMap((p) => p.dimensions.map((link) => link.copy))
    if (shown.length) this.drawing.events.onDestroyEntity.dispatch(shown)
    this.previews = []
  }
}

function restore(copy: DbEntity, origin: DbEntity): void {
  const { id: _id, cid: _cid, ...attrs } = origin.attrs
  copy.replaceAttrs(attrs)
}
