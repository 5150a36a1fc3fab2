/**
 * Holds values that are either stored or computed by a getter at each reading, and `read` resolves
 * both kinds. `Variable` keeps a single definition, `VariableStore` one for each key. Writing to a
 * store replaces an ordinary definition but passes the record on to a piped one.
 * `VariableStoreList` lets the first store that has a key answer, and its definer assembles such
 * lists without changing earlier ones.
 */
type ValueRecord<T> = { value?: T }
type GetterRecord<T> = { get: () => T }
/** Owns the value itself and is handed every write. */
type PipedDefinition<T> = { pipe: true; get: () => T; set?: (record: VariableDefinition<T>) => void }
type VariableDefinition<T> = ValueRecord<T> | GetterRecord<T>
export type Definition<T = any> = VariableDefinition<T> | PipedDefinition<T>

/**
 * The presence of `get` decides, so a record whose value is `undefined` reads as `undefined` and
 * raises no error.
 */
const read = <T>(definition: Definition<T>): T => ('get' in definition ? definition.get() : (definition.value as T))

/** A value that is defined later, or computed at every reading. */
export class Variable<T = any> {
  private _name?: string

  constructor(private _def?: VariableDefinition<T>) {}

  has(): boolean {
    return this._def !== undefined
  }

  get(): T {
    if (!this._def) throw new Error(`Variable ${this._name ?? '<unnamed>'} is not set yet`)
    return read(this._def)
  }

  set(value: T): this {
    // A getter set earlier is dropped, and the value is fixed from here on.
    this._def = { value }
    return this
  }

  setGetter(getter: () => T): this {
    this._def = { get: getter }
    return this
  }

  getName(): string | undefined {
    return this._name
  }

  setName(name: string): this {
    this._name = name
    return this
  }

  /**
   * Runs the function at once, so that several steps on the variable fit into one chain.
   */
  block(fn: (variable: this) => void): this {
    fn(this)
    return this
  }
}

/** Values by key. */
export class VariableStore {
  private readonly _store = new Map<unknown, Definition>()

  constructor(definitions: Record<string, Definition | undefined> = {}) {
    // Keys given as `undefined` are left out, so `has` is false for them and `get` throws.
    for (const [key, definition] of Object.entries(definitions)) if (definition) this._store.set(key, definition)
  }

  has(key: unknown): boolean {
    return this._store.has(key)
  }

  get(key: unknown): any {
    const definition = this._store.get(key)
    if (!definition) throw new Error(`key ${JSON.stringify(key)} is not injected`)
    return read(definition)
  }

  set(key: unknown, value: unknown): this {
    return this.write(key, { value })
  }

  setGetter(key: unknown, getter: () => unknown): this {
    return this.write(key, { get: getter })
  }

  /**
   * Replaces whatever the key had, even a piped definition, which `set` and `setGetter` would
   * leave in place.
   */
  define(key: unknown, definition: Definition): this {
    this._store.set(key, definition)
    return this
  }

  private write(key: unknown, record: VariableDefinition<any>): this {
    const definition = this._store.get(key)
    // A getter record is replaced as well: after `set` the key holds a fixed value.
    if (!definition || !('pipe' in definition && definition.pipe)) return this.define(key, record)
    if (!definition.set) {
      throw new Error(`setter of ${JSON.stringify(key)} is not defined, it is possibly read-only`)
    }
    // The piped definition stays in the store, so later readings still go through its own `get`.
    definition.set(record)
    return this
  }
}

type Named = Readonly<Record<string, VariableStore>>

/** Several stores, searched from the front. */
export class VariableStoreList {
  constructor(
    readonly list: readonly VariableStore[] = [],
    readonly named: Named = {},
  ) {}

  get(key: unknown): any {
    // Having the key decides, not the value: a front store that holds `undefined` hides the stores
    // behind it.
    const store = this.list.find((candidate) => candidate.has(key))
    if (!store) throw new Error(`key ${JSON.stringify(key)} is not injected in any store`)
    return store.get(key)
  }

  /** The value itself, false when no store has the key. */
  has(key: unknown): any {
    const store = this.list.find((candidate) => candidate.has(key))
    return store ? store.get(key) : false
  }

  toDefiner(): VariableStoreListDefiner {
    return new VariableStoreListDefiner(this.list, this.named)
  }
}

/** Builds store lists; every step gives a new definer. A name means the store of that name nearest the front. */
export class VariableStoreListDefiner {
  constructor(
    private readonly list: readonly VariableStore[],
    private readonly named: Named,
  ) {}

  static create(): VariableStoreListDefiner {
    return new VariableStoreListDefiner([], {})
  }

  push(store: VariableStore, name?: string): VariableStoreListDefiner {
    // Wrapping the store in a definer of its own leaves the rule for names to `append` alone.
    return this.append(new VariableStoreListDefiner([store], name === undefined ? {} : { [name]: store }))
  }

  unshift(store: VariableStore, name?: string): VariableStoreListDefiner {
    return this.prepend(new VariableStoreListDefiner([store], name === undefined ? {} : { [name]: store }))
  }

  append(other: VariableStoreListDefiner): VariableStoreListDefiner {
    // This definer's stores stand in front, so its names are spread last and win. Pushing `first`
    // and then `second` under one name keeps `first`.
    return new VariableStoreListDefiner([...this.list, ...other.list], { ...other.named, ...this.named })
  }

  prepend(other: VariableStoreListDefiner): VariableStoreListDefiner {
    // With the roles swapped, the other definer's stores come first and its names win.
    return other.append(this)
  }

  create(): VariableStoreList {
    // The list shares the definer's array, which no step alters, since `append` builds a new one.
    return new VariableStoreList(this.list, this.named)
  }
}
