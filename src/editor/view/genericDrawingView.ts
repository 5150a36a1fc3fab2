import type { Host } from '#common/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbViewport } from '#database/entities/viewport/viewport.ts'
import { genRect } from '#geometry/base/bboxMath.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { type CursorType, CursorTypeEnum } from '#render/cursors.ts'
import type { DrawingEditor } from '../editor/drawingEditor.ts'
import type { EditorServices, SnapAnswer, SnapOptions } from '../ports.ts'
import { BaseView } from './baseView.ts'
import { scaleOf } from './camera.ts'
import type { DrawnCursor } from './cursor.ts'
import type { EntityLists } from './entityLists.ts'
import type { SheetWork } from './sheetWork.ts'
import type { StoredView, ViewZoom } from './viewZoom.ts'

/** Any event that says where the pointer is. */
export type PointerLike = Pick<MouseEvent, 'clientX' | 'clientY'> & Partial<PointerEvent>

/** Hit areas in pixels where the drawing says nothing. */
const DEFAULT_SELECT_SIZE = 10
const DEFAULT_SNAP_RANGE = 12

/** What commands and panels ask of a view, however its picture is made. */
export abstract class GenericDrawingView extends BaseView {
  abstract readonly editor: DrawingEditor
  abstract readonly drawing: DbDrawing
  abstract readonly sheetWork: SheetWork
  abstract readonly zoom: ViewZoom
  abstract readonly cursor: DrawnCursor
  abstract readonly snapUtil: Host<'snap'>
  abstract readonly coordinate: Host<'coordinate'>
  protected abstract readonly services: Pick<EditorServices, 'createSelect'>
  protected abstract readonly lists: EntityLists
  protected abstract transform: Matrix

  // What pointer and keys are doing; running commands read it.
  keyShift = false
  middleEntered = false
  leftEntered = false
  dragMode = false
  isActiveInputControl = false
  /** -1 once a press of the middle button became a drag. */
  isDbMiddleEntered = 0
  mouseDownPos?: Point
  startTransform?: Matrix
  cachedMouseEvent?: PointerLike
  offsetPos?: Point
  cursorType: CursorType = CursorTypeEnum.RECT_CROSS10
  canUpdateEntityByDbClick = true
  /** Where the icon of the user's coordinate system stands. */
  coordinateSystemTransform?: { translate: Point; rotate: number; scale: Point }
  /** While set, the wheel does nothing. */
  lockView = false
  /** Further limits for the wheel, in pixels per unit. */
  scaleLimitLow?: number
  scaleLimitUp?: number
  private isCursorOnPoint = false

  abstract updateViewBbox(): void
  abstract getOriginPosByEvent(event: PointerLike): Point
  abstract getPosInViewportByEvent(event: PointerLike): Point
  abstract getTransformInActiveViewport(): Matrix
  abstract getWorkingTransform(ignoreLocked?: boolean): Matrix

  // ----- sheets -----

  changeViewportScale(viewport: DbViewport, scale: number): void {
    this.sheetWork.changeScale(viewport, scale)
  }
  controlModelViewPortCoordinate(visible: boolean, viewport?: DbViewport): void {
    this.sheetWork.controlModelViewPortCoordinate(visible, viewport)
  }
  reActiveViewport(): void {
    this.sheetWork.reActivate()
  }
  newActiveViewport(): Promise<void> {
    return this.sheetWork.newActiveViewport()
  }

  // ----- zoom -----

  get twistAngle(): number {
    return this.zoom.twistAngle
  }
  set twistAngle(value: number) {
    this.zoom.twistAngle = value
  }
  get target(): Point {
    return this.zoom.target
  }
  get center(): Point {
    return this.zoom.center
  }

  /** Where the wheel was turned, in pixels of the canvas. */
  calculateClickPosition(event: PointerLike): Point {
    return this.getOriginPosByEvent(event)
  }

  /** Runs what changes where the drawing lies on the canvas. */
  doWithBBox(change: () => void): void {
    change()
    this.updateViewBbox()
  }

  onZoom(event: WheelEvent): void {
    const { editor, zoom } = this
    if (this.lockView || editor.isContextMenuActive) return
    const factor = zoom.wheelFactor(event, editor.systemSetting.basicSystemSetting.regular.inverseMouseZoom)
    if (factor < 1 && editor.activeCmd?.activeState) return
    const at = this.calculateClickPosition(event)
    this.doWithBBox(() => zoom.applyTransformations(factor, at))
    if (!this.middleEntered || !this.mouseDownPos) return
    // Panning goes on from the new scale.
    this.mouseDownPos = at
    this.startTransform = this.getWorkingTransform(true)
  }

  applyTransformations(factor: number, pixel?: Point): void {
    this.zoom.applyTransformations(factor, pixel)
  }
  zoomToPoint(point: Point, factor?: number): void {
    this.zoom.zoomToPoint(point, factor)
  }
  zoomByBbox(region: Rect | Bbox): void {
    this.zoom.zoomByBbox(region)
  }
  zoomByModelRect(rect: Rect): void {
    this.zoom.zoomByModelRect(rect)
  }
  zoomExtent(entities?: DbEntity[], smallest = false): void {
    this.zoom.zoomExtent(entities, smallest)
  }
  zoomByViewport(view: StoredView): void {
    this.zoom.zoomByViewport(view)
  }
  getDefaultViewBbox(): Bbox {
    return this.zoom.getDefaultViewBbox()
  }

  // ----- picking and snapping -----

  getSelectUtil(mode?: string, filter?: (entity: DbEntity) => boolean): Host<'select'> {
    return this.services.createSelect(this, mode, filter) as Host<'select'>
  }

  getSelectRect(pos: Point, transform: MatrixRecord = this.transform, range?: number): Rect {
    const size = range ?? this.drawing.systemVariable.selectorRectSize ?? DEFAULT_SELECT_SIZE
    return genRect(pos, size / scaleOf(transform))
  }

  /** Grips are drawn larger than the pick box and are caught from farther. */
  getSelectRectBySnapRange(pos: Point, transform?: MatrixRecord): Rect | undefined {
    return this.getSelectRect(pos, transform, DEFAULT_SNAP_RANGE)
  }

  getSnapPos(
    event: PointerLike,
    isUseSnap: boolean,
    options?: SnapOptions,
    actionType?: string,
  ): { snapRes: SnapAnswer; model?: DbEntity } {
    const pos = this.getPosInViewportByEvent(event)
    if (!isUseSnap) {
      this.snapUtil.cleanupAllSnapStatus()
      return { snapRes: { snapPos: pos } }
    }
    const snapRes = this.snapUtil.getPos(pos, scaleOf(this.getTransformInActiveViewport()), options, actionType)
    return { snapRes, model: this.snapUtil.snapModel }
  }

  selectModel(event: PointerLike): void {
    const pos = this.getPosInViewportByEvent(event)
    const entity = this.getSelectUtil().getEntityByPos(pos, this.getTransformInActiveViewport())
    if (entity) this.drawing.selectSet.addEntity(entity)
    else this.drawing.selectSet.reset()
  }

  cleanUpEntitiesCache(): void {
    this.lists.clear()
  }
  getEntitiesInScreen(): DbEntity[] {
    return this.lists.inScreen
  }
  getEntitiesFiltered(): DbEntity[] {
    return this.lists.filtered
  }
  getEntitiesBrokenUp(): DbEntity[] {
    return this.lists.brokenUp
  }
  getEntitiesNested(): DbEntity[] {
    return this.lists.nested
  }

  // ----- cursor -----

  /** Counter-clockwise, in radians: the axes of the user on the screen. */
  getCursorAngle(): number {
    const { a, b } = this.getTransformInActiveViewport()
    return (this.coordinate?.currentAngle ?? 0) + Math.atan2(-b, a)
  }

  /** With the flag a cross stays level whatever axes the user works with. */
  setCursor(kind: string = CursorTypeEnum.RECT_CROSS10, notFollowUcs = false): void {
    this.cursorType = kind as CursorType
    this.cursor.setCursorBlock(this.cursorType, notFollowUcs)
  }
  updateCursor(): void {
    this.cursor.refresh()
  }
  /** The background is another one. */
  updateCursorColor(): void {
    this.cursor.refresh()
  }
  /** The pointer stands on a point that the mouse only comes close to. */
  changeCursorModelPosition(point: Point): void {
    // Whoever zooms with the pointer elsewhere doesn't bring it back.
    if (!this.cursor.isInside) return
    this.cursor.moveTo(this.getTransformInActiveViewport().apply(point))
    this.isCursorOnPoint = true
  }
  /** After each change of the transform. The pointer keeps its size; it turns with the axes and is where the mouse is. */
  protected zoomCustomCursor(isTurned: boolean): void {
    if (isTurned) this.cursor.refresh()
    if (!this.isCursorOnPoint || !this.cachedMouseEvent) return
    this.isCursorOnPoint = false
    if (this.cursor.isInside) this.cursor.moveTo(this.getOriginPosByEvent(this.cachedMouseEvent))
  }
  changeCursorModelVisibility(visible: boolean): void {
    this.cursor.setVisible(visible)
  }
  toggleDragMode(on: boolean): void {
    this.dragMode = on
    this.cursor.setCursorBlock(on ? CursorTypeEnum.MOVE_WINDOW : this.cursorType)
  }
  resetLeftEntered(): void {
    this.leftEntered = false
  }
}
