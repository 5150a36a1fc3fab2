import { distance } from '#geometry/base/vec.ts'
import type { GpuDrawingView } from './gpuDrawingView.ts'
import { leaveField } from './keyboard.ts'
import { TouchGesture } from './touch.ts'

/** A finger that stays within so many pixels hasn't moved. */
const STILL = 8
/** Milliseconds of holding still that stand for the right button. */
const LONG_PRESS = 500

/**
 * What fingers on the canvas mean. Two always scale the drawing. One is the mouse of a running command; without one it
 * moves the drawing, selects with a tap, drags the grip on which it came down, and opens the menu when it holds still.
 */
export class Fingers {
  private readonly gesture = new TouchGesture()
  /** The first one, until it moves, is lifted or gets company: only then it is clear what it means. */
  private pressed?: PointerEvent
  private longPress?: ReturnType<typeof setTimeout>
  /** The finger that works as the mouse. */
  private mouse?: number

  constructor(
    private readonly view: GpuDrawingView,
    private readonly openMenu: (press: PointerEvent) => void,
  ) {}

  private get editor() {
    return this.view.editor
  }

  /** Whether the event has had its effect; else it is one of the mouse. */
  take(event: PointerEvent): boolean {
    if (event.pointerType !== 'touch') return false
    if (event.type === 'pointerdown') this.down(event)
    else if (event.pointerId === this.mouse) {
      if (event.type === 'pointerup') this.mouse = undefined
      return false
    } else if (event.type === 'pointermove') return this.move(event)
    else if (event.type === 'pointerup') return this.up(event)
    return true
  }

  private down(event: PointerEvent): void {
    const { editor, view, pressed } = this
    if (!editor.hasActiveCmd) {
      view.cursor.leave()
      view.drawing.events.mobileClickDrawing.dispatch()
    }
    leaveField(view.canvasElement.ownerDocument)
    // A further one beside the finger that draws means nothing.
    if (this.mouse !== undefined) return
    if (pressed || this.gesture.active) {
      this.settle()
      if (pressed) this.join(pressed)
      this.join(event)
      return
    }
    view.cachedMouseEvent = event
    this.pressed = event
    if (editor.hasActiveCmd) return
    this.longPress = setTimeout(() => {
      this.settle()
      // Lifted, the finger would press what has come up under it.
      view.canvasElement.addEventListener('touchend', (end) => end.preventDefault(), { once: true, passive: false })
      this.openMenu(event)
    }, LONG_PRESS)
  }

  private settle(): void {
    clearTimeout(this.longPress)
    this.pressed = undefined
  }

  private join(event: PointerEvent): void {
    const { view } = this
    const at = view.toWorkingFrame(view.getOriginPosByEvent(event))
    this.gesture.down(event.pointerId, at, view.getWorkingTransform(true))
  }

  /** The command gets the press where it was, and knows it as it knows a mouse: from a move that leads there. */
  private press(event: PointerEvent): void {
    const { onMouseMove, onMouseDown } = this.view.events
    onMouseMove.dispatch(event)
    onMouseDown.dispatch(event)
  }

  private move(event: PointerEvent): boolean {
    const { view, editor, pressed } = this
    if (pressed?.pointerId === event.pointerId) {
      const way = distance(view.getOriginPosByEvent(pressed), view.getOriginPosByEvent(event))
      if (way <= STILL) return true
      this.settle()
      if (editor.hasActiveCmd) {
        this.mouse = event.pointerId
        this.press(pressed)
        return false
      }
      if (this.takesGrip(pressed)) return false
      this.join(pressed)
    }
    view.cachedMouseEvent = event
    const moved = this.gesture.move(event.pointerId, view.toWorkingFrame(view.getOriginPosByEvent(event)))
    if (moved) view.setTransform(moved, true)
    return true
  }

  private up(event: PointerEvent): boolean {
    const { view, editor, pressed } = this
    this.gesture.up(event.pointerId, view.getWorkingTransform(true))
    if (pressed?.pointerId !== event.pointerId) return true
    this.settle()
    if (editor.hasActiveCmd) {
      this.press(pressed)
      return false
    }
    this.tap(pressed)
    // A grip or a cell has started its command, which waits for the release.
    return !editor.hasActiveCmd
  }

  private takesGrip(event: PointerEvent): boolean {
    const { view, editor } = this
    if (!view.drawing.finished || !view.sheetWork.isInReach(view.getOriginPosByEvent(event))) return false
    if (!editor.idlePointer.pressGrip(event)) return false
    this.mouse = event.pointerId
    return true
  }

  /** Selects as a click does, but opens no window: beside everything nothing stays selected. */
  private tap(event: PointerEvent): void {
    const { view, editor } = this
    if (!view.drawing.finished || view.sheetWork.press(view.getOriginPosByEvent(event))) return
    editor.idlePointer.onPointerDown(event)
    if (editor.idlePointer.cancel()) view.drawing.selectSet.reset()
  }

  /** None is on the canvas any more. */
  release(): void {
    this.settle()
    this.gesture.clear()
    this.mouse = undefined
  }
}
