import { EventManager } from '#common/events.ts'
import type { NewTab, Tab } from '../protocol.ts'

/** Which tabs there are, and which is on top. What shows them follows `changed`. */
export class TabManager {
  readonly tabMap = new Map<number, Tab>()
  /** -1 while the home page shows alone. */
  currentTabId = -1
  readonly changed = new EventManager()
  private nextId = 0

  createTab(tab: NewTab): number {
    const id = this.nextId++
    this.tabMap.set(id, { ...tab, id })
    this.focusTab(id)
    return id
  }

  /** Without an identifier the home page shows alone. */
  focusTab(id = -1): void {
    if (id !== -1 && !this.tabMap.has(id)) return
    this.currentTabId = id
    this.changed.dispatch()
  }

  /** After the current tab comes the nearest one before it. */
  closeTab(id: number): void {
    this.tabMap.delete(id)
    if (id === this.currentTabId) {
      const before = [...this.tabMap.keys()].filter((other) => other < id)
      this.currentTabId = Math.max(-1, ...before)
    }
    this.changed.dispatch()
  }

  /** The page of a tab is there. */
  reached(id: number): void {
    const tab = this.tabMap.get(id)
    if (tab?.url && !tab.lastUrl) this.update(id, { lastUrl: tab.url })
  }

  update(id: number, attrs: Partial<Pick<Tab, 'type' | 'title' | 'lastUrl'>>): void {
    const tab = this.tabMap.get(id)
    if (!tab) return
    this.tabMap.set(id, { ...tab, ...attrs })
    this.changed.dispatch()
  }
}
