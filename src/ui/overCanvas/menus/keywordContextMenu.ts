/*
 * Turns the keywords of a prompt into menu items and remembers the value that was picked last, so
 * that a later rendering can mark it with another dot.
 */
import { BaseContextMenuView } from './baseContextMenuView.ts'
import type { Keyword } from '#commands/framework/input/vocabulary.ts'

/** The keywords of a prompt as a right-click menu. */
export class KeywordContextMenuView extends BaseContextMenuView {
  declare keywords: readonly Keyword[]
  /** No dots that show what is chosen. */
  declare hideSelected: boolean
  /** Value of the chosen keyword. */
  declare selected?: unknown

  override onInitialized(): void {
    this.keywords = []
    this.hideSelected = false
  }

  protected render(): void {
    this.contextMenuController?.setMenuItems(
      this.keywords.map((keyword) => {
        const { intlId, abbreviation, value, icon, handle } = keyword
        const letters = abbreviation ? ` (${abbreviation.toUpperCase()})` : ''
        // Without the check for undefined, a keyword that has no value would be marked while
        // nothing is selected yet.
        const isSelected = value !== undefined && value === this.selected
        const dot = this.hideSelected ? [] : [isSelected ? 'dot-selected' : 'dot']
        return {
          name: `${this.intl.formatMessage(intlId)}${letters}`.trim(),
          icon: [...dot, ...(icon ? [icon] : [])].join(' ') || undefined,
          handle: () => {
            // Only null or undefined falls back to the abbreviation; a value of 0 or false is
            // passed on as it is.
            this.selected = value ?? abbreviation
            handle?.(this.selected)
          },
        }
      }),
    )
  }
}
