import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import { BaseWidget } from './baseWidget.ts'
import type { SnapInfo } from '#commands/framework/input/inputPort.ts'

/** From the pointer, in pixels: under the prompt that stands there. */
const OFFSET: Point = { x: 10, y: 38 }

/** Names the guide lines that the pointer follows. */
export class SnapInfoBox extends BaseWidget implements SnapInfo {
  constructor(private readonly view: Pick<ViewHost, 'canvasElement' | 'canvasSize' | 'getTransformInActiveViewport'>) {
    super(view.canvasElement)
  }

  protected createElement(page: Document): HTMLElement {
    const el = page.createElement('div')
    el.className = 'snapInfo'
    el.hidden = true
    el.append('')
    return el
  }

  update(text: string, pos: Point): void {
    const { el, view } = this
    const shown = el.firstChild as Text
    if (shown.data !== text) shown.data = text
    this.showEl()
    const { x, y } = transform(pos, view.getTransformInActiveViewport())
    const { width, height } = view.canvasSize
    // The browser keeps the box inside the canvas; asking for its size would lay out the page at every move.
    const inside = (at: number, size: number) => `min(${at.toFixed()}px, ${size}px - 100%)`
    el.style.transform = `translate(${inside(x + OFFSET.x, width)}, ${inside(y + OFFSET.y, height)})`
  }

  reset(): void {
    if (this.isCreated && !this.isHided()) this.hideEl()
  }
}
