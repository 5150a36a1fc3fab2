import { SettingType } from '#editor/settings/defaults.ts'
import { SwitchModeCmd } from '../framework/switchMode.ts'

/** Shows lines as wide as they are printed, or thin. */
export default class LineWeightDisplayCmd extends SwitchModeCmd {
  override getCurrentStatus(): boolean {
    return this.editor.systemSetting.basicSystemSetting.regular.lwdisplay
  }
  override setCurrentStatus(lwdisplay: boolean): void {
    void this.editor.systemSetting.updateBasicSystemSetting({ regular: { lwdisplay } }, SettingType.lineWeightDisplay)
  }
}
