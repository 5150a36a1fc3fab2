import { SettingType } from '#editor/settings/defaults.ts'
import { EmptyCmd } from '../framework/baseCmd.ts'

/** Lets points fall on the grid, or no longer. */
export default class SwitchGridCmd extends EmptyCmd {
  override onEnd(): void {
    const { isActive } = this.editor.systemSetting.snapSetting.grid
    this.editor.switchActiveByType(SettingType.gridSnap, this.attrs.status ?? !isActive)
  }
}
