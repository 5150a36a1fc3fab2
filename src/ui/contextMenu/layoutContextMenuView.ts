import type { ContextMenuController } from '../overCanvas/menus/contextMenuController.ts'
import { BaseContextMenuView } from '../overCanvas/menus/baseContextMenuView.ts'
import type { ContextMenuPort } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'

/** The menu of the sheet tabs. They lie below the canvas, so it opens upwards and is placed in the window. */
export class LayoutContextMenuView extends BaseContextMenuView {
  declare menuItems: Parameters<ContextMenuPort['setMenuItems']>[0]

  override onInitialized(): void {
    this.menuItems = []
  }

  private get element(): HTMLElement | undefined {
    return (this.contextMenuController as ContextMenuController | undefined)?.el
  }

  protected render(): void {
    this.contextMenuController?.setMenuItems(this.menuItems)
    if (this.element) this.element.style.position = 'fixed'
  }

  /** Page coordinates. */
  override show({ x, y }: Point): void {
    this.render()
    this.contextMenuController?.setPosition({ x, y: y - (this.element?.offsetHeight ?? 0) }, true)
    this.contextMenuController?.show()
  }
}
