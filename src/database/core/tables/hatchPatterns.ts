import type { DbObject } from '../objects/object.ts'

/** The patterns that a drawing has of its own. */
export class HatchPatternTable {
  readonly byName = new Map<string, DbObject>()
  readonly byId = new Map<string, DbObject>()
  /** Length of a pixel up to which the lines of a pattern are seen apart, by its identifier or name. */
  readonly maxZoomLen = new Map<string, number>()

  add(pattern: DbObject): void {
    const { name, id } = pattern.attrs
    this.byName.set(name || id || pattern.cid, pattern)
    this.byId.set(id || name || pattern.cid, pattern)
  }

  delete(name: string): void {
    const pattern = this.byName.get(name)
    this.byName.delete(name)
    for (const [key, object] of this.byId) if (object === pattern) this.byId.delete(key)
    for (const key of [name, pattern?.selId]) if (key) this.maxZoomLen.delete(key)
  }
}
