import type { DbObject } from '#database/core/object.ts'
import type { ObjectAttrs } from '#database/core/record.ts'

interface Entry {
  object: DbObject
  /** As the server has it; none when it has no such object. */
  record?: ObjectAttrs
  /** Commits on their way that change the object. */
  waiting: number
}

/** What the server holds of the objects whose changes are still on their way to it. */
export class Ledger {
  private readonly byObject = new Map<DbObject, Entry>()
  /** Made when somebody asks: most commits are answered before that. */
  private byId?: Map<string, Entry>

  /** Called for each captured change, with the record that the object had before. */
  hold(object: DbObject, before: ObjectAttrs | undefined): void {
    let entry = this.byObject.get(object)
    if (!entry) {
      entry = { object, record: before, waiting: 0 }
      this.byObject.set(object, entry)
    }
    entry.waiting++
    this.byId = undefined
  }

  /** An object was given its identifier. */
  named(): void {
    this.byId = undefined
  }

  find(id: string | undefined): Entry | undefined {
    if (id === undefined) return undefined
    if (!this.byId) {
      this.byId = new Map()
      for (const entry of this.byObject.values()) if (entry.object.id) this.byId.set(entry.object.id, entry)
    }
    return this.byId.get(id)
  }

  recordOf(object: DbObject): ObjectAttrs | undefined {
    return this.byObject.get(object)?.record
  }

  confirm(object: DbObject, record: ObjectAttrs | undefined): void {
    const entry = this.byObject.get(object)
    if (entry) entry.record = record
  }

  /** True when no other commit changes the object: then what it shows is what the server has. */
  release(object: DbObject): boolean {
    const entry = this.byObject.get(object)
    if (!entry) return true
    entry.waiting--
    if (entry.waiting > 0) return false
    this.byObject.delete(object)
    this.byId = undefined
    return true
  }
}
