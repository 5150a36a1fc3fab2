/*
 * Makes the records of a model by type name and finds them again by id, cid, occId or their number
 * in a list. The constructor registers one creator per kind, and this has to precede any `create`
 * of that kind. A new record then passes through the factory, gets a unique id and enters the
 * lookup maps; `createItem` adds its number on top. Nothing here removes a record.
 */
import { AdjoinStore } from './adjoin.ts'
import type { Attrs, Model, RecordClass } from './record.ts'

type Creator = (attrs?: Attrs) => Model

export class Factory {
  private readonly repo = new Map<string, Creator>()

  register(typeName: string, creator: Creator): this {
    if (this.repo.has(typeName)) throw new Error(`duplicate type: ${typeName}`)
    this.repo.set(typeName, creator)
    return this
  }

  create(typeName: string, attrs?: Attrs): Model {
    const creator = this.repo.get(typeName)
    if (!creator) throw new Error(`unknown type: ${typeName}`)
    return creator(attrs)
  }
}

/** The lists of a description, each with its own numbers. */
export type ItemList = 'curve2d' | 'curve3d' | 'surface' | 'topo'

/** All records of one model. */
export class DataStore {
  /**
   * Runs before the maps below exist, so the constructor of `AdjoinStore` can't look up records
   * yet.
   */
  readonly adjoin = new AdjoinStore(this)
  private readonly factory = new Factory()
  private readonly idStore = new Map<string, Model>()
  private readonly cidStore = new Map<string, Model>()
  private readonly occIdStore = new Map<string, Model>()
  private readonly numbered: Record<ItemList, Map<number, Model>> = {
    curve2d: new Map(),
    curve3d: new Map(),
    surface: new Map(),
    topo: new Map(),
  }
  private made = 0

  constructor(kinds: Iterable<RecordClass>) {
    // The name is read from the prototype, without making a record. Two kinds with one name throw
    // here.
    for (const Kind of kinds) this.register(Kind.prototype.typeName, (attrs) => new Kind(attrs, this))
  }

  register(typeName: string, creator: Creator): void {
    this.factory.register(typeName, creator)
  }

  create<T extends Model = Model>(typeName: string, attrs?: Attrs): T {
    const record = this.factory.create(typeName, attrs)
    // Two records of a careless file may have one name; references must still tell them apart.
    if (!record.id || this.idStore.has(record.id)) record.id = this.freeId(typeName)
    // The id must be final by now: a later change would leave the record under its old key.
    this.idStore.set(record.id, record)
    this.cidStore.set(record.cid, record)
    const occId = record.occId()
    // The first record with an occId keeps it; later ones are still found by id.
    if (occId && !this.occIdStore.has(occId)) this.occIdStore.set(occId, record)
    return record as T
  }

  /** Creates the record of a numbered item. */
  createItem<T extends Model = Model>(list: ItemList, index: number, typeName: string, attrs?: Attrs): T {
    const record = this.create<T>(typeName, attrs)
    // A repeated index replaces the earlier record in this list only.
    this.numbered[list].set(index, record)
    return record
  }

  nextCid(): string {
    return `cid:${++this.made}`
  }

  private freeId(typeName: string): string {
    let id: string
    // With `made` at 4, a plane becomes "plane:5", or "plane:6" if that is taken. `nextCid` shares
    // the counter, so numbers may skip.
    do id = `${typeName}:${++this.made}`
    while (this.idStore.has(id))
    return id
  }

  get<T extends Model = Model>(key: string): T | undefined {
    return (this.idStore.get(key) ?? this.cidStore.get(key)) as T | undefined
  }

  /**
   * Unlike `get`, this ignores cids.
   */
  has(key: string): boolean {
    return this.idStore.has(key)
  }

  /** For records that must be there. */
  ensure<T extends Model = Model>(key: string): T {
    const record = this.get<T>(key)
    if (!record) throw new Error(`The model has no ${key}`)
    return record
  }

  getModelByOccId<T extends Model = Model>(occId: string): T | undefined {
    return (this.occIdStore.get(occId) ?? this.idStore.get(occId)) as T | undefined
  }

  getAllData(): Model[] {
    return [...this.idStore.values()]
  }

  /** The records of one kind, in the order of the description. */
  getAllOf<T extends Model>(kind: RecordClass<T>): T[] {
    return this.getAllData().filter((record) => record instanceof kind) as T[]
  }

  hasItem(list: ItemList, index: number): boolean {
    return this.numbered[list].has(index)
  }

  getItem(list: ItemList, index: number): Model | undefined {
    return this.numbered[list].get(index)
  }
}
