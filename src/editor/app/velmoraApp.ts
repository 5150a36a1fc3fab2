import { Disposers } from '#common/disposers.ts'
import { nextTurn } from '#common/slices.ts'
import type { CommandEntry, CommandSpec, HotKeyRecord, ObjectClass, Registries } from '#common/feature.ts'
import type { ObjectClassManager } from '#common/program/classManager.ts'
import type { EventManager } from '#common/events.ts'
import type { FeatureToggle } from '#common/program/featureToggle.ts'
import type { MessageFormatter } from '#common/program/messages.ts'
import type { KeyValueStore } from '#common/page/storage.ts'
import { ApiService, type RestfulApiService } from '#database/api/apiService.ts'
import { DbDrawing, type DrawingOptions } from '#database/core/drawing/drawing.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DrawingCanvas } from '#render/canvas.ts'
import type { EditorOptions } from '../editor/drawingEditor.ts'
import type { DrawingInformation } from '../editor/loading/api.ts'
import { type OpenOptions, VelmoraEditor2d } from '../editor/velmoraEditor2d.ts'
import type { ContextMenuEntry } from '../contextMenu/entries.ts'
import { RecentCommands } from '../contextMenu/recentCommands.ts'
import type { CommandAttrs, DialogPort, DownloadPort, EditorServices, ExternalUIEntry } from '../ports.ts'
import type { RegularSetting } from '../settings/defaults.ts'
import type { GpuDrawingView } from '../view/gpuDrawingView.ts'
import { AppServices } from './appServices.ts'
import { AddressQueries, type QueryHandler } from './address.ts'
import { createAppEvents } from './appEvents.ts'
import type { SocketManager } from '#database/api/socketClient.ts'
import type { ComparisonApp } from './comparisonApp.ts'
import { Coediting } from './coediting.ts'
import { EventForwarding } from './eventForwarding.ts'
import { createContextMenu, handleClickContextMenu, removeContextMenu } from './generalMenu.ts'
import { LeftBarMenus, type MenuRegistration } from './menus.ts'
import { type Plugin, type PluginExternalData, Plugins } from './plugins.ts'
import { Registrations } from './registrations.ts'

export interface AppSetting {
  /** Others' changes come over a socket. */
  isUseWebSocket: boolean
  /** The page title follows the name of the drawing. */
  isChangeTitle: boolean
  cantAsyncUserSetting: boolean
  /** What the page has not needed so far is fetched too, before the connection may go. */
  fetchesAhead: boolean
  appUIVisibleConfig: {
    loadingView: boolean
    footerTools?: boolean
    versionHistory?: boolean
    download?: boolean
    drawingHelper?: { show?: boolean; helperItemConfig?: Record<string, unknown> }
    [part: string]: unknown
  }
  customHeaderLogo?: string
  /** Lists of layers have those of referenced drawings too. */
  showXrefLayers: boolean
  /** The online site with a sign-in page of its own. */
  officialHost: string
  /** People without an account may be let in to comment. */
  visitors?: boolean
  /** The name of the one whose members get the tool for batch processing. */
  batchProcessingOrganization?: string
  appDataConfig: Record<string, unknown>
  setAppDataConfig(data: Record<string, unknown>): void
}

/** Whoever embeds the page may change what a bar offers. */
export type BarHook = (config: any, mode: DrawingMode) => unknown

const defaultSetting = (): AppSetting => ({
  isUseWebSocket: true,
  isChangeTitle: true,
  cantAsyncUserSetting: false,
  fetchesAhead: true,
  appUIVisibleConfig: { loadingView: true },
  showXrefLayers: true,
  officialHost: '',
  appDataConfig: {},
  setAppDataConfig(data) {
    Object.assign(this.appDataConfig, data)
  },
})

/** Keeps an open drawing in step with the server, until it is ended. */
export interface DrawingLink {
  end(): void
}

export interface AppOptions {
  registries: Registries
  classes: ObjectClassManager
  intl: MessageFormatter
  apiService: RestfulApiService
  sockets: SocketManager
  user: { readonly id: string; readonly account: string; readonly organizationId?: string }
  features: Pick<FeatureToggle, 'isOpened'>
  fileAddress(path: string): string
  store: KeyValueStore
  services: EditorServices
  dialogs: DialogPort
  createCanvas(element: HTMLCanvasElement): DrawingCanvas
  /** One whose graphics were started before the program was there. */
  takeEarlyCanvas?(): HTMLCanvasElement | undefined
  createFontStore?: DrawingOptions['createFontStore']
  /** Before a drawing is fetched, and once it is built. */
  premount?(editor: VelmoraEditor2d): void
  mount?(editor: VelmoraEditor2d, firstMount: boolean): void
  /** From now on commits leave and others' changes come in. */
  connect?(editor: VelmoraEditor2d): Promise<DrawingLink>
}

type FurtherOptions = Pick<EditorOptions, 'setting' | 'interactive'>

export interface LoadOptions extends OpenOptions {
  /** What asked for the drawing, such as "version". */
  from?: string
  noLoadData?: boolean
  /** A record that is there already, in place of asking the server. */
  data?: DrawingInformation
  /** The editor that is open stays, covered by the new one. */
  beside?: boolean
}

declare module '#common/feature.ts' {
  interface FeatureHosts {
    app: VelmoraApp
    editor: VelmoraEditor2d
    entity: DbEntity
  }
  interface EditorParts {
    dialogs: DialogPort
    downloads: DownloadPort
  }
}

/** The one object through which pages, panels and plug-ins reach the editing core. */
export class VelmoraApp {
  readonly editors: VelmoraEditor2d[] = []
  private activeIndex = -1
  _canvasOwner?: HTMLElement
  _canvasEditor?: HTMLCanvasElement

  readonly events = createAppEvents()
  readonly intl: MessageFormatter
  readonly apiService: RestfulApiService
  readonly registries: Registries
  readonly appSetting = defaultSetting()
  readonly topbarSetting: { setTopbarConfig?: BarHook } = {}
  readonly footerbarSetting: { setFooterbarConfig?: BarHook } = {}
  readonly floatbarSetting: { setFloatbarConfig?: BarHook } = {}
  /** Basic settings that stand above those of the discipline when a user goes back to the defaults. */
  basicSystemSettingProxy?: { regular?: Partial<RegularSetting> }
  editorMode: DrawingMode = DrawingMode.edit
  /** While set, the read mode is not written into the page address. */
  isLockUrl = false
  /** Where the pictures of the site lie, such as those of hatch patterns. */
  imagePath = '/app/static/images'
  /** Whether others' changes are followed at all. */
  coeditEnabled = true
  /** Milliseconds that the server may keep silent before the session counts as lost; 0 doesn't watch. */
  sessionExpireTime = 0
  /** Came with the link to a shared drawing; for the sign-in page alone. */
  linkPassword?: string

  readonly plugins = new Plugins(this)
  readonly menus = new LeftBarMenus()
  readonly queries = new AddressQueries()
  readonly registrations = new Registrations(this)
  readonly dialogs: DialogPort
  /** Whoever saves files hands itself in. */
  downloads?: DownloadPort
  readonly recentCommands: RecentCommands
  /** Versions and references that are compared, once somebody has asked for it. */
  comparison?: ComparisonApp
  readonly coediting: Coediting
  readonly services = new AppServices(this)
  private readonly forwarding = new EventForwarding()
  /** What ties the page to its editors, by editor. */
  private readonly links = new Disposers()
  private readonly replayEvents = new Disposers()

  constructor(readonly options: AppOptions) {
    this.intl = options.intl
    this.apiService = options.apiService
    this.registries = options.registries
    this.dialogs = options.dialogs
    this.coediting = new Coediting(this, options.sockets)
    this.recentCommands = new RecentCommands(options.store)
    for (const model of options.registries.classes) this.registerModel(model)
    for (const model of options.registries.customClasses) this.registerModel(model, false)
  }

  get editor(): VelmoraEditor2d | undefined {
    return this.editors[this.activeIndex]
  }
  get drawing(): DbDrawing | undefined {
    return this.editor?.drawing
  }
  get drawingView(): GpuDrawingView | undefined {
    return this.editor?.drawingView
  }
  get _eventProxy(): EventForwarding['_eventProxy'] {
    return this.forwarding._eventProxy
  }
  get userId(): string {
    return this.options.user.id
  }
  get gateway(): string {
    return ApiService.gateway
  }

  startCoeditConnection(editor = this.editor): void {
    this.coediting.start(editor?.drawing)
  }
  stopCoeditConnection(): void {
    this.coediting.stop()
  }

  // ----- plug-ins, menus, registrations -----

  get pluginModelMap(): Plugins['pluginModelMap'] {
    return this.plugins.pluginModelMap
  }
  get pluginTriggerActionMap(): Plugins['pluginTriggerActionMap'] {
    return this.plugins.pluginTriggerActionMap
  }
  addPlugin(name: string, plugin: Plugin): void {
    this.plugins.add(name, plugin)
  }
  initPlugins(): void {
    this.plugins.init()
  }
  mountPlugins(editor: VelmoraEditor2d, externalData: PluginExternalData): PluginExternalData {
    return this.plugins.mount(editor, externalData)
  }
  registerMenu(registration: MenuRegistration): void {
    if (this.editorMode !== DrawingMode.read) this.menus.register(registration)
  }
  unregisterMenu(registration: Pick<MenuRegistration, 'data'>): void {
    this.menus.unregister(registration)
  }
  /** The disciplines of the left bar, and whether the user wants it simple. */
  getPluginModulesInfo(): { useds: string[]; simply: boolean; selected: string } {
    const regular = this.editor?.systemSetting.basicSystemSetting.regular
    return { ...this.menus.getPluginModulesInfo(regular), simply: regular?.isSimpleMode ?? false }
  }
  registerQuery(handler: QueryHandler): void {
    this.queries.register(handler)
  }
  /** For all drawings of the page, also those that are open. */
  registerCmd(name: string, cmd: CommandEntry['cmd'], spec: CommandSpec = { type: 'CUSTOM' }): void {
    this.registries.commands.add({ name, cmd, spec })
  }
  registerHotkey(record: HotKeyRecord, cmdName: string): void {
    this.registrations.registerHotkey(record, cmdName)
  }
  registerModel(model: ObjectClass, isBuiltIn = true): void {
    this.options.classes.registerModel(model, isBuiltIn)
  }
  registerCmdExternalUI(props: ExternalUIEntry, exclusive?: boolean): void {
    this.registrations.registerCmdExternalUI(props, exclusive)
  }
  unregisterCmdExternalUI(key: string): void {
    this.registrations.unregisterCmdExternalUI(key)
  }
  mountCmdExternalUI(): void {
    this.registrations.mountCmdExternalUI()
  }
  unmountCmdExternalUI(editor: VelmoraEditor2d): void {
    this.registrations.unmountCmdExternalUI(editor)
  }
  /** From now on the commands that can be repeated in the editor join those last used. */
  private mountReplayCmdEvent(editor: VelmoraEditor2d): void {
    this.replayEvents.override(editor, this.recentCommands.follow(editor))
  }
  unmountReplayCmdEvent(editor: VelmoraEditor2d): void {
    this.replayEvents.dispose(editor)
  }
  triggerCmd({ cmd, subType, attrs }: { cmd: string; subType?: string; attrs?: CommandAttrs }): any {
    return this.editor?.triggerCmd(cmd, subType === undefined ? attrs : { ...attrs, subType })
  }

  createContextMenu(mousePos: Point, entity?: DbEntity): Promise<void> {
    return createContextMenu(mousePos, this, entity)
  }
  removeContextMenu(editor: VelmoraEditor2d): void {
    removeContextMenu(this, editor)
  }
  handleClickContextMenu(chosen?: ContextMenuEntry, entity?: DbEntity): void {
    handleClickContextMenu(this, chosen, entity)
  }

  // ----- services for panels -----

  getUrlDrawingId(): string | undefined {
    return this.services.getUrlDrawingId()
  }
  removeQueryKey(key: string): void {
    this.services.removeQueryKey(key)
  }
  formatUrl(...input: Parameters<AppServices['formatUrl']>): void {
    this.services.formatUrl(...input)
  }
  changeEditorMode(...input: Parameters<AppServices['changeEditorMode']>): Promise<void> {
    return this.services.changeEditorMode(...input)
  }
  reloadDrawingVersion(...input: Parameters<AppServices['reloadDrawingVersion']>): Promise<void> {
    return this.services.reloadDrawingVersion(...input)
  }
  createDrawing(...input: Parameters<AppServices['createDrawing']>) {
    return this.services.createDrawing(...input)
  }
  createLayer(...input: Parameters<AppServices['createLayer']>) {
    return this.services.createLayer(...input)
  }
  createLayerGroup(ids: string[]) {
    return this.services.createLayerGroup(ids)
  }
  importDrawing(...input: Parameters<AppServices['importDrawing']>) {
    return this.services.importDrawing(...input)
  }
  exportDrawing(...input: Parameters<AppServices['exportDrawing']>) {
    return this.services.exportDrawing(...input)
  }
  getExternalExist(): Promise<boolean> {
    return this.services.getExternalExist()
  }
  startActuatingMacro(...input: Parameters<AppServices['startActuatingMacro']>) {
    return this.services.startActuatingMacro(...input)
  }
  diffDrawing(...input: Parameters<AppServices['diffDrawing']>): Promise<boolean> {
    return this.services.diffDrawing(...input)
  }
  deleteExtract(): void {
    this.services.deleteExtract()
  }
  get newBuildPlotSetting() {
    return this.services.newBuildPlotSetting
  }
  get updatePlotSetting() {
    return this.services.updatePlotSetting
  }

  // ----- canvases and editors -----

  getCanvasOwner(): HTMLElement | undefined {
    return this._canvasOwner
  }

  initCanvas(display = true): HTMLCanvasElement | undefined {
    const owner = this._canvasOwner
    if (!owner) return undefined
    const canvas = this.options.takeEarlyCanvas?.() ?? owner.ownerDocument.createElement('canvas')
    Object.assign(canvas.style, { position: 'absolute', inset: '0', width: '100%', height: '100%' })
    if (!display) {
      canvas.style.display = 'none'
      // It takes its size from the page, where it has none now.
      canvas.width = owner.clientWidth
      canvas.height = owner.clientHeight
    }
    canvas.addEventListener('contextmenu', (event) => event.preventDefault())
    owner.append(canvas)
    return canvas
  }

  uninitCanvas(canvas: HTMLCanvasElement): void {
    canvas.remove()
  }

  getEditorIndex(key: number | string): number {
    return typeof key === 'number' ? key : this.editors.findIndex((editor) => editor.id === key)
  }

  /** Makes an editor on a canvas; it is not the active one yet. */
  createEditor(
    element: HTMLCanvasElement,
    drawingId: string | undefined,
    { setting, interactive }: FurtherOptions = {},
  ): VelmoraEditor2d {
    const { classes, services, intl, createCanvas, createFontStore, user, features, store, fileAddress } = this.options
    const drawing = new DbDrawing({ id: drawingId }, null, {
      classes: classes as DrawingOptions['classes'],
      createFontStore,
      lineTypes: this.registries.lineTypes,
      unsentStore: store,
    })
    drawing.mode = this.editorMode
    return new VelmoraEditor2d({
      element,
      drawing,
      services,
      intl,
      createCanvas,
      setting,
      interactive,
      user,
      features,
      fileAddress,
      store,
      api: this.apiService,
    })
  }

  /** A further editor with an empty drawing of its own, in which panels show what they make. */
  initializeEditor(element: HTMLCanvasElement, setting?: EditorOptions['setting']): VelmoraEditor2d {
    const editor = this.createEditor(element, undefined, {
      setting: { commandBar: false, ...setting },
      interactive: false,
    })
    editor.enableCache = false
    editor.drawing.finished = true
    editor.drawingView.onResize()
    return editor
  }

  async switchEditor(key: number | string): Promise<VelmoraEditor2d | undefined> {
    const index = this.getEditorIndex(key)
    const next = this.editors[index]
    if (!next || index === this.activeIndex) return next
    this.unmountEditorEvent()
    this.activeIndex = index
    this.bindEditor(next)
    this.startCoeditConnection(next)
    this.events.activeEditorChanged.dispatch()
    return next
  }

  removeEditor(key: number | string): void {
    const index = this.getEditorIndex(key)
    const editor = this.editors[index]
    if (!editor) return
    const wasActive = index === this.activeIndex
    for (const event of Object.values(editor.drawingView.pageEvents)) event.removeAllEventListener()
    if (wasActive) {
      this.unmountEditorEvent()
      this.stopCoeditConnection()
    }
    this.unmountCmdExternalUI(editor)
    this.unmountReplayCmdEvent(editor)
    this.links.dispose(editor)
    editor.destroy()
    this.editors.splice(index, 1)
    this.uninitCanvas(editor.drawingView.canvasElement)
    if (this._canvasEditor === editor.drawingView.canvasElement) this._canvasEditor = undefined
    editor.events.unMounted.dispatch()
    if (wasActive) this.activeIndex = -1
    else if (index < this.activeIndex) this.activeIndex--
    if (wasActive) this.events.activeEditorChanged.dispatch()
  }

  /** Rights change, so the server is asked each time. */
  async canEdit(drawingId: string): Promise<boolean> {
    const { updateAuth } = await this.services.checkHasDrawingWriteAuthAndCache({
      drawingId,
      username: this.options.user.account,
    })
    return updateAuth
  }

  /** Opens a drawing in the page's editor. The editor that was there before goes. */
  async loadDrawing(
    drawingId: string,
    versionId?: string,
    { data, ...options }: LoadOptions = {},
    firstMount = true,
  ): Promise<VelmoraEditor2d | undefined> {
    if (options.noLoadData && this.editor) return this.mountAgain(this.editor, firstMount)
    if (this.editor && !options.beside) this.removeEditor(this.activeIndex)
    const element = this.initCanvas()
    if (!element) return undefined
    this._canvasEditor = element
    const asked = data ? Promise.resolve(false) : this.canEdit(drawingId)
    // Graphics take a moment to start, and so does the answer.
    const editor = this.createEditor(element, drawingId)
    const drop = () => {
      editor.destroy()
      this.uninitCanvas(element)
    }
    const canEdit = await asked.catch((error) => {
      drop()
      throw error
    })
    // Another drawing was asked for meanwhile.
    if (this._canvasEditor !== element) {
      drop()
      return undefined
    }
    // Somebody who may only look gets an editor that changes nothing.
    if (!canEdit) this.editorMode = DrawingMode.read
    editor.drawing.mode = this.editorMode
    editor.drawingCanEdit = canEdit
    this.editors.push(editor)
    this.mountCmdExternalUI()
    this.mountReplayCmdEvent(editor)
    await this.switchEditor(editor.id)
    this.options.premount?.(editor)
    editor.dispatchDrawingLoadingProgress(null)
    await editor.initDrawing(data ?? drawingId, versionId, options)
    this.options.mount?.(editor, firstMount)
    // The first slice of the picture follows at once, and takes its time.
    await nextTurn()
    if (editor.destroyed) return undefined
    editor.drawing.rerender()
    const link = await this.options.connect?.(editor)
    if (editor.destroyed) link?.end()
    else if (link) this.links.override(editor, () => link.end())
    if (!editor.destroyed) this.startCoeditConnection(editor)
    return editor
  }

  /** The open drawing stays as it is, and is shown in the present mode. */
  private mountAgain(editor: VelmoraEditor2d, firstMount: boolean): VelmoraEditor2d {
    const { drawing } = editor
    drawing.mode = this.editorMode
    drawing.lock = this.editorMode === DrawingMode.read
    drawing.finished = true
    this.options.mount?.(editor, firstMount)
    drawing.rerender()
    return editor
  }

  // ----- events of the active editor -----

  /**
   * Hands an event of the editor on, until another editor becomes the active one: to the event of that name, or to a
   * listener. Several listeners on one event need names of their own.
   */
  _bindEvent<A extends unknown[]>(
    targetEvent: EventManager<A>,
    eventKey: string,
    cacheKey: string | ((...payload: A) => void) = eventKey,
    eventCallback?: (...payload: A) => void,
  ): void {
    const events = this.events as Record<string, EventManager<any> | undefined>
    const listener =
      eventCallback ??
      (typeof cacheKey === 'function' ? cacheKey : (...payload: A) => events[eventKey]?.dispatch(...payload))
    this.forwarding.bind(targetEvent, typeof cacheKey === 'string' ? cacheKey : eventKey, listener)
  }

  unmountEditorEvent(): void {
    this.forwarding.end()
  }

  private bindEditor(editor: VelmoraEditor2d): void {
    const { drawing, drawingView } = editor
    this._bindEvent(drawing.operationHistory.onChanged, 'historyChanged')
    this._bindEvent(drawing.events.drawingRenderError, 'drawingRenderError')
    this._bindEvent(queueOf(drawing).outOfStep, 'drawingOutOfStep')
    this._bindEvent(drawingView.events.onDoubleClick, 'drawingViewDbClick')
    this._bindEvent(drawingView.viewEvents.canvasTransformChanged, 'canvasTransformChanged')
    this._bindEvent(editor.events.drawingLoadingProgress, 'drawingLoadingProgress')
    this._bindEvent(editor.events.drawingRenderCompleted, 'drawingRenderCompleted')
    this._bindEvent(editor.events.cacheRenderCompleted, 'cacheRenderCompleted')
    this._bindEvent(editor.events.systemSettingChanged, 'editorSystemSettingChanged')
    this._bindEvent(editor.events.getSymbolIds, 'editorGetSymbolIds')
    this._bindEvent(editor.events.activeCmdChanged, 'activeCmdChanged')
    this._bindEvent(editor.events.activeLayoutChanged, 'activeLayoutChanged')
    this._bindEvent(editor.events.onTriggerContextMenu, 'onTriggerContextMenu')
    this._bindEvent(editor.events.macroStatusChanged, 'macroStatusChanged')
  }

  destroy(): void {
    while (this.editors.length) this.removeEditor(0)
  }
}
