/*
 * Shows a short text in a box beside the pointer. `update` sets the text, turns the drawing
 * position into view pixels and keeps the box inside the element it is anchored to, while `reset`
 * hides it.
 */
import type { Point } from '#geometry/types.ts'
import { transform } from '#geometry/vec.ts'
import type { ViewHost } from '../framework/host.ts'
import { BaseWidget } from '../widgets/baseWidget.ts'
import type { SnapInfo } from './freePoint.ts'

/** From the pointer, in pixels: under the prompt that stands there. */
const OFFSET: Point = { x: 10, y: 38 }

/** Names the guide lines that the pointer follows. */
export class SnapInfoBox extends BaseWidget implements SnapInfo {
  constructor(private readonly view: Pick<ViewHost, 'canvasElement' | 'getTransformInActiveViewport'>) {
    super(view.canvasElement)
  }

  protected createElement(page: Document): HTMLElement {
    const el = page.createElement('div')
    el.className = 'snapInfo'
    el.hidden = true
    return el
  }

  update(text: string, pos: Point): void {
    const { el, anchor } = this
    if (el.textContent !== text) el.textContent = text
    // Must come before the measuring below, since an undisplayed element has an offsetWidth of 0.
    this.showEl()
    const { x, y } = transform(pos, this.view.getTransformInActiveViewport())
    // With an anchor 800 wide and a box 100 wide, x = 750 gives min(760, 700) = 700.
    el.style.left = `${Math.max(0, Math.min(x + OFFSET.x, anchor.clientWidth - el.offsetWidth))}px`
    el.style.top = `${Math.min(y + OFFSET.y, anchor.clientHeight - el.offsetHeight)}px`
  }

  reset(): void {
    if (this.isCreated && !this.isHided()) this.hideEl()
  }
}
