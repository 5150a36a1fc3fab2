import { ViewCubeWidget } from '../overCanvas/viewCubeWidget.ts'
import { storeTwist, turnView } from '#commands/view/turn.ts'
import { EventManager } from '#common/events.ts'
import { readLocal, writeLocal } from '#common/page/storage.ts'
import type { GpuDrawingView } from '#editor/view/gpuDrawingView.ts'

const STORAGE_KEY = 'viewcube'

/** Kept on this machine for all drawings. */
export const isViewCubeShown = (): boolean => readLocal<boolean>(STORAGE_KEY, false)
const QUARTER = Math.PI / 2

/** The compass in the corner of the canvas, by which the plan is turned on the screen. */
export class ViewCube {
  private readonly widget: ViewCubeWidget
  readonly changed = new EventManager()

  constructor(private readonly view: GpuDrawingView) {
    this.widget = new ViewCubeWidget(view.canvasElement)
  }

  get isShow(): boolean {
    return isViewCubeShown()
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
    turnView(this.view, angle)
  }

  /** To the next quarter turn from the axes in which the user works. */
  turnQuarter(direction: 1 | -1): void {
    const { twistAngle, coordinate } = this.view
    const quarters = Math.round((twistAngle - coordinate.currentAngle) / QUARTER)
    this.turnTo((quarters + direction) * QUARTER + coordinate.currentAngle)
    this.store(twistAngle)
  }

  /** `before` is how the plan was turned until now. */
  store(before: number): void {
    storeTwist(this.view, before)
  }

  destroy(): void {
    if (this.widget.isCreated) this.widget.destroy()
  }
}
