import { isId } from '#common/ids.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Change } from './changes.ts'

/** Table objects made while a block is edited in place: the server learns of them with the next commit. */
export class LocalObjects {
  private readonly objects = new Set<DbObject>()

  /** New objects go by their client identifiers meanwhile. */
  note(changes: readonly Change[]): void {
    for (const { action, object } of changes) {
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

  clear(): void {
    this.objects.clear()
  }
}
