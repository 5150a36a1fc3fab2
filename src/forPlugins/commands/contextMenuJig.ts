import { BaseDlgJig } from '../../commands/framework/panels/panelJigs.ts'
import type { Keyword } from '../../commands/framework/input/vocabulary.ts'

/** Its stages offer their choices on the command line, and as a menu beside the cursor where typing takes place there. */
export abstract class BaseContextMenuJig<D = any> extends BaseDlgJig<D> {
  private readonly menu = this.inputViewController.createKeywordMenu()

  /** What can be chosen in the present stage. */
  abstract getContextMenuKeywords(): readonly Keyword[]
  /** Receives the value of what was chosen, or its letters, wherever that happened. */
  abstract onHandleContextMenu(value: any): void

  /** Gives the keywords for the prompt. The one with the given value is marked, and Enter chooses it. */
  initContextMenu({ defaultSelectedValue }: { defaultSelectedValue?: unknown } = {}): readonly Keyword[] {
    this.menu.selected = defaultSelectedValue
    this.updateContextMenu()
    return this.menu.keywords
  }

  /** When the stage offers something else than before. */
  updateContextMenu(): void {
    const { menu, view } = this
    menu.keywords = this.getContextMenuKeywords().map((keyword) => {
      const { value = keyword.abbreviation } = keyword
      const handle = () => {
        menu.selected = value
        menu.hide()
        this.onHandleContextMenu(value)
      }
      return { ...keyword, value, handle, isDefault: value !== undefined && value === menu.selected }
    })
    const { cachedMouseEvent } = view
    if (cachedMouseEvent && this.inputViewController.dynamicInput())
      menu.show(view.getOriginPosByEvent(cachedMouseEvent))
  }

  override resetStageStatus(): void {
    this.menu.hide()
    super.resetStageStatus()
  }
  override cleanup(): void {
    this.menu.hide()
    super.cleanup()
  }
}
