import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

/** What a command had queued of a kind before the passes ran, and how. There may be thousands of objects. */
class Queued {
  private readonly objects: DbObject[]
  private readonly records: ObjectAttrs[]
  private next = 0
  private places?: Map<DbObject, number>

  constructor(items: ReadonlyMap<string, DbObject>) {
    this.objects = [...items.values()]
    this.records = this.objects.map(({ attrs }) => attrs)
  }

  private placeOf(object: DbObject): number | undefined {
    this.places ??= new Map(this.objects.map((one, i) => [one, i]))
    return this.places.get(object)
  }

  recordOf(object: DbObject): ObjectAttrs | undefined {
    // They are asked for in their order, and passes add theirs at the end.
    if (this.objects[this.next] === object) return this.records[this.next++]
    const at = this.placeOf(object)
    if (at === undefined) return undefined
    this.next = at + 1
    return this.records[at]
  }

  renew(object: DbObject): void {
    const at = this.placeOf(object)
    if (at !== undefined) this.records[at] = object.attrs
  }
}

/** Tells what of a step a person has decided, and what merely followed. */
export class OwnPart {
  private readonly created: Queued
  private readonly updated: Queued
  private readonly destroyed: ReadonlySet<DbObject>

  constructor(
    created: ReadonlyMap<string, DbObject>,
    updated: ReadonlyMap<string, DbObject>,
    destroyed: ReadonlyMap<string, DbObject>,
  ) {
    this.created = new Queued(created)
    this.updated = new Queued(updated)
    this.destroyed = new Set(destroyed.values())
  }

  /** He has made it as it is now. */
  putRight(object: DbObject): void {
    this.created.renew(object)
  }

  /** As `own` of a change has it. */
  of(action: 'create' | 'update' | 'destroy', object: DbObject): ObjectAttrs | null | undefined {
    if (action === 'destroy') return this.destroyed.has(object) ? undefined : (this.updated.recordOf(object) ?? null)
    const record = this[action === 'create' ? 'created' : 'updated'].recordOf(object)
    return record === object.attrs ? undefined : (record ?? null)
  }
}
