import { tell, UserError } from '#common/program/notify.ts'
import { genLogFunc } from '#common/page/page.ts'
import { nextTurn } from '#common/slices.ts'
import type { KeyValueStore } from '#common/page/storage.ts'
import { type Change, toActions } from '#database/commit/records/changes.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import { withoutContent } from '#database/core/drawing/loading.ts'
import { withoutBareShapes } from '#database/core/objects/bareShapes.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { DbDrawing, type DrawingAttrs } from '#database/core/drawing/drawing.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { CacheRenderer } from '../cache/cacheRenderer.ts'
import { openPictureStore, type PictureStore } from '../cache/pictureStore.ts'
import type { CommandAttrs } from '../ports.ts'
import { centerOn } from '../view/camera.ts'
import { type LocalViewport, LocalViewports } from '../view/localViewports.ts'
import { DrawingEditor, type EditorOptions } from './drawingEditor.ts'
import type { DrawingApi, DrawingInformation, RemoteFont } from './loading/api.ts'
import { DrawingLoader, type LoaderOptions } from './loading/drawingLoader.ts'
import { CustomTypes } from './loading/customTypes.ts'
import { FontsAhead } from './loading/fontsAhead.ts'
import { FirstPicture } from './loading/firstPicture.ts'
import { mergeLocalDrawing } from './loading/offlineCopy.ts'
import { EditorSpaces } from './spaces.ts'
import { Matrix } from '#geometry/base/matrix.ts'

export interface Editor2dOptions extends EditorOptions {
  api: DrawingApi
  user: LoaderOptions['user']
  features: LoaderOptions['features']
  fileAddress: LoaderOptions['fileAddress']
  /** Where offline copies of drawings lie. */
  store: KeyValueStore
}

export interface OpenOptions {
  /** Only for comparing: the whole drawing is shown, and nothing is remembered. */
  inPreview?: boolean
}

/** Steps of opening, as the user sees them. */
const Progress = { asked: 1, fetched: 40, completed: 50, built: 70 } as const

/** Repeating these by accident would surprise. */
const neverRepeated = new Set(['undo', 'redo', 'editEntity', 'modifyTableCell', 'switchCommandBar'])

/** The editor of drawings that the server keeps. */
export class VelmoraEditor2d extends DrawingEditor {
  readonly loader: DrawingLoader
  private readonly store: KeyValueStore
  private readonly userId: string
  private spaces?: EditorSpaces
  /** The picture of the drawing that is kept on this machine. */
  cacheRenderer?: CacheRenderer
  /** From the first request until everything is on the screen. Until then the page is locked. */
  private opening = false
  private builtAt = 0
  /** Whether the user may change the drawing, as the server said when it was opened. */
  drawingCanEdit = true
  /** The version of the history that is shown; nothing in normal work. */
  versionId = ''
  /** Asked before a command runs; false stops it. */
  customIsAllowedCmd?: (cmdName: string, attrs: CommandAttrs) => boolean

  constructor(options: Editor2dOptions) {
    super(options)
    this.store = options.store
    this.userId = options.user.id
    this.loader = new DrawingLoader({
      api: options.api,
      user: options.user,
      features: options.features,
      fileAddress: options.fileAddress,
      classes: options.drawing.classes,
      announceSymbols: (found) => this.events.getSymbolIds.dispatch(found),
      createStandardStyles: (styles) => this.createStandardStyles(styles),
    })
    const { renderProgress, renderCompleted } = this.drawingView.scene
    this.disposers
      .add(
        renderProgress.addEventListener((share) => {
          if (this.opening)
            this.dispatchDrawingLoadingProgress({
              percentage: Progress.built + (99 - Progress.built) * share,
              isPictured: true,
            })
        }),
      )
      .add(renderCompleted.addEventListener(() => this.unLockUi()))
  }

  // ----- opening -----

  /** The drawing is on the screen: what covers it goes, and one can work in it. */
  private unLockUi(): void {
    if (this.opening) {
      this.dispatchDrawingLoadingProgress({ percentage: 100 })
      genLogFunc('render')(`render: ${Math.round(performance.now() - this.builtAt)} ms`)
    }
    this.opening = false
    this.drawing.cacheGeoIdMap = undefined
    this.events.drawingRenderCompleted.dispatch()
  }

  /** Opens a drawing by identifier, or one whose information is there already. */
  async initDrawing(
    input: string | DrawingInformation,
    versionId?: string,
    { inPreview = false }: OpenOptions = {},
  ): Promise<void> {
    const { drawing, loader } = this
    this.opening = true
    this.versionId = versionId ?? ''
    let picture: FirstPicture | undefined
    try {
      this.dispatchDrawingLoadingProgress({ percentage: Progress.asked })
      if (typeof input === 'string' && !inPreview) picture = this.showPicture(versionId || input, !versionId)
      // The browser takes a moment to open its database, which is looked into once the records are there.
      if (typeof input === 'string') void this.store.get(input)
      // Symbols bring texts, whose fonts have to be known.
      const fonts = this.initFonts()
      const ahead = new FontsAhead(drawing.fontStore, fonts)
      const look = (records: readonly ObjectAttrs[]) => {
        ahead.take(records)
        return picture?.take(records)
      }
      const fetched =
        typeof input === 'string'
          ? await loader.convertDrawingId(drawing, input, versionId, look)
          : structuredClone(input)
      if (typeof input !== 'string') await drawing.classes.need?.(new CustomTypes().takeAll(fetched).names)
      await fonts
      this.assertOpen()
      this.dispatchDrawingLoadingProgress({
        percentage: Progress.fetched,
        drawingName: fetched.drawing.name,
        projectName: fetched.project?.name,
        projectModules: fetched.project?.modules,
      })
      const info = inPreview ? fetched : await this.mergeLocalDrawing(fetched)
      // Whatever entities refer to has to be there before they are built.
      const naming = withoutBareShapes(info.drawing)
      await Promise.all([
        this.initSymbols(drawing, { ...info, drawing: naming }),
        this.initImages(drawing, naming, drawing.id ?? ''),
      ])
      this.assertOpen()
      this.dispatchDrawingLoadingProgress({ percentage: Progress.completed })
      await nextTurn()
      this.assertOpen()
      this.takeOwnAttrs(info.drawing)
      await drawing.fontStore?.updateDrawingFont?.(naming)
      await drawing.loadDrawing(info.drawing as DrawingAttrs, info.project, false, info.entityMatrixMap)
      this.assertOpen()
      if (drawing.mode === DrawingMode.read) drawing.lock = true
      this.systemSetting.mount(drawing)
      drawing.initDrawingWithStandards()
      await this.cacheRenderer?.onLoadData(drawing.attrs)
      // Looking for the first view takes its time.
      await nextTurn()
      this.assertOpen()
      picture?.settle()
      drawing.finished = true
      this.builtAt = performance.now()
      this.dispatchDrawingLoadingProgress({ percentage: Progress.built })
      this.initDrawingWithPreview(inPreview)
    } catch (error) {
      this.opening = false
      this.cacheRenderer?.clear()
      picture?.clear()
      this.dispatchDrawingLoadingProgress({ percentage: -1 })
      throw error
    }
  }

  /** The picture of the last visit, or else what can be drawn of the first records. */
  private showPicture(drawingId: string, isKept: boolean): FirstPicture | undefined {
    const store = isKept ? openPictureStore(drawingId) : undefined
    if (store && this.showKeptPicture(drawingId, store)) return undefined
    return new FirstPicture(this, drawingId, () => this.dispatchDrawingLoadingProgress({ isPictured: true }))
  }

  /** Answers whether there is one. */
  private showKeptPicture(drawingId: string, store: PictureStore): boolean {
    const renderer = new CacheRenderer(this, drawingId, {
      store,
      user: this.userId,
      pathOf: (address) => this.loader.pathOf(address),
      addressOf: (path) => this.loader.addressOf(path),
      shown: () => this.dispatchDrawingLoadingProgress({ isPictured: true }),
    })
    this.cacheRenderer = renderer
    void renderer.init()
    return renderer.canRenderCache
  }

  /** Until now the drawing knew its identifier only. */
  private takeOwnAttrs(record: ObjectAttrs): void {
    const { drawing } = this
    const lists = [...drawing.classes.drawingNameMap].map(([, key]) => key)
    drawing.replaceAttrs(withoutContent(record as DrawingAttrs, lists), true)
    drawing.setAttrsToOrigin()
  }

  /** The page may be left while a drawing is on its way. */
  private assertOpen(): void {
    if (this.destroyed) throw new UserError('tips.openDrawing.left')
  }

  /** Without the list texts are shown in the fonts that come with the program. */
  private async initFonts(): Promise<void> {
    const fonts = this.drawing.fontStore as { setRemoteFontList?(list: unknown[]): void } | undefined
    if (!fonts?.setRemoteFontList) return
    try {
      fonts.setRemoteFontList(await this.getRemoteFontList())
    } catch (error) {
      console.warn('There is no list of fonts', error)
    }
  }

  /** Styles that the drawing lacked are stored, so that everybody works with the same ones. */
  private createStandardStyles(styles: DbObject[]): void {
    const { drawing } = this
    if (drawing.mode === DrawingMode.read) return
    const changes = styles.map((object): Change => ({ action: 'create', object }))
    const commandName = 'createStandardStyles'
    queueOf(drawing)
      .commit({ changes, commandName, record: false, silent: true })
      .then(() => drawing.events.onCompleteCommit.dispatch(toActions(changes), commandName))
      .catch((error) => console.warn(error))
  }

  // ----- what others read of drawings -----

  /** Nothing when it can't be read; then whatever shows its loading ends. */
  async getDrawingInfoById(drawingId: string, versionId?: string): Promise<DrawingInformation | undefined> {
    try {
      return await this.loader.getDrawingInfoById(drawingId, versionId)
    } catch (error) {
      console.error(error)
      this.dispatchDrawingLoadingProgress({ percentage: -1 })
      return undefined
    }
  }
  getRemoteFontList(): Promise<RemoteFont[]> {
    return this.loader.getRemoteFontList()
  }
  /** The library symbols that a drawing record uses. */
  getSymbolIds(data: ObjectAttrs): string[] {
    return this.loader.getSymbolIds(data)
  }
  initSymbols(drawing: DbDrawing, data: DrawingInformation, symbolIds?: string[]): Promise<void> {
    return this.loader.initSymbols(drawing, data, symbolIds)
  }
  initImages(drawing: DbDrawing, data: ObjectAttrs, drawingId: string): Promise<void> {
    return this.loader.initImages(drawing, data, drawingId)
  }
  /** Adds what was drawn on this machine without the server. */
  mergeLocalDrawing(info: DrawingInformation): Promise<DrawingInformation> {
    return mergeLocalDrawing(info, this.store)
  }

  /** Opens another drawing beside this one, such as the version of a reference that is compared. */
  async createDrawing(
    drawingId: string,
    versionId?: string,
  ): Promise<{ drawing: DbDrawing; data: DrawingInformation } | undefined> {
    const data = await this.getDrawingInfoById(drawingId, versionId)
    if (!data) return undefined
    const { options, systemVariable } = this.drawing
    const { classes, createFontStore } = options
    const drawing = new DbDrawing(data.drawing as DrawingAttrs, data.project, {
      classes,
      createFontStore,
      ...this.loader.hooks,
    })
    drawing.updateAttrs((draft) => {
      draft.systemVariable = { ...draft.systemVariable, ...systemVariable }
    }, true)
    drawing.parentDrawing = this.drawing
    // Sorting the records of a large drawing has taken long enough.
    await nextTurn()
    await this.initSymbols(drawing, data)
    await drawing.fontStore?.updateDrawingFont?.(data.drawing, false)
    if (data.drawing.fontPath && drawing.fontStore) drawing.fontStore.fontPath = data.drawing.fontPath
    await drawing.loadInSlices(data.entityMatrixMap)
    const references = drawing.entities().filter((e) => e.typeName === ObjectNameEnum.ExternalReference)
    await drawing.externalReferenceManager?.loadData?.(references, { force: true })
    // Until now nobody knew how large they are.
    for (const reference of references) drawing.externalReferenceManager?.updateXrefCache?.(reference, drawing)
    return { drawing, data }
  }

  // ----- the first view -----

  initDrawingWithPreview(inPreview = false): void {
    const { drawing, drawingView: view } = this
    if (inPreview) {
      view.zoomExtent()
      return
    }
    const local = new LocalViewports(drawing.id ?? '')
    drawing.updateAttrs((draft) => {
      draft.activeId = local.activeId ?? undefined
    }, true)
    const last = local.currentViewport()
    const stored = drawing.viewports[0]?.attrs
    if (last || stored) {
      // The centre of a stored viewport is where it lies, not what it shows.
      this.readMatrix({ ...stored, center: undefined, ...last, twistAngle: stored?.twistAngle ?? 0 })
      this.events.initZoom.dispatch('backToLastView')
    } else {
      view.zoomExtent()
      this.events.initZoom.dispatch('ZoomToExt')
    }
    this.spaces = new EditorSpaces(this, local)
  }

  /** Shows a stored view. On a canvas of another size its middle stays in the middle. */
  readMatrix({ matrix, twistAngle = 0, center }: LocalViewport): void {
    const view = this.drawingView
    view.twistAngle = -twistAngle
    if (!matrix) view.zoomExtent(undefined, true)
    else view.setViewTransform(center ? centerOn(matrix, center, view.canvasSize) : Matrix.create(matrix))
  }

  /** -1 is the model. */
  switchToLayout(index: number): void {
    if (!this.drawingView.scene.isRedrawing) this.spaces?.switchTo(index)
  }

  // ----- commands -----

  /** False when the command is not allowed; otherwise what starting it answers. */
  override triggerCmd(cmdName: string, attrs: CommandAttrs = {}): any {
    if (this.opening || !this.isAllowedCmd(cmdName) || this.customIsAllowedCmd?.(cmdName, attrs) === false) {
      // Keys, grips and double clicks are there in every mode.
      if (!this.opening && this.drawingMode === DrawingMode.read && !this.isAllowedCmd(cmdName))
        tell('tips.onlyReading')
      return false
    }
    this.contextMenuController?.hide()
    if (attrs.isCache && !neverRepeated.has(cmdName)) this.cachePreCmd = { cmd: cmdName, attrs }
    this.drawingView.snapUtil.tempTrackActive = false
    this.drawing.events.onTempTrackStatusChange.dispatch(false)
    this.commands.giveWay()
    this.idlePointer.cancel()
    this.drawingView.hover?.end()
    try {
      return super.triggerCmd(cmdName, attrs)
    } catch (error) {
      console.error(`The command ${cmdName} failed to start`, error)
      return undefined
    } finally {
      this.events.activeCmdChanged.dispatch(this.activeCmdSpec)
    }
  }

  override destroy(): void {
    if (this.destroyed) return
    this.cacheRenderer?.destroy()
    this.spaces?.end()
    super.destroy()
  }
}
