/*
 * Gives panels one object through which they change the page address, the mode and the open
 * drawing. Calls are mostly handed on to the page address functions, the drawing services or the
 * app, with the active editor, user and server filled in at the moment of the call. A change of
 * mode goes through the rights and the status of the drawing before it reaches the address.
 * Reloading holds the address locked on the app while it runs, and the comparison loads its second
 * drawing into an editor of its own that lives only for that call.
 */
import { readFileAsText } from '#common/page/page.ts'
import { toJSON } from '#common/objects.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import type { WriteAuth } from '#common/protocol/records.ts'
import type { DrawingEditor } from '../editor/drawingEditor.ts'
import type { DrawingInformation } from '../editor/loading/api.ts'
import { PendingAnswers } from '../editor/loading/pendingAnswers.ts'
import type { MacroPort } from '../ports.ts'
import { compareDrawing, comparedEntities } from '#database/entities/block/compare.ts'
import * as services from './drawingServices.ts'
import { addressForMode, getUrlDrawingId, removeQueryKey, showAddress } from './pageAddress.ts'
import type { VelmoraApp } from './velmoraApp.ts'

/**
 * Each field is part of the key under which checkHasDrawingWriteAuthAndCache shares a question. A
 * field added here must be added there too, or different questions would get one answer.
 */
interface WriteAuthQuery {
  drawingId: string
  groupId?: string
  ownerId?: string
  projectId?: string
  username?: string
}

/** Operations on the page address, the mode and the active drawing for panels that don't know the editor. */
export class AppServices {
  private readonly writeAuths = new PendingAnswers<WriteAuth['data']>()

  constructor(
    private readonly app: VelmoraApp,
    private readonly page: Window = globalThis.window,
  ) {}

  // ----- address and mode -----

  getUrlDrawingId(): string | undefined {
    // The bare name is the imported function, not this method, so there is no recursion.
    return getUrlDrawingId(this.page.location.href)
  }
  removeQueryKey(key: string): void {
    removeQueryKey(this.page, key)
  }
  /**
   * The defaults are read anew at each call: the mode of the active editor, else that of the app,
   * and the lock that reloadDrawingVersion sets while it loads.
   */
  formatUrl(
    mode: DrawingMode = this.app.editor?.drawingMode ?? this.app.editorMode,
    ignoreJump = false,
    isLockUrl = this.app.isLockUrl,
  ): void {
    showAddress(this.page, addressForMode(this.page.location.href, mode, isLockUrl), ignoreJump)
  }

  async changeEditorMode(mode: DrawingMode, ignoreJump = false): Promise<void> {
    const { app } = this
    const { editor } = app
    if (!editor?.drawing.id) return
    // Staying in the same mode always passes true for `ignoreJump`. Going from read to edit passes
    // false even if the caller asked for true; going from edit to read passes on what the caller
    // said.
    const isSame = editor.drawingMode === mode
    if (!isSame && mode === DrawingMode.edit && !(await this.canBeEdited(editor.drawing.id, editor.drawing.attrs)))
      this.alert('noun.drawingCannotBeEdit')
    // Everything that a mode allows is decided when the page loads.
    else this.formatUrl(mode, isSame || (mode !== DrawingMode.edit && ignoreJump))
  }

  /**
   * Asks for the right first, so that nobody without it changes the status on the server. An
   * imported drawing must then be marked as loaded, and any other answer, or none, counts as a
   * refusal.
   */
  private async canBeEdited(drawingId: string, { status }: ObjectAttrs): Promise<boolean> {
    const { app } = this
    if (!(await app.canEdit(drawingId))) return false
    if (status !== 'imported') return true
    return (await app.apiService.setDrawingStatusWithLoaded(drawingId))?.status === 'loaded'
  }

  /** Rights change, so that only the question that is on its way is shared. */
  checkHasDrawingWriteAuthAndCache(query: WriteAuthQuery): Promise<WriteAuth['data']> {
    const { drawingId, groupId, ownerId, projectId, username } = query
    // Missing fields leave their place empty, which keeps the positions apart: owner 'u1' gives
    // 'd1--u1--', while group 'u1' gives 'd1-u1---'.
    const key = [drawingId, groupId, ownerId, projectId, username].join('-')
    return this.writeAuths.ask(key, () => this.app.apiService.checkHasDrawingWriteAuth(query))
  }

  private alert(messageId: string): void {
    const { dialogs, intl } = this.app
    const [title, message] = ['tips.warning', messageId].map((id) => intl.formatMessage(id))
    dialogs.showDialog('alert-dialog', { title, message, timeout: -1 })
  }

  /** Loads the drawing of the address, or a version of it, in place of the open one. */
  async reloadDrawingVersion(
    versionDrawingId?: string,
    isEdit = false,
    firstMount = true,
    from = 'version',
    noLoadData = false,
  ): Promise<void> {
    const { app } = this
    app.editorMode = isEdit ? DrawingMode.edit : DrawingMode.read
    const { drawing, editor } = app
    if (!drawing || !editor) return
    // The version asked for comes first, then the address, then the open drawing. An empty string
    // falls through like a missing one.
    const drawingId = versionDrawingId || this.getUrlDrawingId() || drawing.id
    if (!drawingId) return
    // Requests of the open drawing are awaited before it is marked as unfinished and replaced.
    // Coediting.start takes no drawing in that state.
    await queueOf(drawing).settle()
    drawing.finished = false
    // Lowered in `finally`, so a load that fails can't leave the address locked for later calls of
    // formatUrl.
    app.isLockUrl = true
    try {
      const next = await app.loadDrawing(drawingId, undefined, { from, noLoadData }, firstMount)
      next?.systemSetting.updateLocalStorage()
    } finally {
      app.isLockUrl = false
    }
  }

  // ----- drawings, layers, files -----

  createDrawing(drawingAttrs: ObjectAttrs = {}, layerAttrs: ObjectAttrs = {}, owner = this.app.userId) {
    return services.createDrawing(this.app.apiService, drawingAttrs, layerAttrs, owner)
  }
  async createLayer(attrs: ObjectAttrs = {}, editor = this.app.editor, commandName = '') {
    return editor && services.createLayer(editor, attrs, commandName)
  }
  async createLayerGroup(ids: string[]) {
    return this.app.editor && services.createLayerGroup(this.app.editor, ids)
  }
  /**
   * `timeout` is the pause between two questions about the progress, not a limit for the whole
   * import.
   */
  importDrawing(
    file: Blob,
    options: services.ImportOptions = { identify: true, transform: true },
    userId = this.app.userId,
    timeout = 2000,
  ): Promise<string | false> {
    return services.importDrawing(this.app.apiService, file, options, userId, timeout)
  }
  async exportDrawing(input: services.ExportInput) {
    const { drawing, apiService, downloads } = this.app
    // The service takes the identifier for granted, so a drawing without one must be stopped here.
    return drawing?.id ? services.exportDrawing(apiService, drawing, input, downloads) : undefined
  }
  async getExternalExist(): Promise<boolean> {
    return services.getExternalExist(this.app.drawing)
  }
  /**
   * Destroys the definitions behind the selected blocks rather than the references themselves;
   * several references to one definition yield one id.
   */
  deleteExtract(): void {
    const { drawing, editor } = this.app
    if (drawing?.selectSet.getSelectNum())
      editor?.triggerCmd('destroy', { entityIds: services.selectedDefinitions(drawing) })
  }
  newBuildPlotSetting = (editor: DrawingEditor, attrs: ObjectAttrs): Promise<DbObject | null> =>
    services.newBuildPlotSetting(editor, attrs)
  updatePlotSetting = (editor: DrawingEditor, plotSetting: DbObject): Promise<DbObject> =>
    services.updatePlotSetting(editor, plotSetting)

  // ----- macros and comparison -----

  async startActuatingMacro(input: File | string, autoStart = false): Promise<MacroPort | undefined> {
    // The listener is added before the load, so that status changes during loading are passed on
    // too. Without an editor every step is skipped and nothing is returned.
    const service = this.app.editor?.runMacro()
    service?.events.statusChanged.addEventListener((status, params) =>
      this.app.events.macroStatusChanged.dispatch({ type: 'actuator', status, params }),
    )
    await service?.load(input, autoStart)
    return service
  }

  /** True when the open drawing has nothing in common with the other one. */
  async diffDrawing(input: File | string | ObjectAttrs, editor = this.app.editor): Promise<boolean> {
    const { app } = this
    // A file that holds no drawing fails; nothing is said of what it has in common with this one.
    const text = input instanceof Blob ? (JSON.parse(await readFileAsText(input)) as ObjectAttrs) : input
    const drawing = typeof text === 'string' ? toJSON<ObjectAttrs>(text, {}) : text
    const element = app.initCanvas(false)
    // A record without an id is loaded under that of the open drawing.
    const id = drawing.id ?? editor?.drawing.id
    if (!editor || !element || !id) return false
    const other = app.createEditor(element, id, { setting: { commandBar: false }, interactive: false })
    try {
      // Set before initDrawing, so that the load already runs under these settings.
      other.enableCache = false
      other.drawing.mode = DrawingMode.read
      other.drawingView.inPreview = true
      // The matrices travel beside the record, not inside it, so they are taken out first.
      const { matrices, ...record } = drawing
      const info: DrawingInformation = { drawing: { ...record, id }, entityMatrixMap: matrices }
      await other.initDrawing(info, undefined, { inPreview: true })
      // True only if the entities without a match are as many as all that are compared: 12 of 12
      // gives true, 11 of 12 false.
      return compareDrawing(editor.drawing, other.drawing).length === comparedEntities(editor.drawing).length
    } finally {
      // Runs after a failed load as well. The editor goes before the canvas element that it draws
      // on.
      other.destroy()
      app.uninitCanvas(element)
    }
  }
}
