import { takeOut } from '#common/lists.ts'
import type { DbEntity } from '../objects/entity.ts'

/** The entities of the model by type. Every step asks for some types, and hardly any changes many. */
export class ModelTypes {
  /** Nothing until somebody asks, and after changes that nobody has told. */
  private byType?: Map<string, DbEntity[]>
  /** In all lists together. */
  private count = 0
  /** Whoever goes through one of these lists isn't disturbed by changes, which make new ones. */
  private readonly live = new Map<string, DbEntity[]>()

  constructor(private readonly entities: () => readonly DbEntity[]) {}

  private get lists(): ReadonlyMap<string, DbEntity[]> {
    const all = this.entities()
    if (!this.byType || this.count !== all.length) {
      this.forget()
      this.byType = new Map()
      this.add(all)
    }
    return this.byType
  }

  /** Those that live. Callers must not change the list. */
  of(typeName: string): DbEntity[] {
    const { lists } = this
    const known = this.live.get(typeName)
    if (known) return known
    const found = (lists.get(typeName) ?? []).filter((entity) => !entity.isDestroyed())
    this.live.set(typeName, found)
    return found
  }
  /** All of the types whose classes pass a test, which one of each has to stand. */
  whose(passes: (example: DbEntity) => boolean): DbEntity[] {
    return [...this.lists].flatMap(([typeName, [example]]) => (example && passes(example) ? this.of(typeName) : []))
  }

  forget(): void {
    this.byType = undefined
    this.count = 0
    this.live.clear()
  }
  add(added: readonly DbEntity[]): void {
    const { byType } = this
    if (!byType) return
    for (const entity of added) {
      const { typeName } = entity
      const list = byType.get(typeName)
      if (list) list.push(entity)
      else byType.set(typeName, [entity])
    }
    this.count += added.length
    if (!this.live.size) return
    for (const typeName of new Set(added.map((entity) => entity.typeName))) {
      const live = this.live.get(typeName)
      if (live) this.live.set(typeName, [...live, ...added.filter((entity) => entity.typeName === typeName)])
    }
  }
  remove(gone: Iterable<DbEntity>): void {
    const { byType } = this
    if (!byType) return
    const those = new Map<string, Set<DbEntity>>()
    for (const entity of gone) {
      const alike = those.get(entity.typeName)
      if (alike) alike.add(entity)
      else those.set(entity.typeName, new Set([entity]))
    }
    for (const [typeName, alike] of those) {
      const list = byType.get(typeName)
      if (!list) continue
      const { length } = list
      takeOut(list, alike)
      this.count += list.length - length
      const live = this.live.get(typeName)?.slice()
      if (!live) continue
      takeOut(live, alike)
      this.live.set(typeName, live)
    }
  }
}
