import { SwitchModeCmd } from '../framework/switchMode.ts'

/** Shows and hides the command line. */
export class SwitchCommandBarCmd extends SwitchModeCmd {
  override getCurrentStatus(): boolean {
    return this.editor.systemSetting.basicSystemSetting.regular.commandBar
  }
  override setCurrentStatus(commandBar: boolean): void {
    void this.editor.systemSetting.updateBasicSystemSetting({ regular: { commandBar } })
    this.editor.inputViewController.updateCommandBar()
  }
}
