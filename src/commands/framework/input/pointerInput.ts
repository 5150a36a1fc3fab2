import { Disposers } from '#common/disposers.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { SnapOptions } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import { SnapResUtil } from '#commands/snap/snapResUtil.ts'
import type { EditorHost, PointerLike, ViewHost } from '../host.ts'
import type { ValueInput } from './valueInput.ts'
import { type InputControls, JigAcquireInputMode } from './vocabulary.ts'

const LEFT = 0
const MIDDLE = 1
const RIGHT = 2
/** Two presses on one pixel within this time, in milliseconds, are a hand that trembles. */
const PRESS_TIME = 200

export interface PointerHost {
  readonly isRunning: boolean
  readonly view: ViewHost
  readonly editor: EditorHost
  readonly acquireInputMode: JigAcquireInputMode
  readonly acquireInputControls: InputControls
  readonly values: Pick<ValueInput, 'snapping'>
  onMouseDown(event: PointerEvent): void
  onMouseMove(event: PointerEvent): void
  onMouseUp(event: PointerEvent): void
  onKeyUp(event: KeyboardEvent): void
  leftPress(event: PointerEvent): void
  leftRelease(event: PointerEvent): void
  /** A right click is Enter. */
  onEnter(): void
}

/** Pointer events of the view while a jig runs, and the drawing point that each stands for. */
export class PointerInput {
  isUseSnap = true
  /** The entity of the last snap. */
  lastSnapModel?: DbEntity
  /** The last point as the pointer gave it. */
  originMousePos?: Point
  mousePos?: Point
  /** In canvas pixels. */
  offsetPos?: Point
  private isHeld = false
  private lastPress = { x: Number.NaN, y: Number.NaN, time: Number.NEGATIVE_INFINITY }
  private readonly ends = new Disposers()

  constructor(private readonly host: PointerHost) {}

  bind(): void {
    const { events, pageEvents } = this.host.view
    const running =
      <E>(handle: (event: E) => void) =>
      (event: E) => {
        if (this.host.isRunning) handle(event)
      }
    this.ends.addAll([
      events.onMouseDown.addEventListener(running((event) => this.press(event))),
      events.onMouseMove.addEventListener(running((event) => this.host.onMouseMove(event))),
      events.onMouseUp.addEventListener(running((event) => this.host.onMouseUp(event))),
      pageEvents.onKeyUp.addEventListener(running((event) => this.host.onKeyUp(event))),
    ])
  }

  unbind(): void {
    this.ends.clear()
  }

  private press(event: PointerEvent): void {
    const { clientX: x, clientY: y, timeStamp: time } = event
    const { lastPress } = this
    if (event.pointerType !== 'touch' && x === lastPress.x && y === lastPress.y && time - lastPress.time < PRESS_TIME)
      return
    this.lastPress = { x, y, time }
    this.host.onMouseDown(event)
  }

  handlePress(event: PointerEvent): void {
    const { host } = this
    const { snapOverrideView } = host.editor
    if (event.button === RIGHT && (event.ctrlKey || event.shiftKey)) {
      snapOverrideView?.show(host.view.getOriginPosByEvent(event))
      return
    }
    if (snapOverrideView?.isShow) snapOverrideView.hide()
    if (event.button === LEFT) host.leftPress(event)
  }

  handleRelease(event: PointerEvent): void {
    const { host } = this
    if (event.button === RIGHT) {
      // With Ctrl or Shift the menu of snaps has come up, and stays.
      if (event.ctrlKey || event.shiftKey || host.editor.contextMenuController?.isShow) return
      event.preventDefault()
      host.onEnter()
    } else if (event.button !== MIDDLE) host.leftRelease(event)
  }

  /** A jig begins with the pointer where it rests. Nothing snaps before it moves. */
  rest(event: PointerLike): void {
    const { view } = this.host
    this.originMousePos = view.getPosInViewportByEvent(event)
    this.offsetPos = view.getOriginPosByEvent(event)
    this.mousePos = this.originMousePos
  }

  /** Where the event is in the drawing, snapped. */
  getPos(event: PointerLike, options?: SnapOptions, actionType?: string): Point {
    const { view } = this.host
    this.originMousePos = view.getPosInViewportByEvent(event)
    this.offsetPos = view.getOriginPosByEvent(event)
    // Whoever picks entities means them, not their points.
    const { acquireInputMode, acquireInputControls: controls, values } = this.host
    const { isUseSnap = true, isUsePolar = true, isUseOrtho = !controls.OppositeCorner } = values.snapping
    const isSnapping = this.isUseSnap && isUseSnap && acquireInputMode !== JigAcquireInputMode.SelectionSet
    const asked = { ...options, isUsePolar, isUseOrtho, isOnCurve: controls.PlaceOnCurve }
    const { snapRes, model } = view.getSnapPos(event, isSnapping, asked, actionType)
    const { point, isSnapPoint } = SnapResUtil.getFilterDatabySnapRes(snapRes)
    if (isSnapPoint) view.changeCursorModelPosition(point)
    this.lastSnapModel = model
    this.mousePos = { x: point.x, y: point.y }
    view.snapUtil.snapPos = this.mousePos
    const wasHeld = this.isHeld
    this.isHeld = point.x !== this.originMousePos.x || point.y !== this.originMousePos.y
    // Of all other moves those who follow the mouse know.
    if (this.isHeld || wasHeld) view.viewEvents.pointerHeld.dispatch(this.mousePos)
    return this.mousePos
  }
}
