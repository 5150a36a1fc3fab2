import { objectClassManager } from '#common/program/classManager.ts'
import { takeOut } from '#common/lists.ts'
import { asList } from '#common/objects.ts'
import { type Parts, toEnd } from '#common/slices.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { Choices } from './choices.ts'
import { DbDataStore } from './dataStore.ts'
import { DbDefaultAttrsManager } from '../objects/defaultAttrs.ts'
import type { DbDrawing } from './drawing.ts'
import { createDrawingEvents, type DrawingEvents } from './drawingEvents.ts'
import type {
  ClassRegistry,
  DrawingAttrs,
  DrawingOptions,
  ExternalReferences,
  LayerStandards,
  LayoutLike,
  SystemVariable,
} from './drawingTypes.ts'
import { DbEntity } from '../objects/entity.ts'
import { DrawingMode } from '../objects/enums.ts'
import { HatchPatternTable } from '../tables/hatchPatterns.ts'
import { Followers } from './followers.ts'
import { OperationHistory } from './history.ts'
import { DbLayer, type LayerAttrs } from '../tables/layer.ts'
import { enterTable } from '../tables/tables.ts'
import { DbObject, type ObjectStatus } from '../objects/object.ts'
import type { DbProject } from '../tables/project.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import type { LineTypeRecord } from '../objects/renderer.ts'
import { LongSteps } from './longSteps.ts'
import { ModelTypes } from './modelTypes.ts'
import { showLocks, showNewLayers } from '../tables/styleRedraw.ts'
import { DbSelectSet } from './selectSet.ts'

/** What an open drawing holds: its tables, its objects, and the events that tell of changes. */
export abstract class DrawingContent extends DbObject<DrawingAttrs> {
  static override readonly typeName = ObjectNameEnum.Drawing

  readonly options: DrawingOptions
  readonly classes: ClassRegistry
  readonly events: DrawingEvents = createDrawingEvents()
  readonly operationHistory = new OperationHistory()
  readonly longSteps = new LongSteps()
  dataStore: DbDataStore
  selectSet: DbSelectSet
  readonly defaultAttrsManager = new DbDefaultAttrsManager()
  readonly choices = new Choices(this)
  fontStore: any
  externalReferenceManager?: ExternalReferences
  project!: DbProject

  protected modelEntities: DbEntity[] = []
  layers: DbLayer[] = []
  readonly layerMap = new Map<string, DbLayer>()
  readonly layerAttrsMap = new Map<string, Partial<LayerAttrs>>()
  layerGroups: DbObject[] = []
  extracts: DbObject[] = []
  groups: DbObject[] = []
  layouts: LayoutLike[] = []
  viewports: DbObject[] = []
  textStyles: DbObject[] = []
  readonly textStyleMap = new Map<string, ObjectAttrs>()
  /** Styles of previews by client identifier. */
  readonly tempTextStyleMap = new Map<string, DbObject>()
  /** The same for dimensions and multileaders; they come before the stored styles of that identifier. */
  readonly tempDimensionStyleMap = new Map<string, DbObject>()
  readonly tempMLeaderStyleMap = new Map<string, DbObject>()
  dimensionStyles: DbObject[] = []
  mLeaderStyles: DbObject[] = []
  tableStyles: DbObject[] = []
  plotSettings: DbObject[] = []
  UCSs: DbObject[] = []
  UDOs: DbObject[] = []
  dimAssocs: DbObject[] = []
  sortentsTable?: DbObject
  protected lineTypes = new Map<string, LineTypeRecord>()
  hatchPatterns = new HatchPatternTable()
  /** Line types with texts as this drawing's styles make them. */
  preparedLineTypes = new WeakMap<LineTypeRecord, LineTypeRecord>()

  /** The standard that the drawing's layers follow, and how its disciplines find the layer of a function in it. */
  readonly layerStandards: LayerStandards = {}

  readonly followers = new Followers()

  zeroLayer?: DbLayer
  mode: DrawingMode = DrawingMode.edit
  finished = false
  revision = 0
  /** The part that is seen now; the view sets it. */
  viewBox?: () => Bbox
  config = { gridSpace: { x: 10, y: 10 } }
  debug = { boxSelect: false, bbox: false }
  enableToLockFn?: (next: boolean, previous: boolean) => boolean
  readonly sessionMap = new Map<string, string>()
  activeNextIdPromise?: Promise<unknown>
  /** Batches on their way; made by the commit layer. */
  transactionQueue: any
  sourceDrawingId?: string
  parentDrawing?: DbDrawing
  /** Written by the render cache. */
  cacheGeoIdMap?: Map<string, string | number>
  cacheBboxIdMap?: Map<string, Bbox>
  cacheLastUpdate?: string

  private readonly modelTypes = new ModelTypes(() => this.entities())
  protected readonly udosByType = new Map<string, DbObject[]>()
  private isLocked = false
  private readonly lockedIds = new Set<string>()
  private layoutIndex = -1
  private fallback?: DbLayer
  /** Those that wait for the end of a batch. */
  private changedLayers?: Set<DbLayer>
  /** What views haven't been told yet: whether an entity was there for them, and whether it is now. */
  private untold?: Map<DbEntity, { was: boolean; is: boolean }>

  constructor(attrs: DrawingAttrs = {}, projectAttrs: ObjectAttrs | null = null, options: DrawingOptions = {}) {
    // The root belongs to no other drawing.
    super(attrs, undefined as never, false)
    this.options = options
    this.classes = options.classes ?? (objectClassManager as unknown as ClassRegistry)
    this.dataStore = new DbDataStore(this.drawing)
    this.selectSet = new DbSelectSet(this.drawing)
    this.fontStore = options.createFontStore?.(this.drawing)
    this.revision = attrs.revision ?? 0
    this.initProject(projectAttrs)
  }

  protected abstract initProject(attrs: ObjectAttrs | null): void

  override get drawing(): DbDrawing {
    return this as unknown as DbDrawing
  }

  override get parent(): undefined {
    return undefined
  }

  get systemVariable(): SystemVariable {
    return this.attrs.systemVariable ?? {}
  }

  /** What a window notes for itself is no change on its way to the server: those of others still count here. */
  override replaceAttrs(next: DrawingAttrs, skipNotifyChanged = false): void {
    super.replaceAttrs(next, skipNotifyChanged)
    if (skipNotifyChanged) this.setAttrsToOrigin()
  }

  get layerParent(): string {
    return this.attrs.id ?? ''
  }

  // ----- objects -----

  getObject(key: string | undefined): DbObject | undefined {
    return this.dataStore?.get(key)
  }
  hasObject(key: string | undefined): boolean {
    return this.dataStore?.has(key) ?? false
  }
  has(key: string | undefined): boolean {
    return this.hasObject(key)
  }
  commitObject(object: DbObject): void {
    this.dataStore.memoize(object)
  }
  forgetEntity(object: DbObject): void {
    this.dataStore.forget(object)
  }
  /** A colleague edits this block in place, or has finished. */
  setEntityLock(id: string, on: boolean): void {
    if (on) this.lockedIds.add(id)
    else if (!this.isLocked) this.lockedIds.delete(id)
  }
  checkLockEntity(id: string): boolean {
    return this.lockedIds.has(id)
  }

  /** A store of its own, for comparing entities that don't belong together. */
  dataStoreFactory(): DbDataStore {
    return new DbDataStore(this.drawing)
  }

  private make<T extends DbObject>(typeName: string, attrs: ObjectAttrs, status: ObjectStatus): T {
    const store = this.dataStore
    const object =
      status === 'normal'
        ? store.createNormalObject(typeName, attrs)
        : status === 'preview'
          ? store.createPreviewObject(typeName, attrs)
          : store.createTempObject(typeName, attrs)
    return object as T
  }

  createNormalEntity<T extends DbObject = DbEntity>(typeName: string, attrs: ObjectAttrs): T {
    return this.make<T>(typeName, attrs, 'normal')
  }
  createObject<T extends DbObject = DbObject>(typeName: string, attrs: ObjectAttrs): T {
    return this.make<T>(typeName, attrs, 'normal')
  }
  createNormalObject<T extends DbObject = DbObject>(typeName: string, attrs: ObjectAttrs): T {
    return this.make<T>(typeName, attrs, 'normal')
  }
  createPreviewEntity<T extends DbObject = DbEntity>(typeName: string, attrs: ObjectAttrs): T {
    return this.make<T>(typeName, attrs, 'preview')
  }
  createTempEntity<T extends DbObject = DbEntity>(typeName: string, attrs: ObjectAttrs): T {
    return this.make<T>(typeName, attrs, 'temp')
  }
  createLayer(attrs: LayerAttrs, addToTable = false): DbLayer {
    const layer = new DbLayer(attrs, this.drawing)
    this.dataStore.memoize(layer)
    if (addToTable) this.addLayer(layer)
    return layer
  }

  // ----- entity lists -----

  /** Model space; the active layout has a list of its own. */
  entities(): DbEntity[] {
    return this.modelEntities
  }

  get activeLayout(): LayoutLike | undefined {
    return this.layouts[this.layoutIndex]
  }

  get isActiveViewPort(): boolean {
    return Boolean(this.activeLayout?.activeViewport)
  }

  get activeEntities(): DbEntity[] {
    const layout = this.activeLayout
    return layout && !layout.activeViewport ? layout.entities() : this.entities()
  }

  getEntityParent(entity: DbEntity): { entities(): DbEntity[] } {
    const parentId = entity.attrs.parent_id
    if (!parentId || parentId === this.id) return this
    const layout = this.layouts.find((l) => l.selId === parentId)
    return layout ?? this
  }

  /** Runs before every change of an entity list that is made elsewhere. */
  childrenChange(): void {
    this.modelTypes.forget()
  }

  /** Live entities of model space by type. Callers must not change the list. */
  getModelsByTypeName(typeName: string): DbEntity[] {
    return this.modelTypes.of(typeName)
  }
  /** The same of all types whose classes pass a test, for which one entity of each stands. */
  getModelsWhose(passes: (example: DbEntity) => boolean): DbEntity[] {
    return this.modelTypes.whose(passes)
  }

  /** Settings objects of one kind. Callers must not change the list. */
  getUdosByType(type: string): DbObject[] {
    this.dataStore.reads?.noteKind(type)
    const known = this.udosByType.get(type)
    if (known) return known
    const found = this.UDOs.filter((udo) => udo.attrs.sub_type === type && !udo.isDestroyed())
    if (found.length) this.udosByType.set(type, found)
    return found
  }

  addUDO(udo: DbObject): void {
    if (!this.UDOs.includes(udo)) this.UDOs.push(udo)
    this.udosByType.clear()
  }
  removeUDO(udo: DbObject): void {
    this.UDOs = this.UDOs.filter((u) => u !== udo)
    this.udosByType.clear()
  }

  addEntity(entity: DbEntity | DbEntity[], noRender = false): void {
    const own: DbEntity[] = []
    for (const e of asList(entity)) {
      if (e.status !== 'normal') continue
      const parent = this.getEntityParent(e)
      if (parent === this) {
        // How one looks at the model is nothing that is drawn in it.
        if (e.typeName === ObjectNameEnum.Viewport) {
          enterTable(this.drawing, e)
          continue
        }
        own.push(e)
      }
      parent.entities().push(e)
    }
    this.modelTypes.add(own)
    this.dataStore.indexEntities(own)
    // A line drawn inside a viewport, or by a colleague, belongs to model space and must appear there too.
    if (!noRender) this.tellAdded(entity)
  }
  tellAdded(entity: DbEntity | DbEntity[]): void {
    if (!this.keptBack(entity, false, true)) this.events.onAddEntity.dispatch(entity)
  }

  /** Views hear only of what is different in the end, and what is there again stays selected. */
  changeQuietly(work: () => void): void {
    const parts = function* (): Parts<void> {
      work()
      yield
    }
    toEnd(this.changingQuietly(parts()))
  }
  /** The same for work in parts: until its end the screen stays as it was. */
  *changingQuietly<T>(work: Parts<T>): Parts<T> {
    if (this.untold) return yield* work
    this.untold = new Map()
    try {
      return yield* work
    } finally {
      const all = [...this.untold]
      this.untold = undefined
      const those = (had: boolean, has: boolean) =>
        all.flatMap(([entity, { was, is }]) => (was === had && is === has ? entity : []))
      const [gone, added, changed] = [those(true, false), those(false, true), those(true, true)]
      if (gone.length) this.tellGone(gone)
      if (added.length) this.events.onAddEntity.dispatch(added)
      if (changed.length) this.events.onUpdateEntity.dispatch(changed)
    }
  }
  private keptBack(entity: DbEntity | DbEntity[], was: boolean, is?: boolean): boolean {
    const { untold } = this
    if (!untold) return false
    for (const one of asList(entity)) {
      const known = untold.get(one)
      untold.set(one, { was: known?.was ?? was, is: is ?? known?.is ?? true })
    }
    return true
  }

  /** With an offset when they were only moved by so much. */
  updateEntity(entity: DbEntity | DbEntity[], offset?: Point): void {
    if (!this.keptBack(entity, true)) this.events.onUpdateEntity.dispatch(entity, offset)
  }

  /** What is the content of a block, and is shown by that alone, is in no list of the drawing and its sheets. */
  private mayBeListed(entity: DbEntity): boolean {
    const { parent_id } = entity.attrs
    return !parent_id || parent_id === this.id || entity.geoId !== undefined || this.getEntityParent(entity) !== this
  }

  destroyEntity(obj: DbEntity | DbEntity[]): void {
    const entities = asList(obj)
    // Most often some of them are the content of blocks, and all others would be asked whether they are among these.
    const listed = entities.filter((e) => this.mayBeListed(e))
    const gone = new Set(listed)
    this.modelTypes.remove(gone)
    const parents = new Set(listed.map((e) => this.getEntityParent(e)))
    for (const parent of parents) takeOut(parent.entities(), gone)
    for (const e of entities) {
      this.dataStore.forget(e)
      this.dataStore.unindexEntity(e)
    }
    if (!this.keptBack(entities, true, false)) this.tellGone(entities)
  }
  private tellGone(entities: DbEntity[]): void {
    this.selectSet.dropDestroyed(entities)
    this.events.onDestroyEntity.dispatch(entities)
  }

  /** Brings the spatial index up to date after an applied change, which may have been no more than a move. */
  onSyncItem(object: DbObject, action: 'create' | 'update' | 'destroy', oldAttrs?: ObjectAttrs, offset?: Point): void {
    if (object.typeName === ObjectNameEnum.Group) this.dataStore.handleGroupCommit(object, action, oldAttrs)
    if (!(object instanceof DbEntity) || object.status !== 'normal') return
    if (action === 'destroy') this.dataStore.unindexEntity(object)
    else if (object.attrs.parent_id !== this.id && object.parent !== this) return
    else if (object.typeName === ObjectNameEnum.Viewport) return
    else if (offset) this.dataStore.moveEntity(object, offset)
    else this.dataStore.reindexEntity(object)
  }

  rerender(entities?: DbEntity[]): void {
    const layout = this.activeLayout
    const list = entities ?? (layout ? layout.entities() : [...this.entities(), ...(this.viewports as DbEntity[])])
    this.events.onStartRender.dispatch()
    this.events.onRerenderEntity.dispatch(list)
    this.selectSet.showAgain()
  }

  rerenderView(): void {
    this.events.onRerenderView.dispatch()
  }
  clearPreviewContainer(): void {
    this.events.onClearPreview.dispatch('preview')
  }
  clearTempContainer(): void {
    this.events.onClearPreview.dispatch('temp')
  }
  showEntity(entity: DbEntity): void {
    this.events.onUpdateEntity.dispatch(entity)
  }

  searchEntities(bbox: Bbox, options: { filterLocked?: boolean; parentId?: string } = {}): DbEntity[] {
    let found = this.dataStore.search(bbox)
    if (options.filterLocked) found = found.filter((e) => !e.locked)
    if (options.parentId !== undefined) found = found.filter((e) => e.attrs.parent_id === options.parentId)
    return found
  }

  // ----- lock and layouts -----

  get lock(): boolean {
    return this.isLocked
  }

  set lock(value: boolean) {
    if (this.mode === DrawingMode.read && !value) return
    if (value === this.isLocked) return
    if (this.enableToLockFn?.(value, this.isLocked) === false) return
    this.isLocked = value
    this.lockedIds.clear()
    if (value) this.setAllEntitiesLock()
    this.events.lockChange.dispatch(value)
  }

  setAllEntitiesLock(): void {
    for (const e of this.modelEntities) if (e.id) this.lockedIds.add(e.id)
    for (const layout of this.layouts) for (const e of layout.entities()) if (e.id) this.lockedIds.add(e.id)
  }

  get activeLayoutIndex(): number {
    return this.layoutIndex
  }

  set activeLayoutIndex(value: number) {
    if (value === this.layoutIndex || (value !== -1 && !this.layouts[value])) return
    const oldIndex = this.layoutIndex
    this.layoutIndex = value
    this.events.onChangeActiveLayout.dispatch({ oldIndex, newIndex: value })
  }

  // ----- layers -----

  get drawingLayers(): DbLayer[] {
    return this.layers.filter((l) => !l.attrs.parent_id || l.attrs.parent_id === this.id)
  }
  get currentLayer(): DbLayer | undefined {
    return this.layers.find((l) => this.choices.isCurrent(l))
  }
  get defaultLayer(): DbLayer | undefined {
    return this.layers.find((l) => l.attrs.isDefault)
  }

  /** The layer of entities that name none: the current one, else "0"; among several the last by identifier. */
  fallbackLayer(): DbLayer | undefined {
    if (this.fallback) return this.fallback
    const last = (test: (l: DbLayer) => boolean) =>
      this.layers
        .filter(test)
        .reduce<DbLayer | undefined>((best, l) => (!best || l.selId > best.selId ? l : best), undefined)
    this.fallback = last((l) => this.choices.isCurrent(l)) ?? last((l) => l.attrs.name === '0')
    return this.fallback
  }

  layersChanged(): void {
    this.fallback = undefined
    this.events.onLayersChanged.dispatch()
  }

  addLayer(layer: DbLayer): void {
    if (!this.layers.includes(layer) && !this.layers.some((l) => l.selId === layer.selId)) this.layers.push(layer)
    this.layerMap.set(layer.selId, layer)
    this.layersChanged()
  }

  /** Entities keep their layer and their visibility at hand; both fall here. */
  updateLayer(layers: DbLayer | DbLayer[], redraw = true): void {
    toEnd(this.updatingLayers(layers, redraw))
  }
  private *updatingLayers(layers: DbLayer | DbLayer[], redraw: boolean): Parts<void> {
    if (this.changedLayers && redraw) {
      this.fallback = undefined
      for (const layer of asList(layers)) this.changedLayers.add(layer)
      return
    }
    const changed = new Set(asList(layers))
    this.layersChanged()
    const looksNew = new Set([...changed].filter((layer) => !layer.showsOnlyLock()))
    const users = looksNew.size ? yield* showNewLayers(this.drawing, looksNew) : []
    if (looksNew.size < changed.size) users.push(...showLocks(this.drawing, changed))
    yield
    if (redraw && users.length) this.updateEntity(users)
    // The layers of a referenced drawing stand in the host's table.
    if (this.parentDrawing) yield* this.parentDrawing.updatingLayers([...changed], redraw)
  }

  /** However many layers change meanwhile, what lies on them is looked for once, afterwards, in parts. */
  *changeLayersTogether(change: () => void): Parts<void> {
    const outer = this.changedLayers
    const changed = outer ?? new Set<DbLayer>()
    this.changedLayers = changed
    try {
      change()
    } finally {
      this.changedLayers = outer
    }
    if (!outer && changed.size) yield* this.updatingLayers([...changed], true)
  }

  destroyLayer(layer: DbLayer): void {
    this.layers = this.layers.filter((l) => l !== layer)
    for (const [key, value] of this.layerMap) if (value === layer) this.layerMap.delete(key)
    this.layersChanged()
  }

  registerLayerAttrs(list: Partial<LayerAttrs>[]): void {
    for (const attrs of list) if (attrs.name) this.layerAttrsMap.set(attrs.name, attrs)
  }

  addLayerGroup(group: DbObject): void {
    if (!this.layerGroups.includes(group)) this.layerGroups.push(group)
    this.events.onLayersChanged.dispatch()
  }
  updateLayerGroup(_group: DbObject): void {
    this.events.onLayersChanged.dispatch()
  }
  destroyLayerGroup(group: DbObject): void {
    this.layerGroups = this.layerGroups.filter((g) => g !== group)
    this.events.onLayersChanged.dispatch()
  }

  addGroup(group: DbObject): void {
    if (!this.groups.includes(group)) this.groups.push(group)
  }
  removeGroup(group: DbObject): void {
    this.groups = this.groups.filter((g) => g !== group)
  }
  getEntityParentGroups(entity: DbObject): DbObject[] {
    return this.dataStore.getEntityParentGroups(entity)
  }

  getLineTypeMap(): ReadonlyMap<string, LineTypeRecord> {
    return this.lineTypes
  }

  getHatchPatternMap(): Map<string, DbObject> {
    return this.hatchPatterns.byName
  }
  getHatchPatternIdMap(): Map<string, DbObject> {
    return this.hatchPatterns.byId
  }
  getHatchPatternMaxZoomLenMap(): Map<string, number> {
    return this.hatchPatterns.maxZoomLen
  }
  addHatchPattern(pattern: DbObject): void {
    this.hatchPatterns.add(pattern)
  }
  deleteHatchPattern(name: string): void {
    this.hatchPatterns.delete(name)
  }
}
