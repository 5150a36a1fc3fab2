import type { EventManager } from '#common/events.ts'
import type { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity } from '#database/core/entity.ts'
import type {
  CommandAttrs,
  CommandSpec,
  CoordinateService,
  ExternalUIEntry,
  HotKeyService,
  InputService,
  MacroPort,
  RunningCommand,
  SelectService,
  SnapAnswer,
  SnapOptions,
  SnapService,
} from '#editor/ports.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/types.ts'

/** The members of editor and view that commands use. Tests of commands hand in a fake of these. */

export interface PointerLike {
  clientX: number
  clientY: number
  button?: number
  buttons?: number
  shiftKey?: boolean
  ctrlKey?: boolean
}

export interface ViewHost {
  readonly editor: EditorHost
  readonly canvasElement: HTMLCanvasElement
  readonly viewBbox: Bbox
  readonly twistAngle: number
  keyShift: boolean
  middleEntered: boolean
  cachedMouseEvent?: PointerLike
  offsetPos?: Point
  readonly snapUtil: SnapService
  readonly coordinate: CoordinateService
  readonly events: {
    onMouseMove: EventManager<[PointerEvent]>
    onMouseDown: EventManager<[PointerEvent]>
    onMouseUp: EventManager<[PointerEvent]>
    onDoubleClick: EventManager<[MouseEvent]>
  }
  readonly pageEvents: { onKeyDown: EventManager<[KeyboardEvent]>; onKeyUp: EventManager<[KeyboardEvent]> }
  readonly viewEvents: { canvasTransformChanged: EventManager<[MatrixRecord]> }

  getTransform(): MatrixRecord
  getTransformInActiveViewport(): MatrixRecord
  getActiveViewportMatrix(): MatrixRecord | undefined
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
  getSelectUtil(mode?: string, filter?: (entity: DbEntity) => boolean): SelectService

  getEntitiesInScreen(): DbEntity[]
  getEntitiesFiltered(): DbEntity[]
  getEntitiesBrokenUp(): DbEntity[]
  getEntitiesNested(): DbEntity[]

  changeCursorModelPosition(point: Point): void
  setCursor(kind?: string): void
  resetLeftEntered(): void
  zoomIcon(): void
  rerender(full?: boolean): void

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

export interface EditorHost {
  readonly drawing: DbDrawing
  readonly drawingView: ViewHost
  activeCmd?: RunningCommand
  readonly activeCmdSpec?: { cmd: string; spec?: CommandSpec }
  /** Grows with every command that is started or cancelled; a command restarts itself only when it stood still. */
  readonly commandCount: number
  readonly systemSetting: any
  readonly intl: { formatMessage(id: string | { id: string }, values?: Record<string, unknown>): string }
  readonly inputViewController: InputService & Record<string, any>
  readonly hotKeySetting: HotKeyService & Record<string, any>
  readonly infoBox?: { el: HTMLElement; updatePos(pos: Point): void; hideEl(): void }
  readonly contextMenuController?: {
    isShow: boolean
    setMenuItems(items: { name: string; icon?: string; handle(): void }[]): void
    [key: string]: any
  }
  readonly snapOverrideView?: {
    isShow: boolean
    show(pos: Point): void
    hide(): void
    originSetting?: unknown
    restoreSetting(): void
  }
  readonly macroService?: MacroPort
  macroMode?: boolean

  triggerCmd(cmdName: string, attrs?: CommandAttrs): boolean | Promise<boolean>
  cancelCmd(force?: boolean): void
  getExternalUI(cmdName: string): ExternalUIEntry[]
  undo(fromCommand?: boolean): Promise<unknown>
  redo(fromCommand?: boolean): Promise<unknown>
}
