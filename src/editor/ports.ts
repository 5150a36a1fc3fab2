import type { CommandTable } from '#common/program/commandTable.ts'
import type { CommandEntry, CommandSpec, InputsOf } from '#common/feature.ts'
import type { EventManager } from '#common/events.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'

/**
 * What the editor and its view need of the command framework, and nothing else. The framework hands itself in as
 * `EditorServices` when an editor is made, so that both can be read, built and tested apart.
 */

export type CommandAttrs = Record<string, any> & { subType?: string; isCache?: boolean }

export interface RunningCommand {
  /** While true, the wheel may zoom in but not out. */
  activeState: boolean
  /** False for commands that use Shift for something of their own, such as trim and extend. */
  pressShiftToSwitchOrtho?: boolean
  /** False while it asks for something else than entities. */
  readonly isPicking?: boolean
  /** An object hangs on the pointer, right where a prompt would stand. */
  readonly isHolding?: boolean
  /** While its code is on its way: done when it runs. */
  readonly arrived?: Promise<void>
  attrs: CommandAttrs
  /** Dispatched when the command has ended by itself; the editor then forgets it. */
  readonly endEvent?: EventManager
  execute(): void | Promise<unknown>
  cancel(): void
  /** Nothing, unless what was clicked has to wait for something: then the next command begins when that is done. */
  giveWay?(): Promise<void> | undefined
  /** The page is about to go: what was drawn or written so far ends the command. */
  leave?(): void
  undo?(): void
  redo?(): void
  /** Without it Esc cancels the command. */
  pressKeyEsc?(): void
  /** Pointer and key events go to the running command first; true when it used the event. */
  onKeyDown?(event: KeyboardEvent): boolean
  /** Takes a key that was pressed before it ran, where it writes by itself. */
  takesKey?(event: KeyboardEvent): boolean
}

export type CommandClass = new (editor: any, attrs: CommandAttrs) => RunningCommand

/** What a panel is told of the command that asks for it; steps of the command add what they need. */
export interface ExternalUIAttrs {
  view: any
  drawing: any
  editor: any
  attrs?: CommandAttrs
  [key: string]: any
}

/** "apply" takes the data and keeps the panel open, "confirm" takes them and finishes. */
export type ExternalResult = 'apply' | 'confirm' | 'cancel' | 'closed'

export type ExternalCheck = boolean | { skipUI?: boolean; cancelCmd?: boolean } | undefined

/** A panel or dialog that takes part in a command. */
export interface CommandExternalInterface {
  /** Whether the attributes are enough to start without the panel. */
  checkAttrs?(uiAttrs: ExternalUIAttrs): ExternalCheck | Promise<ExternalCheck>
  showModal?(uiAttrs: ExternalUIAttrs, changedEvent: (data: any, result: ExternalResult) => void): unknown
  /** Without a key everything that it shows. */
  hideModal?(modalName?: string): void
  onCleanup?(): void
  onCancel?(): void
  onEnd?(data?: unknown): void
  /** True when the key only closed something of the panel, and the command goes on. */
  onEsc?(): unknown
  /** True when it has taken a key that was pressed before it was there. */
  onEarlyKey?(event: KeyboardEvent): boolean
}

export interface ExternalUIEntry {
  cmd: string
  key?: string
  order?: number
  isExternalCmd?(cmdName: string, attrs: CommandAttrs): boolean
  externalUI: CommandExternalInterface
}

export interface SnapAnswer {
  /** The snapped point, or the pointer position when nothing snaps. */
  snapPos: Point
  minDist?: number
  model?: DbEntity
  kind?: string
  [key: string]: unknown
}

export interface SnapService {
  tempTrackActive: boolean
  snapModel?: DbEntity
  getPos(pos: Point, scale: number, options?: SnapOptions, actionType?: string): SnapAnswer
  cleanupAllSnapStatus(): void
}

export interface SnapOptions {
  startPos?: Point[]
  excluded?: DbEntity[]
  /** False leaves out the fixed directions from the last point. */
  isUsePolar?: boolean
  /** False where a corner is wanted, and no direction. */
  isUseOrtho?: boolean
  /** A place on the curve under the pointer is wanted: its centre is none, and no direction counts. */
  isOnCurve?: boolean
  [key: string]: unknown
}

export interface SelectService {
  setFetchEntitiesMode(mode: string): this
  getEntityByPos(
    pos: Point,
    transform?: MatrixRecord,
    excluded?: DbEntity[],
    typeNames?: string[],
    filter?: (e: DbEntity) => boolean,
  ): DbEntity | undefined
  getEntityWithBorder(pos: Point, options?: { width?: number; scale?: number }): DbEntity | undefined
}

export interface CoordinateService {
  readonly currentUCS?: unknown
  /** Nothing on paper, whatever is in use in the model. */
  readonly ucsHere?: unknown
  /** Radians. */
  readonly currentAngle: number
  /** Degrees. */
  readonly currentRotate: number
  applyToPoint(point: Point, to: 'WCS' | 'UCS'): Point
  getWCSPoint(point: Point): Point
}

export interface InputService {
  updateCommandLineContent(text: string): void
  /** Says something without taking the place of the prompt. */
  addHistroy(text: string): void
  clearAcquireInput(): void
  hideDynamicInput(): void
  showDynamicInput(): void
  dynamicInput(): boolean
  getDynamicMessage(): string
  inputBlur(): void
  setAsBackgroundColor(value: string): void
  /** Writes into the field that takes typing. */
  setEdgesTextInput?(text: string, isProgram?: boolean): void
  readonly events?: { readonly onTyped: EventManager }
}

export interface HotKeyService {
  /** A plain flag that dialogs write. */
  canProcessKeyInput: boolean
  readonly currentHotkey?: { commandName: string }
  register(record: Record<string, unknown>): void
  removeRegisteredCommands(): void
  /** Short names of commands that the present mode doesn't allow. */
  refuse?(codes: readonly string[]): void
}

export interface AuthorizationService {
  /** Other commands are allowed now. */
  readonly configChanged?: EventManager
  loadConfig(config: { allowedCommands: string[] }, commandNames: string[], skipEvent?: boolean): void
  filterCommand(cmdName: string, subType?: string, ignoreSubType?: boolean): boolean
}

export interface MacroPort {
  readonly recorder: { recordAction(action: { type: string; name: string; attrs?: unknown }): void }
  readonly events: { statusChanged: EventManager<[status: string, params?: unknown]> }
  record(): void
  load(input: File | string, autoStart?: boolean): Promise<void>
  destroy?(): void
}

/** The box of clickable entries over the canvas. */
export interface ContextMenuPort {
  readonly isShow: boolean
  setMenuItems(items: { name: string; icon?: string; handle(): void }[]): void
  setPosition(pos: Point, canBeyond?: boolean): void
  show(noNeedHideWithClick?: boolean): void
  hide(): void
}

type DialogCallback = (event: string, payload?: any) => void

/** How the editing core opens dialogs; the user interface hands itself in. Without a key the topmost one closes. */
export interface DialogPort {
  showDialog<K extends string>(key: K, inputs?: InputsOf<K>, callback?: DialogCallback): void
  closeDialog(key?: string): void
  closeAllDialog(): void
  showPanel<K extends string>(key: K, inputs?: InputsOf<K>, callback?: DialogCallback): void
  closePanel?(key?: string): void
}

/** A file that somebody wants to have on his machine. */
export interface DownloadRequest {
  drawingId: string
  /** A drawing has one request of each kind at a time. */
  type: string
  fileName: string
  /** Starts what makes the file; its progress comes by `notify`. One that answers the file itself has it saved. */
  exportDrawing?(request: DownloadRequest): Promise<Blob | undefined | void>
  /** Of a file that the server has already. */
  path?: string
  /** Shows the file afterwards. */
  open?: boolean
  /** False takes the browser's usual place without asking. */
  showSaveFilePicker?: boolean
  noNeedSave?: boolean
  handleFileBlob?(file: Blob): void
}

/** How far a request is: waiting (0 to 3), ready to be fetched (4), done (5) or failed (-1). */
export interface DownloadNotice extends Pick<DownloadRequest, 'drawingId' | 'type' | 'path'> {
  stage: -1 | 0 | 1 | 2 | 3 | 4 | 5
}

/** Saves files where the user says, and shows how far they are. */
export interface DownloadPort {
  /** Has to be called within a click or key, before anything is awaited. */
  initNotification(request: DownloadRequest): Promise<void>
  notify(notice: DownloadNotice): Promise<void>
}

/** The menu of the sheet tabs, which fill it before they show it. */
export interface LayoutMenuPort {
  menuItems: Parameters<ContextMenuPort['setMenuItems']>[0]
  /** Page coordinates. */
  show(pos: Point): void
  hide(): void
}

/** Pointer work while no command runs: picking, windows, grips. */
export interface IdlePointer {
  onPointerDown(event: PointerEvent): void
  onPointerMove(event: PointerEvent): void
  onPointerUp(event: PointerEvent): void
  onDoubleClick(event: MouseEvent): void
  /** Whether a grip lies there, whose command runs now. */
  pressGrip(event: PointerEvent): boolean
  /** True when there was a window to close. */
  cancel(): boolean
}

export interface EditorServices {
  /** Those of the page, which all its editors share. */
  commands: CommandTable
  createSelect(view: any, mode?: string, filter?: (entity: DbEntity) => boolean): SelectService
  createSnap(view: any): SnapService
  createCoordinate(view: any): CoordinateService
  createInput(editor: any): InputService
  createHotKeys(editor: any): HotKeyService
  createAuthorization(editor: any): AuthorizationService
  createMacro(editor: any): MacroPort
  createIdlePointer(editor: any): IdlePointer
}

export type { CommandEntry, CommandSpec }
