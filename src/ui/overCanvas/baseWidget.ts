import './widgets.css'

/** Something small that lies over the canvas. */
export abstract class BaseWidget {
  private element?: HTMLElement

  /** `anchor` is the canvas. */
  constructor(readonly anchor: HTMLElement) {}

  /** The element, made once and not yet on the page. */
  protected abstract createElement(page: Document): HTMLElement

  protected attach(el: HTMLElement): void {
    this.anchor.parentElement?.append(el)
  }

  create(): HTMLElement {
    if (!this.element) {
      this.element = this.createElement(this.anchor.ownerDocument)
      this.attach(this.element)
    }
    return this.element
  }

  get isCreated(): boolean {
    return this.element !== undefined
  }
  get el(): HTMLElement {
    return this.create()
  }

  hideEl(el = this.el): void {
    if (!el.hidden) el.hidden = true
  }
  showEl(el = this.el): void {
    if (el.hidden) el.hidden = false
  }
  isHided(): boolean {
    return this.el.hidden === true
  }

  destroy(): void {
    this.element?.remove()
    this.element = undefined
  }
}
