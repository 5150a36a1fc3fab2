/*
 * Shows rows of code and name next to a text field and reports the index of a clicked row through
 * a callback. Filling replaces the rows and then places the box; an empty list hides it. The
 * selected index is kept apart from the rows, so new rows carry no mark until select runs.
 */
import { BaseWidget } from '../baseWidget.ts'
import './hotkeys.css'

export interface ShownHotKey {
  code: string
  name: string
}

/** The commands that a typed text may mean, beside the field in which it stands. */
export class HotKeyListBox extends BaseWidget {
  /** -1 while nothing is. */
  selected = -1

  constructor(
    anchor: HTMLElement,
    private readonly choose: (index: number) => void,
  ) {
    super(anchor)
  }

  protected createElement(page: Document): HTMLElement {
    const el = page.createElement('div')
    el.className = 'hotKeyList'
    el.setAttribute('role', 'listbox')
    el.hidden = true
    // The field keeps the focus.
    el.addEventListener('pointerdown', (event) => event.preventDefault())
    el.addEventListener('click', ({ target }) => {
      // The click may land on the bold code inside a row; beside the rows the index is -1 and
      // nothing is chosen.
      const index = [...el.children].findIndex((item) => item.contains(target as Node))
      if (index >= 0) this.choose(index)
    })
    return el
  }

  populateHotKeyList(items: readonly ShownHotKey[], field: HTMLElement): void {
    const { el } = this
    el.replaceChildren(
      ...items.map(({ code, name }) => {
        const item = el.ownerDocument.createElement('div')
        const key = el.ownerDocument.createElement('b')
        item.setAttribute('role', 'option')
        key.textContent = code
        item.append(key, name)
        return item
      }),
    )
    // Unhidden before placing, because placeAt measures the box.
    el.hidden = !items.length
    if (items.length) this.placeAt(field)
  }

  /** Above the field, below it where there is no room. */
  private placeAt(field: HTMLElement): void {
    const { el, anchor } = this
    const owner = anchor.getBoundingClientRect()
    const { left, top, bottom } = field.getBoundingClientRect()
    const height = el.offsetHeight
    // Window coordinates: with the owner at 100, the field from 130 to 150 and a list 80 high,
    // only 30 are free above, so the list starts at 150, or 50 within the owner.
    const y = top - owner.top >= height ? top - height : bottom
    el.style.left = `${Math.max(0, Math.min(left - owner.left, owner.width - el.offsetWidth))}px`
    el.style.top = `${y - owner.top}px`
  }

  select(index: number): void {
    const { children } = this.el
    this.selected = index
    for (let i = 0; i < children.length; i++) children[i].setAttribute('aria-selected', String(i === this.selected))
  }
  /**
   * From the first row, or from -1, it goes to the last.
   */
  moveSelectionUp(): void {
    const { length } = this.el.children
    this.select(this.selected > 0 ? this.selected - 1 : length - 1)
  }
  /**
   * With three rows, 2 leads back to 0, and -1 starts at 0.
   */
  moveSelectionDown(): void {
    this.select((this.selected + 1) % this.el.children.length)
  }
}
