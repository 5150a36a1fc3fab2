import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { dimensionsOn, type Following, type Tie } from '#database/entities/dimension/following.ts'
import { putBack } from './putBack.ts'

/** Each is made anew at every move of the pointer. */
const MAX_SHOWN = 200

/** Shows the dimensions that measure what a command changes as they will be. The commit lets them follow by itself. */
export class AssociatedDimensions {
  private ties = new Map<Following, Tie[]>()
  private readonly copies = new Map<DbEntity, DbEntity>()

  constructor(private readonly drawing: DbDrawing) {}

  collect(entities: readonly DbEntity[]): void {
    this.clear()
    const changing = new Set(entities)
    this.ties = dimensionsOn(this.drawing, (entity) => (changing.has(entity) ? entity : undefined), changing)
  }

  get all(): Following[] {
    return [...this.ties.keys()]
  }

  /** Of very many none is shown as it will be. */
  get shown(): Following[] {
    return this.ties.size > MAX_SHOWN ? [] : this.all
  }

  /** Those that go along as a whole when everything is moved. They are the caller's to show. */
  takeCarried(): Following[] {
    const carried = [...this.ties].flatMap(([dimension, ties]) => (dimension.isCarriedBy(ties) ? dimension : []))
    for (const dimension of carried) this.ties.delete(dimension)
    return carried.filter((dimension) => !this.drawing.selectSet.has(dimension))
  }

  /** Selected ones are shown by the command itself. */
  preview(transform: (copy: DbEntity, origin: DbEntity) => void, withSelected = false): void {
    const { drawing, ties } = this
    if (ties.size > MAX_SHOWN) return
    const changed = new Map<DbEntity, DbEntity>()
    const changedCopy = (entity: DbEntity): DbEntity => {
      const known = changed.get(entity)
      if (known) return known
      const copy = this.freshCopy(entity)
      transform(copy, entity)
      changed.set(entity, copy)
      return copy
    }
    const shown = [...ties].flatMap(([dimension, links]) => {
      if (!withSelected && drawing.selectSet.has(dimension)) return []
      const follower = this.freshCopy(dimension)
      follower.followEntities(links.map((tie) => ({ ...tie, entity: changedCopy(tie.entity) })))
      return [follower]
    })
    if (shown.length) drawing.updateEntity(shown)
  }

  private freshCopy<E extends DbEntity>(origin: E): E {
    const copy = (this.copies.get(origin) as E | undefined) ?? origin.clone()
    copy.status = 'preview'
    putBack(copy, origin)
    this.copies.set(origin, copy)
    return copy
  }

  clear(): void {
    if (this.copies.size) this.drawing.events.onDestroyEntity.dispatch([...this.copies.values()])
    this.copies.clear()
  }
}
