import { getOrderIndex, isCid } from '#common/ids.ts'
import { tell } from '#common/program/notify.ts'
import { nextTurn } from '#common/slices.ts'
import { isDefaultBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { AreaIndex } from './areaIndex.ts'
import type { ReadNotes } from './reads.ts'
import type { DbDrawing } from './drawing.ts'
import { DbEntity } from '../objects/entity.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

const finite = (box: Bbox) =>
  Number.isFinite(box.minX) && Number.isFinite(box.minY) && Math.abs(box.minX) < 1e36 && Math.abs(box.maxX) < 1e36

/** The place of an object in the list of all; 0 for identifiers of another form. */
function indexOf(id: string): number {
  const index = getOrderIndex(id)
  return index < MAX_INDEX ? index : 0
}
const MAX_INDEX = 2 ** 30
/** Milliseconds of measuring at a time. */
const MEASURING_TIME = 30
const MANY_UNMEASURED = 300

export interface ImageRecord {
  href: string
  md5?: string
  url?: string
}

/** Finds the objects of one drawing by identifier, and its entities by area. */
export class DbDataStore {
  /** Order indexes are dealt in a row: a list takes less time and room than a table of identifiers. */
  private readonly byIndex: (DbObject | undefined)[] = []
  /** Those whose identifiers are of another form or share their index. */
  private readonly byId = new Map<string, DbObject>()
  private readonly byCid = new Map<string, DbObject>()
  private readonly areas = new AreaIndex<DbEntity>()
  private readonly infinityEntities = new Set<DbEntity>()
  /** What a large step has changed, until somebody looks for something by area. */
  private readonly unmeasured = new Set<DbEntity>()
  private measuresLater = false
  private isMeasuring = false
  /** Entities that were measured while a command was changing them. */
  private readonly measuredEarly = new Set<DbEntity>()
  /** Hidden entities that lie in the index as they were shown, and the layers that were to be seen then. */
  private readonly hidden = new Map<DbEntity, ReadonlySet<string>>()
  private seenLayers?: ReadonlySet<string>
  private groupsByEntity = new WeakMap<DbObject, Set<DbObject>>()
  private symbols = new Map<string, DbObject>()
  private images = new Map<string, ImageRecord>()
  /** While the passes of a step run. */
  reads?: ReadNotes
  /** Records of which no object could be made. */
  private readonly damaged = new Set<string>()

  constructor(readonly drawing: DbDrawing) {}

  get(key: string | undefined): DbObject | undefined {
    // Damaged records name others by what is no text.
    if (!key || typeof key !== 'string') return undefined
    const listed = this.byIndex[indexOf(key)]
    return listed?.attrs.id === key ? listed : (this.byId.get(key) ?? this.byCid.get(key))
  }

  has(key: string | undefined): boolean {
    return this.get(key) !== undefined
  }

  /** Every object that has an identifier. Takes its time. */
  *objects(): Generator<DbObject> {
    for (const object of this.byIndex) if (object) yield object
    yield* this.byId.values()
  }

  memoize(object: DbObject, id = object.attrs.id): this {
    if (id) this.enter(id, object)
    if (object.hasCid) this.byCid.set(object.cid, object)
    return this
  }

  private enter(id: string, object: DbObject): void {
    const index = indexOf(id)
    const listed = this.byIndex[index]
    const isFree = !listed || listed === object || listed.attrs.id === id
    if (index && isFree && object.attrs.id === id) this.byIndex[index] = object
    else this.byId.set(id, object)
  }

  private leave(id: string): void {
    const index = indexOf(id)
    if (this.byIndex[index]?.attrs.id === id) this.byIndex[index] = undefined
    this.byId.delete(id)
  }

  /** Called by an object that has just been given its client identifier. */
  memoizeCid(cid: string, object: DbObject): void {
    this.byCid.set(cid, object)
  }

  forget(args: DbObject | string | undefined | (DbObject | string)[]): this {
    if (Array.isArray(args)) for (const one of args) this.forget(one)
    else if (typeof args === 'string') {
      if (isCid(args)) this.byCid.delete(args)
      else this.leave(args)
    } else if (args) {
      if (args.hasCid) this.byCid.delete(args.cid)
      if (args.attrs.id) this.leave(args.attrs.id)
    }
    return this
  }

  /** What a record can't make stays on the server, and the others do without it. It is named once. */
  leaveOut(id: string, typeName: string | undefined, error: unknown): void {
    this.forget(id)
    if (this.damaged.has(id)) return
    if (!this.damaged.size) tell('tips.damagedObject', {}, 'warning')
    this.damaged.add(id)
    console.error(`${typeName} ${id} is damaged and left out`, error)
  }

  // ----- making objects -----

  private create(typeName: string, attrs: ObjectAttrs, status: DbObject['status']): DbObject {
    const object = this.drawing.classes.create(typeName, attrs, this.drawing) as DbObject
    object.status = status
    return object
  }

  createNormalObject(typeName: string, attrs: ObjectAttrs): DbObject {
    const object = this.create(typeName, attrs, 'normal')
    this.memoize(object)
    return object
  }

  createPreviewObject(typeName: string, attrs: ObjectAttrs): DbObject {
    return this.create(typeName, attrs, 'preview')
  }

  createTempObject(typeName: string, attrs: ObjectAttrs): DbObject {
    return this.create(typeName, attrs, 'temp')
  }

  // ----- area -----

  /** Looks so far that what is found there says little: a change of it is no reason to do a step again. */
  searchFar<T>(search: () => T): T {
    const { reads } = this
    this.reads = undefined
    try {
      return search()
    } finally {
      this.reads = reads
    }
  }

  search(bbox: Bbox): DbEntity[] {
    this.reads?.noteBox(bbox)
    // What a command was changing then may be as it was before.
    for (const entity of this.measuredEarly) if (!entity.isChanged) this.unmeasured.add(entity)
    if (this.unmeasured.size) this.measure()
    const found = this.areas.search(bbox)
    for (const entity of this.infinityEntities) found.push(entity)
    return found
  }

  /** What changes meanwhile is measured when somebody looks for something, or a while at a time. */
  measureLater(change: () => void): void {
    const before = this.measuresLater
    this.measuresLater = true
    try {
      change()
    } finally {
      this.measuresLater = before
    }
  }

  /**
   * Measures what waits for it, for so many milliseconds, and answers whether that was all. After a step of thousands of
   * objects it would hold up the page; whoever looks for something meanwhile has the rest measured at once.
   */
  measure(time = Number.POSITIVE_INFINITY): boolean {
    const { unmeasured } = this
    // Some look for their neighbours to know their own size. These lie where they did until it is their turn.
    if (this.isMeasuring) return false
    this.isMeasuring = true
    try {
      this.reserve(unmeasured.size)
      const end = performance.now() + time
      for (const entity of unmeasured) {
        unmeasured.delete(entity)
        this.remeasure(entity)
        if (unmeasured.size % 16 === 0 && performance.now() >= end) break
      }
    } finally {
      this.isMeasuring = false
    }
    return unmeasured.size === 0
  }

  /** Whether looking for something by area would take long now. */
  get isBehind(): boolean {
    return this.unmeasured.size > MANY_UNMEASURED
  }

  /** Runs after this turn, once everything is measured. */
  async whenMeasured(run: () => void): Promise<void> {
    do await nextTurn()
    while (!this.measure(MEASURING_TIME))
    run()
  }

  private remeasure(entity: DbEntity): void {
    this.leaveArea(entity)
    try {
      this.enterArea(entity)
    } catch (error) {
      this.drawing.destroyEntity(entity)
      this.leaveOut(entity.selId, entity.typeName, error)
    }
  }

  private enterArea(entity: DbEntity): void {
    this.seenLayers ??= this.layersInSight()
    const box = entity.bbox()
    if (entity.isChanged) this.measuredEarly.add(entity)
    else if (this.measuredEarly.size) this.measuredEarly.delete(entity)
    // A block may hold construction lines.
    const { infinityBboxEntities } = entity as { infinityBboxEntities?(): boolean }
    // What is hidden may have no extent; a point at the origin has none either, but is seen.
    if (isDefaultBbox(box) && !entity.display) return
    if (entity.isUnbounded || infinityBboxEntities?.call(entity) || !finite(box)) this.infinityEntities.add(entity)
    else this.areas.add(entity, box)
  }

  /** Makes room for so many more entities in one go. */
  reserve(count: number): void {
    this.areas.reserve(count)
  }

  indexEntity(entity: DbEntity): void {
    if (!this.areas.has(entity)) this.enterArea(entity)
  }

  indexEntities(entities: readonly DbEntity[]): void {
    this.reserve(entities.length)
    for (const entity of entities)
      if (this.measuresLater) this.unmeasured.add(entity)
      else this.indexEntity(entity)
  }

  private layersInSight(): ReadonlySet<string> {
    return new Set(this.drawing.layers.flatMap((layer) => (layer.visible && !layer.frozen ? layer.selId : [])))
  }

  /**
   * After layers changed on which these show something. Measuring all that comes back would take long, and what went as
   * a whole comes back as it was.
   */
  reindexByLayers(entities: readonly DbEntity[]): void {
    const before = this.seenLayers
    const now = this.layersInSight()
    const known = new Map<ReadonlySet<string>, boolean>()
    const showedAll = (layers: ReadonlySet<string>) => {
      const isKnown = known.get(layers) ?? [...now].every((id) => layers.has(id))
      known.set(layers, isKnown)
      return isKnown
    }
    for (const entity of entities) {
      const shownWith = this.hidden.get(entity)
      if (entity.display) {
        if (shownWith && showedAll(shownWith)) this.hidden.delete(entity)
        else this.reindexEntity(entity)
      } else if (!shownWith) {
        if (before && this.areas.has(entity)) this.hidden.set(entity, before)
        else this.reindexEntity(entity)
      }
    }
    this.seenLayers = now
  }

  private leaveArea(entity: DbEntity): void {
    if (this.hidden.size) this.hidden.delete(entity)
    this.infinityEntities.delete(entity)
    this.areas.remove(entity)
  }

  unindexEntity(entity: DbEntity): void {
    this.unmeasured.delete(entity)
    this.measuredEarly.delete(entity)
    this.leaveArea(entity)
  }

  reindexEntity(entity: DbEntity): void {
    if (this.measuresLater) {
      this.unmeasured.add(entity)
      return
    }
    this.unindexEntity(entity)
    this.enterArea(entity)
  }

  /** After a step that moved the entity by so much: measuring it anew would take longer. */
  moveEntity(entity: DbEntity, offset: Point): void {
    const isKnown = this.areas.has(entity) && !this.measuredEarly.has(entity) && !this.unmeasured.has(entity)
    if (isKnown) this.areas.move(entity, offset)
    else this.reindexEntity(entity)
  }

  rebuildRTree(entities: readonly DbEntity[]): void {
    this.areas.clear()
    this.unmeasured.clear()
    this.hidden.clear()
    this.infinityEntities.clear()
    this.indexEntities(entities)
  }

  addInfinityEntities(list: DbEntity[]): void {
    for (const entity of list) this.infinityEntities.add(entity)
  }

  // ----- groups, symbols, images -----

  addEntityToGroup(entity: DbObject, group: DbObject): void {
    const groups = this.groupsByEntity.get(entity)
    if (groups) groups.add(group)
    else this.groupsByEntity.set(entity, new Set([group]))
  }

  removeEntityFromGroup(entity: DbObject, group: DbObject): void {
    this.groupsByEntity.get(entity)?.delete(group)
  }

  getEntityParentGroups(entity: DbObject): DbObject[] {
    return [...(this.groupsByEntity.get(entity) ?? [])]
  }

  handleGroupCommit(group: DbObject, type: 'create' | 'update' | 'destroy', oldAttrs?: ObjectAttrs): void {
    const link = (ids: string[] | undefined, on: boolean) => {
      for (const id of ids ?? []) {
        const entity = this.get(id)
        if (!entity) continue
        if (on) this.addEntityToGroup(entity, group)
        else this.removeEntityFromGroup(entity, group)
      }
    }
    const ids: string[] = group.attrs.ids ?? []
    if (type === 'create') this.drawing.addGroup(group)
    if (type === 'destroy') {
      link(ids, false)
      this.drawing.removeGroup(group)
      return
    }
    link(ids, true)
    if (type === 'update') {
      // Before their first commit members go by other names.
      const kept = new Set(ids.map((id) => this.get(id)))
      link(
        (oldAttrs?.ids as string[] | undefined)?.filter((id) => !kept.has(this.get(id))),
        false,
      )
    }
  }

  addSymbol(id: string, symbol: DbObject): void {
    this.symbols.set(id, symbol)
  }
  getSymbol(id: string): DbObject | undefined {
    return this.symbols.get(id)
  }
  getSymbols(): DbObject[] {
    return [...this.symbols.values()]
  }
  addImage(href: string, record: ImageRecord): void {
    this.images.set(href, record)
  }
  getImage(href: string): ImageRecord | undefined {
    return this.images.get(href)
  }

  clear(): void {
    this.areas.clear()
    this.unmeasured.clear()
    this.measuredEarly.clear()
    this.hidden.clear()
    this.infinityEntities.clear()
    this.byIndex.length = 0
    this.byId.clear()
    this.byCid.clear()
    this.groupsByEntity = new WeakMap()
    this.symbols = new Map()
    this.images = new Map()
  }
}

export const isIndexed = (object: DbObject): object is DbEntity => object instanceof DbEntity
