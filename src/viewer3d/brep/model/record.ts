import { clone, equal } from '#common/objects.ts'
import type { DataStore } from './store.ts'

export type Attrs = Record<string, unknown>
export type Family = 'curve2d' | 'curve3d' | 'surface' | 'topo' | 'other'

export type RecordClass<T extends Model = Model> = new (attrs?: Attrs, store?: DataStore) => T

/** Classes that others are made from may be abstract. */
type BaseClass<T extends Model> = abstract new (attrs?: Attrs, store?: DataStore) => T

/**
 * What a model consists of: named attributes, and operations that read them. A record refers to another by its `id`
 * and finds it in the store that both live in.
 */
export class Model {
  declare readonly typeName: string
  id = ''
  readonly cid: string
  private readonly attributes = new Map<string, unknown>()
  private references?: Map<string, Model | undefined>
  readonly #store?: DataStore

  constructor(attrs: Attrs = {}, store?: DataStore) {
    this.#store = store
    this.cid = typeof attrs.cid === 'string' ? attrs.cid : (store?.nextCid() ?? '')
    for (const [key, value] of Object.entries(attrs)) this.set(key, clone(value))
    if (typeof attrs.id === 'string') this.id = attrs.id
  }

  get family(): Family {
    return 'other'
  }

  /** The store of the model that this record is part of; its `adjoin` knows who borders on whom. */
  get store(): DataStore {
    if (!this.#store) throw new Error(`${this.typeName} belongs to no model`)
    return this.#store
  }

  /** With a default, that one also stands for a value that is 0, false or empty. */
  get<T = any>(key: string, fallback?: T): T {
    const value = this.attributes.get(key) as T
    return value || fallback === undefined ? value : fallback
  }

  getAttrsValue<T = any>(key: string, fallback?: T): T {
    return (this.attributes.get(key) ?? fallback) as T
  }

  /** Whether the record itself, not its attributes, has a field of that name. */
  has(name: string): boolean {
    return Object.hasOwn(this, name)
  }

  /** Stores a value as it is; only those given to the constructor are copied. */
  set(key: string, value: unknown): this {
    this.attributes.set(key, value)
    return this
  }

  /** The record that an attribute names. */
  resolve<T extends Model>(name: string): T | undefined {
    const id = this.get<string | undefined>(name)
    this.references ??= new Map()
    if (this.references.get(name)?.id !== id) this.references.set(name, id ? this.store.get(id) : undefined)
    return this.references.get(name) as T | undefined
  }

  isModelLike<T extends Model>(kind: RecordClass<T>): this is T {
    return this instanceof kind
  }

  isCurve2d(): boolean {
    return this.family === 'curve2d'
  }

  isCurve3d(): boolean {
    return this.family === 'curve3d'
  }

  isSurface(): boolean {
    return this.family === 'surface'
  }

  isTopo(): boolean {
    return this.family === 'topo'
  }

  occId(): string | undefined {
    return this.get('occId')
  }

  toJSON(): Attrs {
    return clone(Object.fromEntries(this.attributes))
  }
}

/** A record that wants to know before one of its attributes changes. */
interface Listening {
  onChange?(name: string, value: unknown, record: Model, options?: unknown): void
}

export const READER = <T>(name: string, fallback?: T) =>
  function (this: Model): T {
    return this.getAttrsValue(name, fallback)
  }

export const WRITER = <T>(name: string, fallback?: T) =>
  function <R extends Model>(this: R, value: T, options?: unknown): R {
    if (equal(value, this.get(name), 0)) return this
    ;(this as Listening).onChange?.(name, value, this, options)
    return this.set(name, equal(value, fallback, 0) ? fallback : value)
  }

export interface Accessor<T> {
  (): T
  (value: T, options?: unknown): Model
}

const isEmpty = (value: unknown) => typeof value === 'object' && value !== null && !Object.keys(value).length

/** Reads without an argument, writes with one. */
export const ACCESSOR = <T>(name: string, fallback?: T) =>
  function (this: Model, ...args: [value: T, options?: unknown] | []) {
    // A list or record that all share would be changed for all by whoever fills it.
    const own = isEmpty(fallback) ? clone(fallback) : fallback
    return args.length ? WRITER(name, own).apply(this, args) : READER(name, own).call(this)
  } as Accessor<T>

export const REFERENCE_READER = <T extends Model>(name: string) =>
  function (this: Model): T | undefined {
    return this.resolve<T>(name)
  }

/** A kind of records: another one with a name of its own and more operations. */
export function kind<B extends Model, O extends object>(
  Base: BaseClass<B>,
  typeName: string,
  operations: O,
): RecordClass<B & O> {
  class Kind extends (Base as never as RecordClass) {}
  Object.assign(Kind.prototype, { typeName }, operations)
  return Kind as RecordClass<B & O>
}
