import type { ContextMenuPort } from '#editor/ports.ts'
import type { Point } from '#geometry/base/types.ts'

interface MenuView {
  readonly editor: {
    readonly contextMenuController?: ContextMenuPort
    readonly intl: { formatMessage(id: string): string }
  }
}

/** The base of right-click menus. A menu fills the editor's box each time that it is shown. */
export abstract class BaseContextMenuView<V extends MenuView = MenuView> {
  constructor(readonly view: V) {
    this.onInitialized?.()
  }

  onInitialized?(): void
  /** Puts the entries into the box. */
  protected abstract render(): void

  get contextMenuController(): ContextMenuPort | undefined {
    return this.view.editor.contextMenuController
  }
  get intl() {
    return this.view.editor.intl
  }
  get isShow(): boolean {
    return this.contextMenuController?.isShow ?? false
  }

  show(pos: Point, canBeyond?: boolean, noNeedHideWithClick?: boolean): void {
    this.render()
    this.contextMenuController?.setPosition(pos, canBeyond)
    this.contextMenuController?.show(noNeedHideWithClick)
  }
  hide(): void {
    this.contextMenuController?.hide()
  }
}
