import { isId } from '#common/ids.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Change } from '../records/changes.ts'

/** What was done while a block is edited in place: the server learns of it when the edit is over. */
export class LocalObjects {
  /** New table objects, which go with the next commit. */
  private readonly objects = new Set<DbObject>()
  private readonly changed = new Set<DbObject>()

  /** New objects go by their client identifiers meanwhile. */
  note(changes: readonly Change[]): void {
    for (const { action, object } of changes) {
      if (action === 'update') this.changed.add(object)
      if (action !== 'create') continue
      if (!object.id) object.setId(object.cid)
      if (!(object instanceof DbEntity) && !isId(object.id)) this.objects.add(object)
    }
  }

  /** Creates them with the changes of a commit that reaches the server. */
  join(changes: readonly Change[]): Change[] {
    if (!this.objects.size) return [...changes]
    const included = new Set(changes.map((c) => c.object))
    const left = this.present().filter((object) => !included.has(object))
    const made = left.flatMap((object) => {
      const content = (object as DbObject & { entities?(): DbEntity[] }).entities?.() ?? []
      return [object, ...content.filter((e) => !isId(e.id) && !included.has(e))]
    })
    return [...made.map((object): Change => ({ action: 'create', object })), ...changes]
  }

  present(): DbObject[] {
    return [...this.objects].filter((object) => !object.isDestroyed())
  }

  /** Whether the server doesn't know yet what the object looks like. */
  has(object: DbObject): boolean {
    return this.changed.has(object)
  }

  /** These are on their way now. */
  sent(changes: readonly Change[]): void {
    this.objects.clear()
    if (this.changed.size) for (const { object } of changes) this.changed.delete(object)
  }

  clear(): void {
    this.objects.clear()
    this.changed.clear()
  }
}
