import type { DbEntity } from '../objects/entity.ts'

/** Copies by their sources. Whoever follows others finds their copies by name, however many there are. */
export class CopyMap extends Map<DbEntity, DbEntity> {
  private byName?: Map<string, DbEntity>
  private all?: Set<DbEntity>

  override set(source: DbEntity, copy: DbEntity): this {
    this.byName = undefined
    this.all = undefined
    return super.set(source, copy)
  }

  hasCopy(entity: DbEntity): boolean {
    this.all ??= new Set(this.values())
    return this.all.has(entity)
  }

  /** The copy of the entity that went by this name. */
  copyOf(name: string): DbEntity | undefined {
    this.byName ??= new Map([...this].map(([source, copy]) => [source.selId, copy]))
    return this.byName.get(name)
  }
}
