import { Disposers } from '#common/disposers.ts'
import type { CommandEntry, CommandSpec, EditorParts, Host } from '#common/feature.ts'
import { createCid } from '#common/ids.ts'
import { LARGE_REPLAY_SIZE } from '#common/limits.ts'
import type { MessageFormatter } from '#common/program/messages.ts'
import { tell } from '#common/program/notify.ts'
import type { CommitResult, QueueState } from '#database/commit/sending/queue.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DrawingMode } from '#database/core/objects/enums.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { DrawingCanvas } from '#render/canvas.ts'
import type {
  AuthorizationService,
  CommandAttrs,
  ContextMenuPort,
  EditorServices,
  ExternalUIEntry,
  IdlePointer,
  LayoutMenuPort,
  MacroPort,
  RunningCommand,
} from '../ports.ts'
import { CustomRightClickType, type RegularSetting, type SettingType } from '../settings/defaults.ts'
import { SystemSetting } from '../settings/systemSetting.ts'
import { GpuDrawingView } from '../view/gpuDrawingView.ts'
import { type CommandConfig, EditorCommands } from './commands.ts'
import { type ActiveCmdSpec, createEditorEvents, type ProgressRecord } from './events.ts'
import { ExternalUIs } from './externalUI.ts'
import { type InfoBoxLike, initializeInfoBox } from './infoBox.ts'
import { EditorMacros } from './macros.ts'
import { LoadingProgress } from './progress.ts'

export interface EditorOptions {
  element: HTMLCanvasElement
  drawing: DbDrawing
  services: EditorServices
  intl: MessageFormatter
  createCanvas(element: HTMLCanvasElement): DrawingCanvas
  /** Basic settings that stand above the defaults. */
  setting?: Partial<RegularSetting>
  interactive?: boolean
}

/** Milliseconds in which the page can show that a large change is on its way. */
const NOTICE_TIME = 30

type Related = DbEntity & { rerenderRelateEntities?(): DbEntity[] | undefined }

/** While the server can't be reached, commits wait. */
const awayStates = new Set<QueueState | undefined>(['noAnswer', 'signIn'])

/** What features hang on it, such as widgets over the canvas. */
export interface DrawingEditor extends Partial<EditorParts> {}

/** One open drawing with its view, and whatever acts on it. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: every part is optional
export class DrawingEditor {
  readonly id = createCid()
  readonly drawing: DbDrawing
  readonly drawingView: GpuDrawingView
  readonly intl: MessageFormatter
  readonly services: EditorServices
  readonly events = createEditorEvents()
  readonly systemSetting: SystemSetting
  readonly authorizationSetting: AuthorizationService
  readonly hotKeySetting: Host<'hotKeys'>
  readonly inputViewController: Host<'input'>
  readonly idlePointer: IdlePointer
  readonly commands: EditorCommands
  readonly macros: EditorMacros
  private readonly externalUIs = new ExternalUIs()
  private readonly progress = new LoadingProgress(this.events.drawingLoadingProgress)
  protected readonly disposers = new Disposers()

  /** Commands that are switched off for the moment. */
  readonly disableCmd = new Set<string>()
  isContextMenuActive = false
  macroMode = false
  /** An editor that only compares drawings keeps no picture of them. */
  enableCache = true
  infoBox?: InfoBoxLike
  hoverInformationBox?: { hideEl(): void }
  /** The compass over the drawing. */
  viewcube?: { readonly isShow: boolean; toggle(): void }
  contextMenuController?: ContextMenuPort
  layoutContextMenuView?: LayoutMenuPort
  /** The command that can be repeated, with the attributes of its start. */
  cachePreCmd?: { cmd: string; attrs: CommandAttrs }
  destroyed = false

  constructor(options: EditorOptions) {
    const { services, drawing, intl } = options
    this.services = services
    this.drawing = drawing
    this.intl = intl
    this.systemSetting = new SystemSetting(this, options.setting)
    this.authorizationSetting = services.createAuthorization(this)
    this.hotKeySetting = services.createHotKeys(this) as Host<'hotKeys'>
    this.commands = new EditorCommands(this, () => this.events.activeCmdChanged.dispatch(this.activeCmdSpec))
    this.macros = new EditorMacros(this)
    // The view reads the settings, the input views stand on the view.
    this.drawingView = new GpuDrawingView({ ...options, editor: this })
    this.inputViewController = services.createInput(this) as Host<'input'>
    this.idlePointer = services.createIdlePointer(this)
    drawing.operationHistory.titleOf = (commandName) => {
      const id = this.getCommandIntlId(commandName)
      return id ? intl.formatMessage({ id }) : commandName
    }
    this.disposers
      .add(this.commands.end)
      .add(initializeInfoBox(this))
      .add(
        this.events.systemSettingChanged.addEventListener(() => {
          this.drawingView.updateCursor()
          this.drawingView.rerender()
        }),
      )
  }

  get project(): DbDrawing['project'] {
    return this.drawing.project
  }
  get drawingMode(): DrawingMode {
    return this.drawing.mode
  }

  // ----- commands -----

  get activeCmd(): RunningCommand | undefined {
    return this.commands.active
  }
  get activeCmdSpec(): ActiveCmdSpec | undefined {
    return this.commands.activeSpec
  }
  get hasActiveCmd(): boolean {
    return this.commands.active !== undefined
  }
  get commandCount(): number {
    return this.commands.count
  }

  getCmd(cmdName: string, subType?: string, ignoreSubType?: boolean): CommandEntry | undefined {
    return this.commands.get(cmdName, subType, ignoreSubType)
  }
  isAllowedCmd(cmdName: string, subType?: string): boolean {
    return !this.disableCmd.has(cmdName) && this.getCmd(cmdName, subType) !== undefined
  }
  registerCmd(name: string, cmd: CommandEntry['cmd'], spec?: CommandSpec): void {
    this.services.commands.add({ name, cmd, spec })
  }
  unregisterCmd(name: string): void {
    this.services.commands.remove(name)
  }
  setAllRegisterPluginCmdKeys(pluginName: string, keys: string[]): void {
    this.commands.setPluginCmdKeys(pluginName, keys)
  }
  getCommandIntlId(commandName: string): string | undefined {
    return this.commands.getIntlId(commandName)
  }
  loadConfig(config: CommandConfig, skipEvent?: boolean): void {
    this.commands.loadConfig(config, skipEvent)
  }

  triggerCmd(cmdName: string, attrs: CommandAttrs = {}): any {
    // Whoever starts it, such as a macro, means the drawing as it will be.
    this.drawing.longSteps.finish()
    return this.commands.start(cmdName, attrs)
  }
  cancelCmd(_force?: boolean): void {
    this.commands.cancel()
  }

  /** Whether Enter, Space or a right click may start the last command again. */
  canReplayCmd(event: KeyboardEvent | MouseEvent): boolean {
    if (this.hasActiveCmd || this.isContextMenuActive || !this.cachePreCmd) return false
    const { customRightClick } = this.systemSetting.basicSystemSetting.regular
    return 'key' in event || customRightClick === CustomRightClickType.REPEAT_COMMAND
  }
  replayCmd(): void {
    const last = this.cachePreCmd
    if (last) this.triggerCmd(last.cmd, last.attrs)
  }

  pressKeyEsc(): void {
    const running = this.activeCmd
    if (running?.pressKeyEsc) running.pressKeyEsc()
    else this.cancelCmd()
  }

  registerCmdExternalUI(props: ExternalUIEntry, exclusive?: boolean): void {
    this.externalUIs.register(props, exclusive)
  }
  /** Disciplines call it by this spelling. */
  unregisterCmdEternalUI(cmdName: string, key?: string): void {
    this.externalUIs.unregister(cmdName, key)
  }
  getExternalUI(cmdName: string): ExternalUIEntry[] {
    return this.externalUIs.list(cmdName)
  }

  // ----- undo and redo -----

  /** `skipCmd` is set by a running command that has stepped back itself and wants the last commit undone as well. */
  async undo(skipCmd = false): Promise<unknown> {
    if (!skipCmd) this.macros.command('undo')
    if (!skipCmd && this.activeCmd?.undo) return this.activeCmd.undo()
    if (this.hasActiveCmd || !this.commands.has('undo')) return this.commitUndo()
    return this.triggerCmd('undo', { isCache: true })
  }

  async redo(skipCmd = false): Promise<unknown> {
    if (!skipCmd) this.macros.command('redo')
    if (!skipCmd && this.activeCmd?.redo) return this.activeCmd.redo()
    if (this.commands.has('redo')) return this.triggerCmd('redo')
    this.cancelCmd()
    return this.commitRedo()
  }

  async commitUndo(callback?: () => void): Promise<boolean> {
    const done = await this.replay('undo')
    if (done) callback?.()
    return done
  }

  async commitRedo(callback?: () => void): Promise<boolean> {
    const done = await this.replay('redo')
    if (done) callback?.()
    return done
  }

  private async replay(kind: 'undo' | 'redo'): Promise<boolean> {
    const { operationHistory: history, transactionQueue: queue } = this.drawing
    // Presses without an effect would all take place at once when the server is back.
    if (awayStates.has(queue?.state) && !history.isLocalNext(kind)) {
      tell('tips.commit.noUndo', {}, 'warning')
      return false
    }
    if (kind === 'undo' && !history.canUndo && history.hasOutlived) tell('tips.commit.noEarlier', {}, 'warning')
    let name = ''
    const commit = (patches: Patch[], commandName: string) => {
      name = commandName
      return this.commitPatches(patches, `${kind}-${commandName}`)
    }
    const overtaken = () => tell('tips.commit.undoOvertaken', {}, 'warning')
    const done = await (kind === 'undo' ? history.undo(commit, overtaken) : history.redo(commit))
    if (!done) return false
    const commandId = this.getCommandIntlId(name)
    const texts = [`menu.${kind}`, ...(commandId ? [commandId] : [])].map((id) => this.intl.formatMessage({ id }))
    const text = texts.join(' ')
    // The answer may come when the next command asks for something already.
    if (this.hasActiveCmd) this.inputViewController.addHistroy(text)
    else this.inputViewController.updateCommandLineContent(text)
    return true
  }

  /** Takes the last step back in this window; the server keeps it. */
  async localUndo(undoLastAction?: boolean): Promise<boolean> {
    this.cancelCmd()
    return this.drawing.operationHistory.localUndo(
      (patches) => this.commitPatches(patches, 'undo', true),
      undoLastAction,
    )
  }

  /** Answers what the replay has changed: the history takes it back as it was then. */
  async commitPatches(patches: Patch[], commandName: string, localOnly?: boolean): Promise<CommitResult> {
    const transaction = new BatchRequestTransaction(this.drawing, this.drawingView)
    const { onCommitDataLoading } = this.drawing.events
    if (patches.length > LARGE_REPLAY_SIZE) {
      onCommitDataLoading.dispatch({ isShow: true })
      await new Promise((resolve) => setTimeout(resolve, NOTICE_TIME))
    }
    try {
      return await transaction.commitPatches(patches, commandName, localOnly, () => this.showRelated(patches))
    } finally {
      onCommitDataLoading.dispatch({ isShow: false })
    }
  }

  /** Pipes that cross a changed one look different too. */
  private showRelated(patches: readonly Patch[]): void {
    const { drawing } = this
    const related = new Set<DbEntity>()
    for (const { payload } of patches) {
      const object = payload.id ? drawing.getObject(payload.id) : undefined
      // Settings see to it themselves, whoever changes them.
      if (!(object instanceof DbEntity)) continue
      for (const entity of (object as Related).rerenderRelateEntities?.() ?? []) related.add(entity)
    }
    if (related.size) drawing.updateEntity([...related])
  }

  // ----- settings, macros, progress -----

  switchActiveByType(type: SettingType, value?: boolean): void {
    this.systemSetting.switchActive(type, value)
  }

  /** Title blocks draw the grid at the spacing of the settings. */
  updateFrameGrid(): void {
    const { x, y } = this.systemSetting.snapSetting.grid.gridSpace
    this.drawing.config.gridSpace = { x, y }
    const frames = this.drawing.entities().filter((entity) => entity.typeName === 'frame') as DbEntity[]
    if (frames.length) this.drawing.updateEntity(frames)
  }

  get macroService(): MacroPort | undefined {
    return this.macros.service
  }
  get macroRecorder(): MacroPort['recorder'] | undefined {
    return this.macros.recorder
  }
  recordMacro(): MacroPort {
    return this.macros.record()
  }
  runMacro(): MacroPort {
    return this.macros.run()
  }
  cleanMacro(): void {
    this.macros.clean()
  }
  recordMacroOption(name: string): void {
    this.macros.option(name)
  }

  dispatchDrawingLoadingProgress(value: Partial<ProgressRecord> | null): void {
    this.progress.dispatch(value)
  }

  destroy(): void {
    if (this.destroyed) return
    this.destroyed = true
    this.cancelCmd(true)
    this.disposers.clear()
    this.inputViewController.destroy?.()
    this.drawingView.destroy()
  }
}
