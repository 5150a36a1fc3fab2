import { ObjectNameEnum } from '#common/objectTypes.ts'
import { inSlices, nextTurn } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing.ts'
import type { ActionItem } from '#database/core/drawingEvents.ts'
import { DbEntity } from '#database/core/entity.ts'
import { Matrix } from '#geometry/matrix.ts'
import type { Bbox } from '#geometry/types.ts'
import type { GeometryId, GlyphSource } from '#render/canvas.ts'
import { GpuGeometry } from '#render/geometry/gpuGeometry.ts'
import { type RecordHost, RecordReader } from '#render/records.ts'
import type { EditorEvents } from '../editor/events.ts'
import { drawingKeys } from '../settings/systemSetting.ts'
import type { GpuDrawingView } from '../view/gpuDrawingView.ts'
import { type LocalViewport, LocalViewports } from '../view/localViewports.ts'
import { ItemWriter, nonBlockEachAsync, placeholder, readShared } from './cacheItems.ts'
import { type CacheItem, PackedItems, type PictureStore } from './pictureStore.ts'

/** Another one for every change of how pictures are kept. */
const CACHE_VERSION = '7c41d09'
/** Fewer are drawn as quickly as they are read. */
const MIN_ENTITIES = 1000
/** Gibibytes of memory in use above which no picture is written. */
const MAX_HEAP = 2.2
/** With more changed entities in a commit the whole picture is written again at the next opening. */
const MAX_FOLLOWED = 2000
/** Milliseconds of reading between two frames. They grow, since showing a frame costs more the more there is on it. */
const FIRST_SLICE = 30
const LONGEST_SLICE = 250

/** Changes of these can't be seen in the model. */
const unseen = new Set<string>([
  ObjectNameEnum.Layout,
  ObjectNameEnum.Viewport,
  ObjectNameEnum.Group,
  ObjectNameEnum.Ucs,
  ObjectNameEnum.PlotSetting,
])

const logTime = (what: string, start: number) => console.debug(`${what}: ${Math.round(performance.now() - start)} ms`)

interface CachedEditor {
  enableCache: boolean
  readonly drawing: DbDrawing
  readonly drawingView: GpuDrawingView
  readonly events: Pick<EditorEvents, 'cacheRenderCompleted'>
  readMatrix(view: LocalViewport): void
}

export interface CacheOptions {
  store: PictureStore
  user: string
  pathOf: RecordHost['pathOf']
  addressOf(path: string): string
}

/**
 * Keeps a picture of the drawing on this machine and shows it while the drawing is on its way. A stamp tells to which
 * state of the drawing the picture belongs. Entities whose picture is still right aren't drawn again.
 */
export class CacheRenderer {
  readonly entityIdToGeoIdMap = new Map<string, GeometryId>()
  /** Whether the picture on disk follows the drawing. */
  isApplyCache = false
  private readonly drawing: DbDrawing
  private readonly view: GpuDrawingView
  private readonly ends: (() => void)[] = []
  private building?: Promise<void>
  private isStopped = false
  private lettersBefore?: { source: GlyphSource | undefined }
  /** Everything that changes the stores happens in turn. */
  private turn: Promise<unknown> = Promise.resolve()
  /** Number of the last request to write everything; an earlier one ends. */
  private lastWrite = 0
  private isWriting = false

  constructor(
    private readonly editor: CachedEditor,
    private readonly drawingId: string,
    private readonly options: CacheOptions,
  ) {
    this.drawing = editor.drawing
    this.view = editor.drawingView
  }

  // ----- showing what was kept -----

  /** Shows the picture that was kept; it is built while the caller goes on. */
  init(disableRender = false): void {
    if (!this.editor.enableCache) return
    const { events } = this.drawing
    this.ends.push(
      events.onStopRender.addEventListener(() => this.rendered()),
      events.onCompleteCommit.addEventListener((actions) => this.follow(actions)),
      events.onSystemSettingChange.addEventListener(() => {
        if (!this.isApplyCache) return
        this.drawing.cacheGeoIdMap = undefined
        void this.cache(true)
      }),
    )
    if (disableRender || !this.canRenderCache) return
    this.building = this.renderCache().catch((error) => {
      console.warn('The picture that was kept could not be shown', error)
      // A new one is written once the drawing is on the screen.
      this.options.store.stamp = undefined
      this.clear()
    })
  }

  /** Sheets show the model in their own ways, and nobody sees what somebody else has opened. */
  private get canRenderCache(): boolean {
    const { stamp } = this.options.store
    if (stamp?.version !== CACHE_VERSION || stamp.user !== this.options.user) return false
    return !new LocalViewports(this.drawingId).activeId
  }

  private async renderCache(): Promise<void> {
    const { editor, drawing, view } = this
    const { store } = this.options
    const { stamp } = store
    const start = performance.now()
    const [snapshot, later] = await Promise.all([store.getPrivateFileData(), store.items()])
    if (!stamp || this.isStopped) return
    view.backgroundColor = stamp.background
    const last = new LocalViewports(this.drawingId).currentViewport()
    if (last?.matrix) editor.readMatrix(last)
    else view.setViewTransform(Matrix.create(stamp.matrix))
    const kept = await this.getGeometries(snapshot, later)
    if (this.isStopped) return
    drawing.cacheGeoIdMap = kept.ids
    drawing.cacheBboxIdMap = kept.boxes
    drawing.cacheLastUpdate = stamp.lastUpdate
    view.scene.keptScale = stamp.scale
    this.isApplyCache = true
    logTime('create all', start)
    editor.events.cacheRenderCompleted.dispatch()
  }

  /** Puts everything on the canvas, a part at a time. Answers what need not be drawn again. */
  private async getGeometries(
    snapshot: Iterable<CacheItem>,
    later: CacheItem[],
  ): Promise<{ ids: Map<string, GeometryId>; boxes: Map<string, Bbox> }> {
    const { canvas, scene } = this.view
    const reader = new RecordReader(this.options.addressOf)
    // Commits may have brought new block content and letters, which come before what shows them.
    const newer = later.filter((item) => !readShared(reader, item))
    const known = new Set(later.map(({ id }) => id))
    const items = function* () {
      for (const item of snapshot) if (!known.has(item.id) && !readShared(reader, item)) yield item
      yield* newer
    }
    const { glyphs } = canvas
    this.lettersBefore = { source: glyphs }
    // The fonts are still on their way.
    canvas.glyphs = {
      getGlyph: (character, font) => reader.getGlyph(character, font) ?? glyphs?.getGlyph(character, font),
    }
    const ids = new Map<string, GeometryId>()
    const boxes = new Map<string, Bbox>()
    const show = ({ id, geos, bbox, order, status }: CacheItem) => {
      if (!geos.length) return
      const parts = geos.map((geo) => reader.objectToGeometry(geo))
      const geometry = parts.length === 1 ? parts[0] : new GpuGeometry(parts)
      scene.modelContainer.addGeometryToCache(geometry, order ?? undefined)
      this.entityIdToGeoIdMap.set(id, geometry.id)
      if (!status) ids.set(id, geometry.id)
      boxes.set(id, bbox)
    }
    const push = () => this.view.changed(() => scene.modelContainer.pushCacheToContainer())
    const isStopped = () => this.isStopped
    const isWhole = await inSlices(items(), show, {
      budget: FIRST_SLICE,
      longest: LONGEST_SLICE,
      step: 1,
      signal: {
        get aborted() {
          return isStopped()
        },
      },
      pause: nextTurn,
      onSlice: push,
    })
    if (!isWhole) push()
    return { ids, boxes }
  }

  /** Called when the drawing is there, before its entities are drawn: now it is known whether the picture is right. */
  async onLoadData(): Promise<void> {
    if (!this.building) return
    if (this.isExpireCache()) this.forgetPicture()
    else await this.building
  }

  /** What is on the screen stays there until the entities are drawn. */
  private forgetPicture(): void {
    this.isStopped = true
    this.isApplyCache = false
    this.drawing.cacheGeoIdMap = undefined
    if (this.lettersBefore) this.view.canvas.glyphs = this.lettersBefore.source
    this.lettersBefore = undefined
  }

  /** The drawing can't be opened, so nothing of it is shown. */
  clear(): void {
    this.forgetPicture()
    this.entityIdToGeoIdMap.clear()
    this.view.changed(() => this.view.scene.modelContainer.clear())
  }

  /** Everything is on the screen. */
  private rendered(): void {
    const { drawing, view, entityIdToGeoIdMap } = this
    if (entityIdToGeoIdMap.size) {
      const isTaken = (id: string, geoId: GeometryId) => (drawing.getObject(id) as DbEntity)?.geoId === geoId
      const left = Array.from(entityIdToGeoIdMap).flatMap(([id, geoId]) => (isTaken(id, geoId) ? [] : [geoId]))
      view.changed(() => view.scene.modelContainer.removeGeometries(left))
      entityIdToGeoIdMap.clear()
    }
    // From now on drawing everything means drawing everything.
    drawing.cacheGeoIdMap = undefined
    drawing.cacheBboxIdMap = undefined
    if (!this.isWriting && this.isExpireCache()) void this.cache()
  }

  // ----- keeping it -----

  private get settings(): string {
    const variables = this.drawing.systemVariable
    return JSON.stringify(drawingKeys.map((key) => variables[key]))
  }

  /** Whether what was kept shows another state of the drawing. */
  isExpireCache(): boolean {
    const { stamp } = this.options.store
    if (!stamp?.lastUpdate || stamp.version !== CACHE_VERSION) return true
    return stamp.lastUpdate !== this.drawing.attrs.lastUpdate || stamp.settings !== this.settings
  }

  updateDrawingInfo(scale: number, lastUpdate = this.drawing.attrs.lastUpdate): void {
    const { a, b, c, d, tx, ty } = this.view.getTransform()
    this.options.store.stamp = {
      matrix: [a, b, c, d, tx, ty],
      lastUpdate,
      background: this.view.backgroundColor,
      version: CACHE_VERSION,
      scale,
      settings: this.settings,
      user: this.options.user,
    }
  }

  private inTurn(work: () => Promise<void>): Promise<void> {
    const done = this.turn.then(work).catch((error) => {
      // A full disk costs the user a picture, nothing more.
      console.warn('The picture of the drawing could not be kept', error)
      this.drop()
    })
    this.turn = done
    return done
  }

  private newWriter(scale?: number): ItemWriter {
    const { canvas, scene } = this.view
    const options = scene.getRenderOption()
    return new ItemWriter(
      this.drawing,
      canvas.renderer,
      { ...options, scale: scale ?? options.scale, viewBbox: undefined },
      { glyphs: canvas.glyphs, pathOf: this.options.pathOf },
    )
  }

  /** Writes the picture of the whole model. */
  cache(force = false): Promise<void> {
    const number = ++this.lastWrite
    const { memory } = performance as { memory?: { totalJSHeapSize?: number } }
    const { drawing } = this
    // While a block is edited in place, the model looks different for this user alone.
    if (drawing.editingBlockRef || (!force && drawing.entities().length < MIN_ENTITIES)) return Promise.resolve()
    if ((memory?.totalJSHeapSize ?? 0) / 1024 ** 3 > MAX_HEAP) {
      console.debug('内存超出2.2G不缓存')
      return Promise.resolve()
    }
    this.isWriting = true
    return this.inTurn(async () => {
      if (number === this.lastWrite) await this.writeAll(number)
    }).finally(() => {
      if (number === this.lastWrite) this.isWriting = false
    })
  }

  private async writeAll(number: number): Promise<void> {
    const { store } = this.options
    const { drawing } = this
    // What is committed from now on is written after this.
    const { lastUpdate } = drawing.attrs
    const { scale } = this.view.scene.getRenderOption()
    const start = performance.now()
    store.stamp = undefined
    await store.clearItems()
    const writer = this.newWriter(scale)
    const packed = new PackedItems()
    await nonBlockEachAsync(drawing.entities(), (entity) => {
      const item = number === this.lastWrite && writer.geometryToObject(entity)
      if (item) packed.add(item)
    })
    if (number !== this.lastWrite) return
    const shared = new PackedItems()
    for (const item of writer.shared()) shared.add(item)
    await store.writeToPrivateFile(packed.toBlob(shared))
    if (number !== this.lastWrite) return
    this.updateDrawingInfo(scale, lastUpdate)
    this.isApplyCache = true
    logTime('write cache success', start)
  }

  /** Until everything is written again, there is no picture. */
  private drop(): void {
    this.lastWrite++
    this.isWriting = false
    this.isApplyCache = false
    this.options.store.stamp = undefined
  }

  /** After every commit, also one of somebody else. */
  private follow(actions: ActionItem[]): void {
    if (!this.isApplyCache && !this.isWriting) return
    const { drawing } = this
    const seen = actions.flatMap(({ action, entity, type }) => {
      const isNewDefinition =
        action === 'create' && !(entity instanceof DbEntity) && type !== ObjectNameEnum.SortentsTable
      return entity && !isNewDefinition && !unseen.has(type) ? [entity] : []
    })
    const isInSpace = (entity: object): entity is DbEntity => entity instanceof DbEntity && this.isInModel(entity)
    // Layers, styles and blocks change the look of any number of entities once something uses them.
    const isPlain = seen.every((object) => isInSpace(object) || this.isOnSheet(object))
    // One by one so many would keep the page from everything else, the answer of the server among it.
    if (drawing.editingBlockRef || !isPlain || seen.length > MAX_FOLLOWED) {
      this.drop()
      return
    }
    const ids = new Set(seen.filter(isInSpace).map((entity) => entity.id as string))
    const { lastUpdate } = drawing.attrs
    void this.inTurn(async () => {
      const { stamp } = this.options.store
      if (!this.isApplyCache || !stamp) return
      await this.updateCacheToIndexDB([...ids], stamp.scale)
      if (this.isApplyCache) this.updateDrawingInfo(stamp.scale, lastUpdate)
    })
  }

  private isInModel({ attrs }: DbEntity): boolean {
    return !attrs.parent_id || attrs.parent_id === this.drawing.id
  }

  private isOnSheet(object: object): boolean {
    return object instanceof DbEntity && this.drawing.layouts.some(({ id }) => id === object.attrs.parent_id)
  }

  /** Placeholders come first: should the page be closed now, the old looks are gone already. */
  private async updateCacheToIndexDB(ids: string[], scale: number): Promise<void> {
    if (!ids.length) return
    const { store } = this.options
    await store.put(ids.map(placeholder))
    const writer = this.newWriter(scale)
    const items: CacheItem[] = []
    await nonBlockEachAsync(ids, (id) => {
      const entity = this.drawing.getObject(id)
      const item = entity instanceof DbEntity && writer.geometryToObject(entity)
      if (item) items.push(item)
    })
    if (items.length) await store.put([...items, ...writer.shared()])
  }

  destroy(): void {
    for (const end of this.ends) end()
    this.lastWrite++
    this.isStopped = true
    this.isApplyCache = false
  }
}
