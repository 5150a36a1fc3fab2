import { ViewCubeWidget } from '../overCanvas/viewCubeWidget.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { EventManager } from '#common/events.ts'
import { readLocal, writeLocal } from '#common/storage.ts'
import { DEFAULT_TOL } from '#common/tolerance.ts'
import { type Change, toActions } from '#database/commit/changes.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { enterTable } from '#database/core/tables/tables.ts'
import type { GpuDrawingView } from '#editor/view/gpuDrawingView.ts'

const STORAGE_KEY = 'viewcube'
const TURN = 2 * Math.PI
const QUARTER = Math.PI / 2

/** Between 0 and a full turn. */
const normalize = (angle: number): number => ((angle % TURN) + TURN) % TURN

/** The compass in the corner of the canvas, by which the plan is turned on the screen. */
export class ViewCube {
  private readonly widget: ViewCubeWidget
  readonly changed = new EventManager()

  constructor(private readonly view: GpuDrawingView) {
    this.widget = new ViewCubeWidget(view.canvasElement)
  }

  /** Kept on this machine for all drawings. */
  get isShow(): boolean {
    return readLocal<boolean>(STORAGE_KEY, false)
  }
  toggle(): void {
    writeLocal(STORAGE_KEY, !this.isShow)
    this.changed.dispatch()
  }

  get element(): HTMLElement {
    return this.widget.el
  }

  /** Paper isn't turned, and what viewports show belongs to their sheets. */
  get canTurn(): boolean {
    return !this.view.drawing.activeLayout && !this.view.editor.hasActiveCmd
  }

  /** Clockwise on the screen, in radians. What is in the middle of the canvas stays there. */
  turnTo(angle: number): void {
    const { view } = this
    const { width, height } = view.canvasSize
    const middle = view.pointInCanvas({ x: width / 2, y: height / 2 })
    view.twistAngle = normalize(angle)
    view.zoomToPoint(middle)
    view.updateCursor()
  }

  /** To the next quarter turn from the axes in which the user works. */
  turnQuarter(direction: 1 | -1): void {
    const { twistAngle, coordinate } = this.view
    const quarters = Math.round((twistAngle - coordinate.currentAngle) / QUARTER)
    this.turnTo((quarters + direction) * QUARTER + coordinate.currentAngle)
    this.store(twistAngle)
  }

  /** The drawing opens as it was turned, for everybody. Looking at it in another way is no step to undo. */
  store(before: number): void {
    const { drawing, twistAngle } = this.view
    if (drawing.mode === DrawingMode.read || drawing.lock || Math.abs(twistAngle - before) < DEFAULT_TOL) return
    const shown = drawing.getCurrentViewPort()
    const attrs = { ...shown.attrs, parent_id: drawing.id, twistAngle: -twistAngle }
    let change: Change = { action: 'update', object: shown }
    if (shown.id) shown.replaceAttrs(attrs)
    else {
      const { cid: _cid, ...made } = attrs
      change = { action: 'create', object: drawing.dataStore.createNormalObject(ObjectNameEnum.Viewport, made) }
      enterTable(drawing, change.object)
    }
    const commandName = 'UpdateViewport'
    queueOf(drawing)
      .commit({ changes: [change], commandName, record: false, silent: true })
      .then(() => drawing.events.onCompleteCommit.dispatch(toActions([change]), commandName))
      .catch((error) => console.warn(error))
  }

  destroy(): void {
    if (this.widget.isCreated) this.widget.destroy()
  }
}
