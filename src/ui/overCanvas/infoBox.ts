import type { Point } from '#geometry/base/types.ts'
import { BaseWidget } from './baseWidget.ts'

/** How far above its place the box stands, in pixels. */
const RISE = 30

/** Follows the cursor with a short value, such as an angle. */
export class InfoBox extends BaseWidget {
  private pos: Point = { x: 0, y: 0 }

  protected createElement(page: Document): HTMLElement {
    const el = page.createElement('span')
    el.id = 'infoBox'
    el.className = 'no-border'
    el.hidden = true
    return el
  }

  updatePos(pos: Point): void {
    this.pos = pos
    if (!this.isHided()) this.place()
  }
  override showEl(el = this.el): void {
    super.showEl(el)
    this.place()
  }
  private place(): void {
    const { x, y } = this.pos
    Object.assign(this.el.style, { left: `${x}px`, top: `${y - RISE}px` })
  }

  /** Without a text there is no frame either. */
  updateContent(text: string): void {
    const { el } = this
    el.textContent = text
    el.classList.toggle('no-border', !text)
    this.showEl()
  }
}
