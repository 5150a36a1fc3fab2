import type { ContextMenuPort } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseWidget } from '../baseWidget.ts'

type MenuItem = Parameters<ContextMenuPort['setMenuItems']>[0][number]

/** The box of clickable entries over the canvas. All menus of an editor share it. */
export class ContextMenuController extends BaseWidget implements ContextMenuPort {
  private staysOpen = false

  protected createElement(page: Document): HTMLElement {
    const el = page.createElement('div')
    el.className = 'contextMenuBox'
    el.setAttribute('role', 'menu')
    el.tabIndex = -1
    el.style.visibility = 'hidden'
    el.addEventListener('contextmenu', (event) => event.preventDefault())
    el.addEventListener('keydown', (event) => this.onKeyDown(event))
    page.addEventListener('pointerdown', this.onPress, true)
    page.addEventListener('mousedown', this.keepFocus, true)
    return el
  }

  /** The press that opens a menu would take the keyboard away from it. */
  private readonly keepFocus = (event: Event): void => {
    if (!this.staysOpen && this.isShow && !this.el.contains(event.target as Node)) event.preventDefault()
  }

  private readonly onPress = ({ target }: Event): void => {
    if (!this.staysOpen && this.isShow && !this.el.contains(target as Node)) this.hide()
  }

  private onKeyDown(event: KeyboardEvent): void {
    const items = [...this.el.children] as HTMLElement[]
    const at = items.indexOf(event.target as HTMLElement)
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (event.key === 'Escape') this.hide()
    else if (step) items[(at + step + items.length) % items.length]?.focus()
    else {
      // Whoever turns to the drawing has done with the menu.
      if (event.key === 'Delete' || (event.key.length === 1 && event.key !== ' ')) this.hide()
      return
    }
    event.preventDefault()
    event.stopPropagation()
  }

  get isShow(): boolean {
    return this.el.style.visibility !== 'hidden'
  }

  setMenuItems(items: MenuItem[]): void {
    const { el } = this
    el.replaceChildren(
      ...items.map(({ name, icon, handle }) => {
        const item = el.ownerDocument.createElement('button')
        item.type = 'button'
        item.setAttribute('role', 'menuitem')
        if (icon) item.dataset.icon = icon
        // A user may have written the name.
        item.textContent = name
        item.addEventListener('click', () => {
          this.hide()
          handle()
        })
        return item
      }),
    )
  }

  setPosition({ x, y }: Point, canBeyond = false): void {
    const { el, anchor } = this
    const place = (at: number, size: number, room: number) => (canBeyond ? at : Math.max(0, Math.min(at, room - size)))
    el.style.left = `${place(x, el.offsetWidth, anchor.clientWidth)}px`
    el.style.top = `${place(y, el.offsetHeight, anchor.clientHeight)}px`
  }

  /** With the flag a click outside doesn't hide the box. */
  show(noNeedHideWithClick = false): void {
    this.staysOpen = noNeedHideWithClick
    this.el.style.visibility = 'visible'
    this.el.classList.add('open')
    this.el.focus({ preventScroll: true })
  }

  hide(): void {
    if (!this.isShow) return
    const { el } = this
    // What is typed next belongs to the drawing.
    if (el.contains(el.ownerDocument.activeElement)) (el.ownerDocument.activeElement as HTMLElement).blur()
    el.style.visibility = 'hidden'
    el.classList.remove('open')
    // A menu outside the canvas may have placed the box in the window.
    el.style.position = ''
  }

  override destroy(): void {
    const page = this.anchor.ownerDocument
    page.removeEventListener('pointerdown', this.onPress, true)
    page.removeEventListener('mousedown', this.keepFocus, true)
    super.destroy()
  }
}
