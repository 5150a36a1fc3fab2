/*
 * Sets the command bar to the status in the attributes, or flips it when none is given. Showing
 * happens at once, hiding waits for a yes, and both end in the same recorded switch.
 */
import { ask } from '#common/program/notify.ts'
import { SettingType } from '#editor/settings/defaults.ts'
import { EmptyCmd } from '../framework/baseCmd.ts'

/** Shows and hides the command line. Whoever hides it by accident may not know how to get it back. */
export class SwitchCommandBarCmd extends EmptyCmd {
  override onEnd(): void {
    const isShown = this.attrs.status ?? !this.editor.systemSetting.basicSystemSetting.regular.commandBar
    if (isShown) this.switchTo(true)
    else void this.hide()
  }

  private async hide(): Promise<void> {
    if ((await ask('tips.commandBar.hide', ['noun.yes', 'noun.no'])) === 'noun.yes') this.switchTo(false)
  }

  private switchTo(isShown: boolean): void {
    const { editor, drawing } = this
    const show = (commandBar: boolean) => {
      void editor.systemSetting.updateBasicSystemSetting({ regular: { commandBar } }, SettingType.basicSystem)
      editor.inputViewController.updateCommandBar()
    }
    show(isShown)
    // Both directions go through `show`, so undo and redo refresh the bar along with the setting.
    drawing.operationHistory.recordOperation(
      () => show(isShown),
      () => show(!isShown),
    )
  }
}
