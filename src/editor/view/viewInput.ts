/*
 * Turns pointer, wheel and key events into panning, zooming, picking, commands and the context
 * menu. The constructor subscribes the handlers, and a press is followed through fields kept on
 * the view: startPan fills them, onMouseMove computes the shift from them, endPan clears them.
 * While a pan runs, moves and releases go no further than the pan. Otherwise the idle pointer gets
 * left presses and moves only if neither a command nor the context menu is active. Keys pass the
 * running command before they are looked up as shortcuts of the view.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { CursorTypeEnum } from '#render/cursors.ts'
import { triggerContextMenu } from '../contextMenu/trigger.ts'
import { SettingType } from '../settings/defaults.ts'
import type { GpuDrawingView } from './gpuDrawingView.ts'
import { Fingers } from './fingers.ts'
import { leaveField, reachesDrawing, viewKey } from './keyboard.ts'

/** Buttons as events name them. */
const LEFT = 0
const MIDDLE = 1
const RIGHT = 2
/** A press that moves farther, in pixels, is a drag. */
const DRAG_DISTANCE = 5
/**
 * In milliseconds, as it is compared with a difference of event time stamps.
 */
const DOUBLE_PRESS_TIME = 400

/** What pointer and keys do in the view. A running command listens to the same events and goes first. */
export class ViewInput {
  readonly fingers: Fingers
  /**
   * Minus infinity makes the gap before the very first press infinite, so that press can't count
   * as the second of a pair.
   */
  private lastMiddlePress = Number.NEGATIVE_INFINITY

  constructor(private readonly view: GpuDrawingView) {
    this.fingers = new Fingers(view, (press) => this.onRightButton(press))
    const { events, pageEvents } = view
    events.onMouseDown.addEventListener((e) => this.onMouseDown(e))
    events.onMouseMove.addEventListener((e) => this.onMouseMove(e))
    events.onMouseUp.addEventListener((e) => this.onMouseUp(e))
    events.onMouseLeave.addEventListener(() => view.cursor.leave())
    events.onDoubleClick.addEventListener((e) => this.onDoubleClick(e))
    events.onWheel.addEventListener((e) => {
      e.preventDefault()
      view.onZoom(e)
    })
    events.onContextMenu.addEventListener((e) => e.preventDefault())
    pageEvents.onKeyDown.addEventListener((e) => this.onKeyDown(e))
    pageEvents.onKeyUp.addEventListener((e) => this.onKeyUp(e))
  }

  private get editor() {
    return this.view.editor
  }

  // ----- pointer -----

  onMouseDown(event: PointerEvent): void {
    const { view, editor } = this
    if (event.button !== MIDDLE) leaveField(view.canvasElement.ownerDocument)
    // With the pointer captured, moves and the release still arrive when it leaves the canvas, so
    // a pan begun here also gets its end.
    view.canvasElement.setPointerCapture?.(event.pointerId)
    view.cachedMouseEvent = event
    const at = view.getOriginPosByEvent(event)
    if (event.button === MIDDLE || (view.dragMode && event.button === LEFT)) {
      // The browser would start scrolling.
      event.preventDefault()
      this.startPan(at)
      if (event.button === MIDDLE) this.countMiddlePress(event)
      return
    }
    if (event.button !== LEFT) return
    view.leftEntered = true
    // The order matters: press() may enter another viewport, so it is reached only when neither a
    // command nor the menu claims the click. It returns true for a click outside the active
    // viewport, which then picks nothing.
    if (editor.hasActiveCmd || editor.isContextMenuActive || view.sheetWork.press(at)) return
    editor.idlePointer.onPointerDown(event)
  }

  private onDoubleClick(event: MouseEvent): void {
    const { view, editor } = this
    if (editor.hasActiveCmd) return
    // What lies under the pointer belongs to another space now, and isn't meant.
    if (view.sheetWork.doublePress(view.getOriginPosByEvent(event))) view.canUpdateEntityByDbClick = false
    else editor.idlePointer.onDoubleClick(event)
  }

  /**
   * Keeps the pressed pixel and the transform of that moment. Each move starts again from these
   * two instead of adding to the last result, so rounding doesn't pile up.
   */
  private startPan(at: Point): void {
    const { view } = this
    view.middleEntered = true
    view.mouseDownPos = at
    view.startTransform = view.getWorkingTransform(true)
    view.cursor.setCursorBlock(CursorTypeEnum.MOVE_WINDOW)
  }

  /** Twice the middle button shows the whole drawing. */
  private countMiddlePress(event: PointerEvent): void {
    // isDbMiddleEntered is -1 after a pan that was a real drag, 1 after a single press and 0 after
    // a double one. Presses at 1000 and 1300 ms are 300 apart and make a pair, unless the first
    // was dragged before its release.
    const twice = event.timeStamp - this.lastMiddlePress < DOUBLE_PRESS_TIME && this.view.isDbMiddleEntered !== -1
    this.view.isDbMiddleEntered = twice ? 0 : 1
    this.lastMiddlePress = event.timeStamp
    if (!twice) return
    // The second press has begun a pan as well. If it stayed open, the next move would start from
    // the old transform and overwrite the fitted view.
    this.endPan()
    this.view.zoomExtent()
  }

  onMouseMove(event: PointerEvent): void {
    const { view, editor } = this
    view.cachedMouseEvent = event
    const at = view.getOriginPosByEvent(event)
    view.cursor.moveTo(at)
    if (view.middleEntered && view.mouseDownPos && view.startTransform) {
      const from = view.toWorkingFrame(view.mouseDownPos)
      const to = view.toWorkingFrame(at)
      view.setTransform(Matrix.create(view.startTransform).translate(to.x - from.x, to.y - from.y), true)
      return
    }
    if (!editor.hasActiveCmd && !editor.isContextMenuActive) editor.idlePointer.onPointerMove(event)
  }

  onMouseUp(event: PointerEvent): void {
    const { view, editor } = this
    // Some desktops would paste what was last selected anywhere into the field at the cursor.
    if (event.button === MIDDLE) event.preventDefault()
    if (view.middleEntered) {
      const { mouseDownPos } = view
      // Moving from (0, 0) to (3, 4) is exactly 5 pixels and still a press; only more than that
      // keeps the next middle press from completing a pair.
      if (mouseDownPos && distance(mouseDownPos, view.getOriginPosByEvent(event)) > DRAG_DISTANCE)
        view.isDbMiddleEntered = -1
      this.endPan()
      return
    }
    view.leftEntered = false
    if (editor.isContextMenuActive) return
    if (view.isActiveInputControl) {
      view.isActiveInputControl = false
      const input = editor.inputViewController
      if (input.getDynamicMessage() && input.dynamicInput()) input.showDynamicInput()
    }
    if (event.button === RIGHT) this.onRightButton(event)
    else if (event.button === LEFT && !editor.hasActiveCmd) editor.idlePointer.onPointerUp(event)
  }

  private endPan(): void {
    const { view } = this
    view.middleEntered = false
    view.mouseDownPos = undefined
    view.startTransform = undefined
    view.leftEntered = false
    // Shift may have been pressed or released during the pan, so the cursor is chosen afresh
    // rather than restored.
    view.cursor.setCursorBlock(view.keyShift && this.shiftRemoves() ? CursorTypeEnum.REMOVE : view.cursorType)
  }

  private onRightButton(event: PointerEvent): void {
    const { editor, view } = this
    if (editor.hasActiveCmd || editor.contextMenuController?.isShow) return
    const { canProcessKeyInput, currentHotkey } = editor.hotKeySetting
    // A typed hotkey counts only without Ctrl and Shift. Unless canReplayCmd accepts the event,
    // the right button then starts that command and clears the input, while without such a hotkey
    // it opens the menu.
    const isTyped = canProcessKeyInput && currentHotkey && !event.ctrlKey && !event.shiftKey
    if (editor.canReplayCmd(event) || !isTyped) triggerContextMenu(view.getOriginPosByEvent(event), editor)
    if (editor.canReplayCmd(event)) editor.replayCmd()
    else if (isTyped && !editor.hasActiveCmd) {
      editor.triggerCmd(currentHotkey.commandName)
      editor.inputViewController.clearAcquireInput()
    }
  }

  /** The window lost the keyboard or the pointer: nothing is held any more. */
  release(): void {
    // A key released in another window sends no keyup here. Dispatching one lets onKeyUp and other
    // listeners of the same event drop the held state, such as keyShift.
    for (const key of ['Shift', 'Control']) this.view.pageEvents.onKeyUp.dispatch(new KeyboardEvent('keyup', { key }))
    this.fingers.release()
    if (this.view.middleEntered) this.endPan()
  }

  // ----- keys -----

  onKeyDown(event: KeyboardEvent): void {
    const { view, editor } = this
    // Handled before the command sees the key, so keyShift is right even if the command consumes
    // the event.
    if (event.key === 'Shift' && !event.ctrlKey) {
      view.keyShift = true
      if (this.shiftRemoves()) view.cursor.setCursorBlock(CursorTypeEnum.REMOVE)
    }
    if (!reachesDrawing(event) || editor.activeCmd?.onKeyDown?.(event)) return
    const key = viewKey(event)
    if (!key) return
    // However long a key is held, it was pressed once.
    if (event.repeat) {
      // The browser's own action has to be stopped for repeats too, since they never reach the
      // switch below.
      event.preventDefault()
      return
    }
    const idle = !editor.hasActiveCmd
    switch (key) {
      case 'escape':
        this.onKeyEsc()
        break
      case 'objectSnap':
        event.preventDefault()
        editor.switchActiveByType(SettingType.objectSnap)
        break
      case 'ortho':
        event.preventDefault()
        editor.switchActiveByType(SettingType.ortho)
        break
      case 'suppress':
        event.preventDefault()
        break
      case 'erase':
        if (!idle) return
        this.erase()
        break
      case 'paste':
      case 'pasteAsBlock':
        if (!idle) return
        event.preventDefault()
        editor.triggerCmd(key === 'paste' ? 'paste' : 'pasteByBlock')
        break
      case 'undo':
      case 'redo':
        event.preventDefault()
        // Here key is either 'undo' or 'redo', which are also the names of the editor's methods.
        editor[key]()
        break
      case 'repeat':
        if (!editor.canReplayCmd(event)) return
        event.preventDefault()
        editor.replayCmd()
    }
  }

  /** The command tells what it leaves out. Without anything to erase it would ask. */
  private erase(): void {
    const { data } = this.view.drawing.selectSet
    // One editable, unlocked entity is enough to start the command, even among locked ones. The
    // warning appears only if there is none and something is locked; an empty selection does
    // nothing.
    if (data.some((entity) => entity.editable && !entity.locked)) this.editor.triggerCmd('destroy')
    else if (data.some((entity) => entity.locked)) tell('tips.select.locked', {}, 'warning')
  }

  onKeyUp(event: KeyboardEvent): void {
    if (event.key !== 'Shift') return
    this.view.keyShift = false
    // Any other cursor, such as the one of a running pan, stays as it is.
    if (this.view.cursor.type === CursorTypeEnum.REMOVE) this.view.cursor.setCursorBlock(this.view.cursorType)
  }

  /** While Shift is held, picking takes entities out of a selection; commands may want the key for themselves. */
  private shiftRemoves(): boolean {
    const { editor, view } = this
    const { selectSet } = view.drawing
    if (!editor.hasActiveCmd && !selectSet.getSelectNum()) return false
    const { pressShiftToSwitchOrtho, isPicking } = editor.activeCmd ?? {}
    // Only an explicit false counts: without a command, or if it leaves these fields undefined,
    // the test passes.
    if (pressShiftToSwitchOrtho === false || isPicking === false || view.coordinate.currentUCS) return false
    // The table exception holds for a single selected entity. With two tables the list stays
    // empty, its first type is undefined, and the result is true.
    const selected: DbEntity[] = selectSet.getSelectNum() === 1 ? selectSet.data : []
    return selected[0]?.typeName !== ObjectNameEnum.Table
  }

  onKeyEsc(): void {
    const { editor, view } = this
    editor.recordMacroOption('esc')
    if (editor.hasActiveCmd) editor.pressKeyEsc()
    else {
      editor.idlePointer.cancel()
      view.drawing.selectSet.reset()
      editor.inputViewController.clearAcquireInput()
      editor.inputViewController.hideDynamicInput()
      view.setCursor()
    }
    editor.contextMenuController?.hide()
  }
}
