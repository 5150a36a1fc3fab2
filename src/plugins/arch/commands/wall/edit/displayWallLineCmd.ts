import { getArchSetting, setArchSetting } from '../../../shared/archSettings.ts'
import { ArchCmd } from '../../shared/archCmd.ts'

/** Shows the axes of all walls, or hides them again. The walls follow their drawing's setting by themselves. */
export default class DisplayWallLineCmd extends ArchCmd {
  protected readonly label = 'DisplayWallLineCmd'

  override onEnd(): Promise<unknown> {
    const setting = getArchSetting(this.drawing)
    return this.commit(
      (transaction) => {
        setting.updateProperties((draft) => void (draft.displayWallLine = !draft.displayWallLine))
        setArchSetting(setting, transaction)
      },
      [setting],
    )
  }
}
