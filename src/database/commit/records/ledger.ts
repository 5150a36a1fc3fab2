import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Change } from './changes.ts'

export interface Entry {
  object: DbObject
  /** As the server has it; none when it has no such object. */
  record?: ObjectAttrs
  /** What commits on their way change of the object, the first one first. */
  waiting: Change[]
}

/**
 * What the server holds of the objects whose changes are still on their way to it. Most commits are answered before
 * anybody asks, so they are entered object by object only when somebody does.
 */
export class Ledger {
  private readonly byObject = new Map<DbObject, Entry>()
  private byId?: Map<string, Entry>
  /** Captured commits that nobody has asked about. */
  private held: (readonly Change[])[] = []

  /** Takes captured changes, with the records that their objects had before. */
  hold(changes: readonly Change[]): void {
    this.held.push(changes)
  }

  /** Forgets an answered commit. False when somebody has asked: then each of its objects has to be looked at. */
  drop(changes: readonly Change[]): boolean {
    if (this.held[0] !== changes || this.byObject.size) return false
    this.held.shift()
    return true
  }

  private get entries(): Map<DbObject, Entry> {
    const { byObject, held } = this
    if (!held.length) return byObject
    for (const changes of held)
      for (const change of changes) {
        const { object, before } = change
        const entry = byObject.get(object)
        if (entry) entry.waiting.push(change)
        else byObject.set(object, { object, record: before, waiting: [change] })
      }
    this.held = []
    this.byId = undefined
    return byObject
  }

  /** An object was given its identifier. */
  named(): void {
    this.byId = undefined
  }

  find(id: string | undefined): Entry | undefined {
    const { entries } = this
    if (id === undefined || !entries.size) return undefined
    if (!this.byId) {
      this.byId = new Map()
      for (const entry of entries.values()) if (entry.object.id) this.byId.set(entry.object.id, entry)
    }
    return this.byId.get(id)
  }

  entryOf(object: DbObject): Entry | undefined {
    return this.entries.get(object)
  }

  recordOf(object: DbObject): ObjectAttrs | undefined {
    return this.entries.get(object)?.record
  }

  confirm(object: DbObject, record: ObjectAttrs | undefined): void {
    const entry = this.entries.get(object)
    if (entry) entry.record = record
  }

  /** True when no other commit changes the object: then what it shows is what the server has. */
  release(change: Change): boolean {
    const { entries } = this
    const entry = entries.get(change.object)
    if (!entry) return true
    const at = entry.waiting.indexOf(change)
    if (at >= 0) entry.waiting.splice(at, 1)
    if (entry.waiting.length) return false
    entries.delete(change.object)
    this.byId = undefined
    return true
  }
}
