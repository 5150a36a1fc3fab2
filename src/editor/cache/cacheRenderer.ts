import { Disposers } from '#common/disposers.ts'
import { inSlices, nextTurn } from '#common/slices.ts'
import type { DbDrawing, DrawingAttrs } from '#database/core/drawing/drawing.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { GeometryId, GlyphSource, GpuContainer } from '#render/canvas.ts'
import { RecordReader, type ReaderHost } from '#render/records/reader.ts'
import type { CacheItem } from '#render/records/record.ts'
import type { WriterHost } from '#render/records/writer.ts'
import type { EditorEvents } from '../editor/events.ts'
import { drawingKeys } from '../settings/systemSetting.ts'
import type { GpuDrawingView } from '../view/gpuDrawingView.ts'
import { type LocalViewport, LocalViewports } from '../view/localViewports.ts'
import { entitiesToCacheDataMap, updateCacheToIndexDB } from './cacheItems.ts'
import { changedInModel } from './commitTraces.ts'
import type { PictureStamp, PictureStore } from './pictureStore.ts'
import { type Entries, PackedMap } from './privateFile.ts'

/** Another one for every change of how pictures are kept. */
const CACHE_VERSION = 'c3a85f1'
/** Fewer are drawn as quickly as they are read. */
const MIN_ENTITIES = 1000
/** Gibibytes of memory in use above which no picture is written. */
const MAX_HEAP = 2.2
/** Milliseconds without a commit after which the whole picture is written again, where that has to be. */
const CALM = 10_000
/** Milliseconds of reading between two frames. They grow, since showing a frame costs more the more there is on it. */
const FIRST_SLICE = 30
const LONGEST_SLICE = 250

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
  pathOf: WriterHost['pathOf']
  addressOf: ReaderHost['addressOf']
  /** Runs when there is something to see. */
  shown?(): void
}

/**
 * Keeps a picture of the drawing on this machine and shows it while the drawing is on its way. A stamp tells to which
 * state of the drawing the picture belongs. Entities whose picture is still right aren't drawn again.
 */
export class CacheRenderer {
  readonly entityIdToGeoIdMap = new Map<string, GeometryId>()
  readonly cacheBboxMap = new Map<string, Bbox>()
  /** Whether the picture on disk follows the drawing. */
  isApplyCache = false
  private readonly drawing: DbDrawing
  private readonly drawingView: GpuDrawingView
  private readonly usualBackground: string
  private readonly cacheEvents = {
    onStopRender: () => this.rendered(),
    onCompleteCommit: (actions: ActionItem[]) => this.follow(actions),
    onSystemSettingChange: () => this.settingsChanged(),
  }
  private readonly disposers = new Disposers()
  private building?: Promise<void>
  /** Of the picture that is shown; in the store there may be a later one by now. */
  private stamp?: PictureStamp
  /** Everything that was kept is in memory. */
  private isRead = false
  private isStopped = false
  private lettersBefore?: { source: GlyphSource | undefined }
  /** Ends the writing of everything that is under way. */
  private writing?: AbortController
  private waiting?: ReturnType<typeof setTimeout>

  constructor(
    private readonly editor: CachedEditor,
    private readonly drawingId: string,
    private readonly options: CacheOptions,
  ) {
    this.drawing = editor.drawing
    this.drawingView = editor.drawingView
    this.usualBackground = editor.drawingView.backgroundColor
  }

  // ----- showing what was kept -----

  /** Completes when the picture that was kept is on the canvas, which nobody has to wait for. */
  async init(disableRender = false): Promise<void> {
    if (!this.editor.enableCache) return
    const { events } = this.drawing
    const { onStopRender, onCompleteCommit, onSystemSettingChange } = this.cacheEvents
    this.disposers
      .add(events.onStopRender.addEventListener(onStopRender))
      .add(events.onCompleteCommit.addEventListener(onCompleteCommit))
      .add(events.onSystemSettingChange.addEventListener(onSystemSettingChange))
    if (disableRender || !this.canRenderCache) return
    const { store } = this.options
    this.stamp = store.stamp
    this.building = store
      .readSnapshot()
      .then((snapshot) => this.renderCache(snapshot))
      .catch((error) => {
        console.warn('The picture that was kept could not be shown', error)
        // A new one is written once the drawing is on the screen.
        if (this.isCurrent) store.stamp = undefined
        if (!this.isStopped) this.clear()
      })
    await this.building
  }

  /** Sheets show the model in their own ways, and nobody sees what somebody else has opened. */
  get canRenderCache(): boolean {
    const { stamp } = this.options.store
    if (!this.editor.enableCache || stamp?.version !== CACHE_VERSION || stamp.user !== this.options.user) return false
    return !new LocalViewports(this.drawingId).activeId
  }

  /** Whether the store still holds what is shown, or is going to be. */
  private get isCurrent(): boolean {
    const { stamp } = this.options.store
    return stamp?.written === this.stamp?.written && stamp?.lastUpdate === this.stamp?.lastUpdate
  }

  /** The view in which the user left the drawing. */
  private getPreMatrix({ matrix }: PictureStamp): LocalViewport {
    const last = new LocalViewports(this.drawingId).currentViewport()
    return last?.matrix ? last : { matrix: Matrix.create(matrix) }
  }

  private getBackgroundColor({ background = this.usualBackground }: PictureStamp): string {
    return background
  }

  async renderCache(snapshot: Entries<CacheItem>): Promise<void> {
    const { editor, drawing, drawingView: view, stamp } = this
    if (!stamp || this.isStopped) return
    const start = performance.now()
    view.backgroundColor = this.getBackgroundColor(stamp)
    editor.readMatrix(this.getPreMatrix(stamp))
    const kept = await this.getGeometries(snapshot, view.scene.modelContainer)
    if (this.isStopped) return
    if (!this.entityIdToGeoIdMap.size) throw new Error('It is empty')
    drawing.cacheGeoIdMap = kept
    drawing.cacheBboxIdMap = this.cacheBboxMap
    drawing.cacheLastUpdate = stamp.lastUpdate
    view.scene.keptScale = stamp.scale
    this.isApplyCache = true
    logTime('create all', start)
    editor.events.cacheRenderCompleted.dispatch()
  }

  /** Puts everything into the container, a part at a time. Answers what need not be drawn again. */
  async getGeometries(snapshot: Entries<CacheItem>, container: GpuContainer): Promise<Map<string, GeometryId>> {
    const { canvas } = this.drawingView
    const reader = new RecordReader({ addressOf: this.options.addressOf, background: canvas.backgroundColor })
    const kept = new Map<string, GeometryId>()
    // Opening the database takes longer than reading the file.
    const later = this.stamp?.hasItems ? await this.options.store.items() : []
    if (this.isStopped) return kept
    if (!this.isCurrent) throw new Error('Another window has written a new one')
    this.isRead = true
    // Commits may have brought new block content and letters, which come before what shows them.
    const newer = later.filter((item) => !reader.addShared(item))
    const known = new Set(later.map(({ id }) => id))
    const items = function* () {
      for (const [id, item] of snapshot) if (!known.has(id) && !reader.addShared(item)) yield item
      yield* newer
    }
    const { glyphs } = canvas
    this.lettersBefore = { source: glyphs }
    // The fonts are still on their way.
    canvas.glyphs = {
      getGlyph: (character, font, fineness) =>
        (fineness ? undefined : reader.getGlyph(character, font)) ?? glyphs?.getGlyph(character, font, fineness),
    }
    const show = (item: CacheItem) => {
      const geometry = reader.objectToGeometry(item)
      if (!geometry) return
      const { id, bbox, order, status } = item
      container.addGeometryToCache(geometry, order ?? undefined)
      this.entityIdToGeoIdMap.set(id, geometry.id)
      this.cacheBboxMap.set(id, bbox)
      if (!status) kept.set(id, geometry.id)
    }
    let { shown } = this.options
    const push = () => {
      this.drawingView.changed(() => container.pushCacheToContainer())
      shown?.()
      shown = undefined
    }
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
    return kept
  }

  /** Called when the drawing is there, before its entities are drawn: now it is known whether the picture is right. */
  async onLoadData(info: Pick<DrawingAttrs, 'lastUpdate'>): Promise<void> {
    if (!this.building) return
    // The browser's stores may fail, or never answer.
    if (!this.isRead && this.isCurrent) this.options.store.stamp = undefined
    if (!this.isRead || this.isExpireCache(info, this.stamp)) this.forgetPicture()
    else await this.building
  }

  /** What is on the screen stays there until the entities are drawn. */
  private forgetPicture(): void {
    this.isStopped = true
    this.isApplyCache = false
    this.drawing.cacheGeoIdMap = undefined
    if (this.lettersBefore) this.drawingView.canvas.glyphs = this.lettersBefore.source
    this.lettersBefore = undefined
  }

  /** The drawing can't be opened, so nothing of it is shown. */
  clear(): void {
    this.forgetPicture()
    this.entityIdToGeoIdMap.clear()
    this.drawingView.changed(() => this.drawingView.scene.modelContainer.clear())
  }

  /** Everything is on the screen. */
  private rendered(): void {
    const { drawing, drawingView: view, entityIdToGeoIdMap } = this
    if (entityIdToGeoIdMap.size) {
      const isTaken = (id: string, geoId: GeometryId) => (drawing.getObject(id) as DbEntity)?.geoId === geoId
      const left = Array.from(entityIdToGeoIdMap).flatMap(([id, geoId]) => (isTaken(id, geoId) ? [] : [geoId]))
      view.changed(() => view.scene.modelContainer.removeGeometries(left))
      entityIdToGeoIdMap.clear()
      this.cacheBboxMap.clear()
    }
    // From now on drawing everything means drawing everything.
    drawing.cacheGeoIdMap = undefined
    drawing.cacheBboxIdMap = undefined
    // Letters that were missing show now.
    const { onFontsLoaded } = drawing.fontStore ?? {}
    if (onFontsLoaded)
      this.disposers.override(
        'fonts',
        onFontsLoaded.addEventListener(() => this.renew()),
      )
    if (this.writing) return
    if (this.isExpireCache()) void this.cache()
    else this.isApplyCache = true
  }

  // ----- keeping it -----

  private get settings(): string {
    const variables = this.drawing.systemVariable
    return JSON.stringify(drawingKeys.map((key) => variables[key]))
  }

  /** Whether what was kept shows another state of the drawing. */
  isExpireCache(
    { lastUpdate }: Pick<DrawingAttrs, 'lastUpdate'> = this.drawing.attrs,
    stamp = this.options.store.stamp,
  ): boolean {
    return !stamp?.lastUpdate || stamp.lastUpdate !== lastUpdate || !this.isOwn(stamp)
  }

  /** Other windows may show the drawing with other settings. */
  private isOwn({ version, settings, user }: PictureStamp): boolean {
    return version === CACHE_VERSION && settings === this.settings && user === this.options.user
  }

  /** While a sheet is shown: the view of the model. */
  private get initMatrix(): Matrix | undefined {
    if (!this.drawing.activeLayout) return undefined
    const { matrix } = new LocalViewports(this.drawingId).currentViewport() ?? {}
    return matrix && Matrix.create(matrix)
  }

  updateDrawingInfo(state: Pick<PictureStamp, 'written' | 'scale' | 'lastUpdate' | 'hasItems'>): void {
    const { drawingView: view, options } = this
    options.store.stamp = {
      ...state,
      matrix: (this.initMatrix ?? view.getTransform()).toArray(),
      background: view.backgroundColor === this.usualBackground ? undefined : view.backgroundColor,
      version: CACHE_VERSION,
      settings: this.settings,
      user: options.user,
    }
  }

  /** Writes the picture of the whole model. */
  async cache(force = false): Promise<void> {
    clearTimeout(this.waiting)
    this.waiting = undefined
    this.writing?.abort()
    this.writing = undefined
    const { memory } = performance as { memory?: { totalJSHeapSize?: number } }
    const { drawing } = this
    if (!force && drawing.entities().length < MIN_ENTITIES) return
    // While a block is edited in place, the model looks different for this user alone.
    if (drawing.editingBlockRef) {
      this.cacheLater()
      return
    }
    if ((memory?.totalJSHeapSize ?? 0) / 1024 ** 3 > MAX_HEAP) {
      console.debug('内存超出2.2G不缓存')
      return
    }
    const writing = new AbortController()
    this.writing = writing
    await this.inTurn(async () => {
      // Another window may have done it meanwhile.
      if (force || this.isExpireCache()) await this.writeAll(writing.signal)
      else this.isApplyCache = true
    }, writing.signal)
    if (this.writing === writing) this.writing = undefined
  }

  private async writeAll(signal: AbortSignal): Promise<void> {
    const { drawing, drawingView: view } = this
    const { store, pathOf } = this.options
    signal.throwIfAborted()
    // What is committed from now on is written after this.
    const { lastUpdate } = drawing.attrs
    const { scale } = view.scene.getRenderOption()
    const start = performance.now()
    store.stamp = undefined
    await store.clearItems()
    const options = { pathOf, scale, signal }
    const map = await entitiesToCacheDataMap(drawing.entities(), view, options, new PackedMap<CacheItem>())
    await store.writeSnapshot(map)
    signal.throwIfAborted()
    this.updateDrawingInfo({ written: Date.now(), scale, lastUpdate, hasItems: false })
    this.isApplyCache = true
    logTime('write cache success', start)
  }

  private async inTurn(work: () => Promise<void>, signal?: AbortSignal): Promise<void> {
    try {
      await this.options.store.inTurn(work)
    } catch (error) {
      if (signal?.aborted) return
      // A full disk costs the user a picture, nothing more.
      console.warn('The picture of the drawing could not be kept', error)
      this.drop()
    }
  }

  /** Until everything is written again, there is no picture. */
  private drop(): void {
    this.writing?.abort()
    this.writing = undefined
    this.isApplyCache = false
    this.options.store.stamp = undefined
  }

  private cacheLater(): void {
    clearTimeout(this.waiting)
    this.waiting = setTimeout(() => void this.cache(), CALM)
  }

  /** Anything may look different now. */
  private renew(): void {
    if (!this.isApplyCache && !this.writing) return
    this.drop()
    this.cacheLater()
  }

  private settingsChanged(): void {
    if (!this.isApplyCache && !this.writing) return
    this.drawing.cacheGeoIdMap = undefined
    void this.cache(true)
  }

  /** After every commit, also one of somebody else. */
  private follow(actions: ActionItem[]): void {
    if (this.waiting) this.cacheLater()
    if (!this.isApplyCache && !this.writing) return
    const { drawing } = this
    const ids = drawing.editingBlockRef ? undefined : changedInModel(drawing, actions)
    if (!ids) {
      this.renew()
      return
    }
    const { lastUpdate = '' } = drawing.attrs
    void this.inTurn(() => this.update(ids, lastUpdate))
  }

  private async update(ids: readonly string[], lastUpdate: string): Promise<void> {
    const { store, pathOf } = this.options
    const { stamp } = store
    // Another window may have given the picture up, or shows the drawing with other settings.
    if (!stamp?.lastUpdate || !this.isOwn(stamp)) this.isApplyCache = false
    // One that is ahead has done this already.
    if (!this.isApplyCache || !stamp?.lastUpdate || stamp.lastUpdate > lastUpdate) return
    const { written, scale } = stamp
    await updateCacheToIndexDB(this.drawing, this.drawingView, ids, { store, pathOf, scale })
    const hasItems = stamp.hasItems || ids.length > 0
    if (this.isApplyCache) this.updateDrawingInfo({ written, scale, lastUpdate, hasItems })
  }

  destroy(): void {
    this.disposers.clear()
    clearTimeout(this.waiting)
    this.writing?.abort()
    this.isStopped = true
    this.isApplyCache = false
  }
}
