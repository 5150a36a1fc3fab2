import type { EventManager } from '#common/events.ts'
import type { EditorParts } from '#common/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type {
  CommandAttrs,
  CommandSpec,
  ContextMenuPort,
  CoordinateService,
  DialogPort,
  ExternalUIEntry,
  MacroPort,
  RunningCommand,
  SnapAnswer,
  SnapOptions,
  SnapService,
} from '#editor/ports.ts'
import type { SettingType } from '#editor/settings/defaults.ts'
import type { createEditorEvents } from '#editor/editor/events.ts'
import type { SystemSetting } from '#editor/settings/systemSetting.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import type { HotKeySetting } from '../input/hotKeySetting.ts'
import type { SelectUtil } from '../selection/selectUtil.ts'
import type { InputPort } from './input/inputPort.ts'
import type { PlacePress } from './stages/secondPress.ts'

/** The members of editor and view that commands use. Tests of commands hand in a fake of these. */

export interface PointerLike {
  clientX: number
  clientY: number
  button?: number
  buttons?: number
  shiftKey?: boolean
  ctrlKey?: boolean
}

/** What jigs tell the snap engine, as far as it wants to know. */
/** A grip that is shown, and whose it is. */
export interface NearGrip {
  entity?: DbObject
  index: number
  gripPoint: Point
}

export interface SnapHost extends SnapService {
  activeCmdName?: string
  /** The point that the running command works with. */
  snapPos?: Point
  /** While set, the pointer stands for this point and no other. */
  fixedPos?: Point
  addTemporaryTrackingPoint?(point: Point): void
  getNearGripPointInfo?(pos: Point): NearGrip | undefined
  /** Where a line to the second point begins that was started as a tangent at the first one. */
  getTangentPoint?(points: readonly [start: Point, end: Point]): Point | undefined
  addModelsToSnap?(models: DbEntity | DbEntity[]): void
  enableSnapOptions?(kinds: readonly string[]): void
  disableSnapOptions?(kinds: readonly string[]): void
  onlyEnableSomeObjSnap?(kinds: readonly string[]): void
  resetSnapOptions?(): void
  /** Entities are looked for again at the next move. */
  clearViewBbox?(): void
}

export interface ViewHost {
  readonly editor: EditorHost
  readonly drawing: DbDrawing
  readonly canvasElement: HTMLCanvasElement
  /** In pixels of the page. */
  readonly canvasSize: { width: number; height: number }
  readonly viewBbox: Bbox
  readonly twistAngle: number
  /** How the model is turned, also while a sheet is shown. */
  readonly zoom?: { readonly modelTwist: number }
  keyShift: boolean
  middleEntered: boolean
  cachedMouseEvent?: PointerLike & { timeStamp?: number }
  offsetPos?: Point
  /** The last place that was given by a press. */
  placePress?: PlacePress
  readonly snapUtil: SnapHost
  readonly coordinate: CoordinateService
  readonly events: {
    onMouseMove: EventManager<[PointerEvent]>
    onMouseDown: EventManager<[PointerEvent]>
    onMouseUp: EventManager<[PointerEvent]>
    onDoubleClick: EventManager<[MouseEvent]>
  }
  readonly pageEvents: { onKeyDown: EventManager<[KeyboardEvent]>; onKeyUp: EventManager<[KeyboardEvent]> }
  readonly viewEvents: {
    canvasTransformChanged: EventManager<[MatrixRecord]>
    pointerHeld: EventManager<[Point]>
  }

  getTransform(): MatrixRecord
  getTransformInActiveViewport(): MatrixRecord
  getActiveViewportMatrix(): MatrixRecord | undefined
  /** Canvas pixels. */
  getOriginPosByEvent(event: PointerLike): Point
  getPosByEvent(event: PointerLike): Point
  getPosInViewportByEvent(event: PointerLike): Point
  pointInPage(point: Point): Point
  getSnapPos(
    event: PointerLike,
    isUseSnap: boolean,
    options?: SnapOptions,
    actionType?: string,
  ): { snapRes: SnapAnswer; model?: DbEntity }
  /** The square around a point that counts as hit, in drawing units. */
  getSelectRect(pos: Point, transform?: MatrixRecord, range?: number): Rect
  getSelectRectBySnapRange(pos: Point, transform?: MatrixRecord): Rect | undefined
  getSelectUtil(mode?: string, filter?: (entity: DbEntity) => boolean): SelectUtil

  getEntitiesInScreen(): DbEntity[]
  getEntitiesFiltered(): DbEntity[]
  getEntitiesBrokenUp(): DbEntity[]
  getEntitiesNested(): DbEntity[]

  /** Where the icon of the user's coordinate system stands. */
  coordinateSystemTransform?: { translate: Point; rotate: number; scale: Point }
  controlModelViewPortCoordinate?(visible: boolean, viewport?: DbObject): void

  changeCursorModelPosition(point: Point): void
  updateCursor?(): void
  setCursor(kind?: string, notFollowUcs?: boolean): void
  resetLeftEntered(): void
  zoomIcon(): void
  rerender(full?: boolean): void
  /** Brings a point of the drawing into the middle. */
  zoomToPoint?(point: Point, factor?: number): void

  /** Previews: drawn over the finished picture, so that following the pointer costs nothing per entity. */
  onUpdateEntity(entity: DbEntity | DbEntity[]): void
  onDestroyEntity(entity: DbEntity | DbEntity[]): void
  onSetModelRenderColor(entity: DbEntity | DbEntity[], color: string): void
  onInitModelRenderColor(entities: DbEntity[]): void
  /** 0 shows the geometry unchanged, 100 hides it. */
  onSetModelRenderOpacity(entity: DbEntity | DbEntity[], opacity: number): void
  /** Moves what is drawn already by a matrix, without drawing it anew: previews of many entities. */
  showTransformed(entities: DbEntity[], matrix: MatrixRecord | null): void
}

export interface EditorHost extends Partial<EditorParts> {
  readonly drawing: DbDrawing
  readonly drawingView: ViewHost
  readonly events?: Pick<ReturnType<typeof createEditorEvents>, 'downloadPdfDwgDxfEvent'>
  activeCmd?: RunningCommand
  readonly activeCmdSpec?: CommandSpec & { cmd?: string }
  /** Grows with every command that is started or cancelled; a command restarts itself only when it stood still. */
  readonly commandCount: number
  readonly systemSetting: Pick<
    SystemSetting,
    | 'basicSystemSetting'
    | 'snapSetting'
    | 'dynamicInputSetting'
    | 'groupSetting'
    | 'getCoordinate'
    | 'updateBasicSystemSetting'
    | 'updateSnapSetting'
    | 'setGroupBorder'
    | 'setPickMode'
    | 'globalScale'
  >
  readonly intl: { formatMessage(id: string | { id: string }, values?: Record<string, unknown>): string }
  readonly inputViewController: InputPort
  readonly hotKeySetting: Pick<HotKeySetting, 'canProcessKeyInput' | 'currentHotkey' | 'find' | 'isBegun' | 'isRefused'>
  readonly infoBox?: { el: HTMLElement; updatePos(pos: Point): void; hideEl(): void }
  readonly contextMenuController?: ContextMenuPort
  /** Dialogs and panels by key. */
  readonly dialogs?: DialogPort
  /** Present while a macro is being recorded. */
  readonly macroRecorder?: MacroPort['recorder']
  readonly macroService?: MacroPort
  recordMacro?(): MacroPort
  runMacro?(): MacroPort
  cleanMacro?(): void
  macroMode?: boolean

  triggerCmd(cmdName: string, attrs?: CommandAttrs): boolean | Promise<boolean>
  cancelCmd(force?: boolean): void
  switchActiveByType(type: SettingType, value?: boolean): void
  getExternalUI(cmdName: string): ExternalUIEntry[]
  /** Message identifier of a command's name. */
  getCommandIntlId(commandName: string): string | undefined
  undo(fromCommand?: boolean): Promise<unknown>
  /** Takes back the last committed step, whatever runs. */
  commitUndo(callback?: () => void): Promise<boolean>
  commitRedo(callback?: () => void): Promise<boolean>
  redo(fromCommand?: boolean): Promise<unknown>
}
