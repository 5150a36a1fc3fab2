import { createCid, getOrderIndex, isCid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbLayer } from '../tables/layer.ts'
import { applyRecipe, carryOver, getChangedKeys, hold, type ObjectAttrs, type Recipe } from './record.ts'
import { dropRefs, type IdMap, idLookup, mapRefs, type RefPath, refsNeed } from '../references/refs.ts'

export type ObjectStatus = 'normal' | 'preview' | 'temp' | 'custom'

const none: readonly string[] = Object.freeze([])

/** Values that an object derives from its record; they fall when the record changes. */
export class DbCache {
  private _caches?: Map<string, unknown> = undefined
  // What every entity on the screen has is named here: added later, it would take a list beside each object.
  protected _bbox?: Bbox = undefined
  protected _layer?: DbLayer = undefined
  protected _modelOrder?: number = undefined
  protected _tempDisplay?: boolean = undefined
  /** Written by the view: the geometry that shows this entity. */
  geoId?: string | number = undefined
  /** Written by the area index. */
  areaSlot?: number = undefined

  get caches(): Map<string, unknown> {
    this._caches ??= new Map()
    return this._caches
  }

  getCache<T>(key: string): T | null {
    return (this._caches?.get(key) as T | undefined) ?? null
  }

  setCache<T>(key: string, value: T | null | undefined, useClonedData = false): T | null {
    if (value === null || value === undefined) {
      this._caches?.delete(key)
      return null
    }
    const stored = useClonedData ? structuredClone(value) : value
    this.caches.set(key, stored)
    return stored
  }

  clearCaches(): void {
    this._caches = undefined
  }

  cloneCaches(value: Map<string, unknown>, clearOrigin = true): void {
    if (clearOrigin) this._caches = undefined
    for (const [key, v] of value) this.caches.set(key, v)
  }
}

/**
 * The base of everything that a drawing stores. An object keeps the record that the last captured commit started
 * from and, while it is being changed, a working record beside it; neither is ever written into.
 */
export class DbObject<A extends ObjectAttrs = ObjectAttrs> extends DbCache {
  static readonly typeName: string = ''
  static readonly drawingAttributeName?: string
  /** Where records of this class hold identifiers of other objects. */
  static readonly refs: readonly RefPath[] = []

  protected readonly _drawing: DbDrawing
  protected _originAttrs?: A
  protected _tempAttrs?: A
  status: ObjectStatus = 'normal'

  // Most objects of a drawing never need these, so they take no room until they are set.
  declare private _cid?: string
  /** Or the two records that differ, until somebody asks in what. */
  declare private _changedKeys?: readonly string[] | { previous: A; next: A }
  declare private _isDestroyed?: boolean
  /** From where the command at work began, when a colleague has changed the object since. */
  declare private _begunFrom?: A
  /** Of those that stand in a table of the drawing. */
  declare isInTable?: boolean
  declare skipNotifyChanged?: boolean
  declare canFreeze?: boolean
  declare updateInRefEdit?: boolean

  constructor(attrs: A, drawing: DbDrawing, checkDrawing = true) {
    super()
    this._drawing = drawing
    this.setAttrsById(this.beforeSetAttrs(this.toMutable(attrs)))
    if (checkDrawing && !drawing) throw new Error("Property 'drawing' is required!")
    this.onInitialized?.()
  }

  get typeName(): string {
    return (this.constructor as typeof DbObject).typeName
  }

  get drawing(): DbDrawing {
    return this._drawing
  }

  get attrs(): A {
    return (this._tempAttrs ?? this._originAttrs) as A
  }

  set attrs(record: A) {
    this._tempAttrs = hold(record)
  }

  get originAttrs(): A | undefined {
    return this._originAttrs
  }

  get id(): string | undefined {
    return this.attrs.id
  }

  /** The identifier of this window alone; it is never stored. Loaded objects get theirs when somebody asks. */
  get cid(): string {
    if (this._cid) return this._cid
    const cid = isCid(this.attrs.cid) ? (this.attrs.cid as string) : createCid()
    this._cid = cid
    if (this.status === 'normal') this._drawing?.dataStore?.memoizeCid(cid, this)
    return cid
  }

  get hasCid(): boolean {
    return this._cid !== undefined || this.attrs.cid !== undefined
  }

  /** Takes the place of another object in this window, for example after an undone deletion. */
  adoptCid(cid: string): void {
    this._cid = cid
  }

  /** How objects name each other: the identifier, before the first commit the client identifier. */
  get selId(): string {
    return this.attrs.id || this.cid
  }

  get parentId(): string | undefined {
    return this.attrs.parent_id
  }

  get orderIndex(): number {
    return getOrderIndex(this.attrs.id ?? '')
  }

  get changedKeys(): readonly string[] {
    const changed = this._changedKeys
    if (changed && 'next' in changed) this.changedKeys = getChangedKeys(changed.previous, changed.next)
    return (this._changedKeys as readonly string[] | undefined) ?? none
  }

  set changedKeys(keys: readonly string[]) {
    this._changedKeys = keys.length ? keys : undefined
  }

  get isLockStatus(): boolean {
    return this.id !== undefined && this._drawing.checkLockEntity(this.id)
  }

  isDestroyed(flag?: boolean): boolean {
    if (flag !== undefined) this._isDestroyed = flag || undefined
    return this._isDestroyed === true
  }

  get parent(): DbObject | undefined {
    const parentId = this.attrs.parent_id
    if (!parentId) return undefined
    const drawing = this._drawing
    // biome-ignore lint/suspicious/noDoubleEquals: old records hold numbers here
    if (parentId == drawing.id) return drawing
    if (parentId === drawing.project?.id) return drawing.project
    return drawing.getObject(parentId)
  }

  toMutable(record: A): A {
    return Object.isFrozen(record) ? structuredClone(record) : record
  }

  /** Fills in the defaults of the class; overrides call the base first and return the record. */
  beforeSetAttrs(record: A): A {
    return record
  }

  onInitialized?(): void
  beforeAttrsChanged?(previous: A): void
  /** Drops what was derived from the named attributes; overrides call the base first. */
  onAttrsChanged(_keys: readonly string[]): void {}

  afterAttrsChanged(previous: A, next: A): void {
    const keys = getChangedKeys(previous, next)
    this.changedKeys = keys
    if (keys.length) this.onAttrsChanged(keys)
  }

  /** In place of the above where everything derived falls with any change. */
  protected dropDerived(previous: A, next: A): void {
    this._changedKeys = { previous, next }
    this.onAttrsChanged(none)
  }

  protected setAttrsById(record: A): void {
    hold(record)
    if (record.id) {
      this._originAttrs = record
      this._tempAttrs = undefined
    } else this._tempAttrs = record
  }

  /** A quiet update (`skipNotifyChanged`) runs no hooks and leaves `changedKeys` alone. */
  updateAttrs(recipe: Recipe<A>, skipNotifyChanged = this.skipNotifyChanged ?? false): void {
    this.replaceAttrs(applyRecipe(this.attrs, recipe), skipNotifyChanged)
  }

  /** Puts a finished record in place of the present one: the fast road for moving, turning and scaling. */
  replaceAttrs(next: A, skipNotifyChanged = this.skipNotifyChanged ?? false): void {
    const previous = this.attrs
    if (next === previous) return
    if (!skipNotifyChanged) this.beforeAttrsChanged?.(previous)
    // A command that puts everything back has changed nothing.
    const isBack = next === this._originAttrs || next === this._begunFrom
    this._tempAttrs = isBack ? undefined : hold(next)
    if (isBack && this._begunFrom) this._begunFrom = undefined
    if (!skipNotifyChanged) this.afterAttrsChanged(previous, this.attrs)
  }

  reset(inputAttrs?: A, skipNotifyChanged = this.skipNotifyChanged ?? false): void {
    this.clearCaches()
    this._isDestroyed = undefined
    const id = inputAttrs?.id ?? this.attrs.id
    if (this._drawing && id && !this._drawing.has(id) && this.status === 'normal')
      this._drawing.dataStore?.memoize(this, id)
    this.changedKeys = none
    if (inputAttrs) this.replaceAttrs(this.beforeSetAttrs(this.toMutable(inputAttrs)), skipNotifyChanged)
    if (!this._originAttrs && this._tempAttrs?.id) this.setAttrsToOrigin()
    if (!this._changedKeys && !skipNotifyChanged) this.onAttrsChanged(Object.keys(inputAttrs ?? this.attrs))
  }

  /** Whether a command is changing the object or left a change that no commit has captured. */
  get isChanged(): boolean {
    return this._tempAttrs !== undefined && this._originAttrs !== undefined
  }

  /** The server's identifier takes the place of the client's in every record that the object holds. */
  setId(id: string): void {
    // The client identifier stays known in this window, where others still name the object by it.
    this._cid = this.cid
    this.rewriteRecords(({ cid: _cid, ...rest }) => ({ ...rest, id }) as A)
    if (!this._isDestroyed) this._drawing.dataStore.memoize(this, id)
  }

  /** Changes how a record is written and not what it says, in the captured and in the working one. */
  rewriteRecords(rewrite: (record: A) => A): void {
    const rewritten = (record: A | undefined) => record && hold(rewrite(record))
    this._originAttrs = rewritten(this._originAttrs)
    this._tempAttrs = rewritten(this._tempAttrs)
  }

  setAttrsToOrigin(): void {
    this._originAttrs = this.attrs
    this._tempAttrs = undefined
    if (this._begunFrom) this._begunFrom = undefined
  }

  /** Somebody else has changed the object while a command is at work on it, which goes on with its own record. */
  setOriginAttrs(record: A): void {
    if (this.isChanged) this._begunFrom ??= this._originAttrs
    this._originAttrs = hold(record)
    if (this._tempAttrs === record) this._tempAttrs = undefined
  }

  /** What a command at work has made of the object so far steps back. Answers what brings it back. */
  setWorkAside(): () => void {
    const { _tempAttrs: work, _originAttrs: origin } = this
    const from = this._begunFrom ?? origin
    if (!work || !origin) return () => undefined
    this.clearTempAttrs()
    return () => {
      if (this._isDestroyed) return
      this.replaceAttrs(work, true)
      this.clearCaches()
      if (from !== this._originAttrs) this._begunFrom = from
    }
  }

  /** It is made once more, as a new object: nothing knows what it was like before. */
  beginAnew(record: A): void {
    this.status = 'normal'
    this.reset(record)
    this._tempAttrs = this.attrs
    this._originAttrs = undefined
    if (this._begunFrom) this._begunFrom = undefined
  }

  /** Puts what the command has changed onto what others have made of the object since it began. */
  carryOn(): void {
    const from = this._begunFrom
    if (!from || !this._tempAttrs) return
    this._begunFrom = undefined
    this.replaceAttrs(this.carriedOver(this._originAttrs as A, from, this._tempAttrs))
  }
  /** The change between two of its records, put onto a third one. */
  carriedOver(present: A, from: A, to: A): A {
    return carryOver(present, from, to, this.hasShape)
  }

  /** It lists others and needs none of them. */
  get isList(): boolean {
    return false
  }
  /** Whether some of its attributes make sense together only. */
  get hasShape(): boolean {
    return false
  }

  clearTempAttrs(): void {
    if (!this._originAttrs || !this._tempAttrs) return
    this._tempAttrs = undefined
    if (this._begunFrom) this._begunFrom = undefined
    this.clearCaches()
  }

  getMutableAttrs(): A {
    return structuredClone(this.attrs)
  }

  toJSON(onlyChangedKeys = false): A {
    if (!onlyChangedKeys) return this.getMutableAttrs()
    const top = new Set(this.changedKeys.map((key) => key.split('.')[0]))
    return structuredClone(Object.fromEntries(Object.entries(this.attrs).filter(([key]) => top.has(key)))) as A
  }

  /** A copy without identifiers of its own. */
  clone(_options?: Record<string, unknown>): this {
    // Both share what is inside: nobody writes into a record.
    const { id: _id, cid: _cid, ...rest } = this.attrs
    const copy = new (this.constructor as new (attrs: unknown, drawing: DbDrawing) => this)(rest, this._drawing)
    copy.status = this.status
    return copy
  }

  setParentId(id: string, skipNotifyChanged?: boolean): void {
    if (id !== this.attrs.parent_id) this.replaceAttrs({ ...this.attrs, parent_id: id }, skipNotifyChanged)
  }

  /** Whether a committed change of this object must reach the view. */
  objectNeedRender(): boolean {
    return this.typeName === ObjectNameEnum.Group
  }

  onCreate(attrs?: A, _noRender?: boolean): void {
    this.reset(attrs)
  }

  onUpdate(attrs?: A, _noRender?: boolean): void {
    this.reset(attrs)
  }

  onDestroy(_noRender?: boolean): void {
    this.clearCaches()
    this._isDestroyed = true
  }

  /** After a commit: client identifiers in the record become the identifiers that the server gave. */
  updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    if (this.typeName === ObjectNameEnum.Drawing) return
    const { parent } = this
    const isOwnLayer = this.typeName === ObjectNameEnum.Layer && parent !== this._drawing.project
    if (isOwnLayer || !this.parentId) this.setParentId(this._drawing.id as string, true)
    // A later step may have deleted it already.
    else if (parent && parent !== this._drawing && parent.typeName !== ObjectNameEnum.Layout)
      this.setParentId(parent.selId, true)
    this.mapRefs((id) => (isCid(id) ? ((createItems.get(id) ?? this._drawing.getObject(id))?.id ?? id) : id), true)
  }

  /** Puts new identifiers in place of old ones, after a copy into another drawing. */
  updateRefIds(idMap: IdMap): void {
    const look = idLookup(idMap)
    this.mapRefs((id) => look(id) ?? id, false)
  }

  /** Of a copy: links that mean nothing without a partner that was copied as well. */
  dropLoneRefs(partners: Pick<ReadonlySet<string>, 'has'>): void {
    const { refs } = this.constructor as typeof DbObject
    const isLost = (id: string) => !partners.has(id)
    if (!refs.length || !refsNeed(this.attrs, refs, isLost)) return
    const lone = refs.filter((ref) => ref.lone === 'drop')
    if (refsNeed(this.attrs, lone, isLost)) this.updateAttrs((draft) => dropRefs(draft, lone, isLost))
  }

  private mapRefs(map: (id: string) => string, quiet: boolean): void {
    const { refs } = this.constructor as typeof DbObject
    const next = refs.length ? mapRefs(this.attrs, refs, map) : this.attrs
    if (next === this.attrs) return
    if (quiet) this.replaceAttrs(next, true)
    else this.updateAttrs(() => next, false)
  }
}
