import { BaseDlgJig, type DlgHandle } from '#commands/framework/panels/panelJigs.ts'
import { setUDO } from '#database/core/tables/udo.ts'
import { getNumberSetting, type NumberSettingProps } from '../../shared/numberSetting.ts'
import { ArchCmd } from '../shared/archCmd.ts'

/** The panel stays open, and each change in it counts at once. */
class NumberSettingJig extends BaseDlgJig<NumberSettingProps> {
  private panel?: DlgHandle
  private unlisten?: () => void

  private get setting(): NumberSettingProps {
    return structuredClone(getNumberSetting(this.drawing).properties) as NumberSettingProps
  }
  override onPrepare(): void {
    this.panel = this.showDlg('NUMBER_SETTING', { setting: this.setting }, (type, data) => {
      if (type === 'change') void this.submit(data)
      else if (this.isRunning) this.end()
    })
    // After an undo or a colleague's step the panel shows what there is now.
    this.unlisten = this.drawing.events.onCompleteCommit.addEventListener(() =>
      this.panel?.update?.({ setting: this.setting }),
    )
  }
  override onStartStage(): void {
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('arch.numberSetting.help'))
  }
  override onEnterEmpty(): void {
    this.end()
  }
  override cleanup(): void {
    this.unlisten?.()
    super.cleanup()
  }
}

/** What the numbers of doors, windows and holes begin with. Numbers that were given already stay. */
export default class NumberSettingCmd extends ArchCmd<NumberSettingProps> {
  protected readonly label = 'NumberSettingCmd'

  override initJig(attrs: this['attrs']) {
    return new NumberSettingJig(attrs)
  }
  override onEnd(properties?: NumberSettingProps): Promise<unknown> | undefined {
    if (!properties) return undefined
    const setting = getNumberSetting(this.drawing)
    return this.commit(
      (transaction) => {
        setting.replaceAttrs({ ...setting.attrs, properties })
        setUDO(setting, transaction)
      },
      [setting],
    )
  }
}
