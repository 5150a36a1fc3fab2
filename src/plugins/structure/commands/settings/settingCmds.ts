import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { type DbUDO, setUDO } from '#database/core/tables/udo.ts'
import { DialogCmd } from '#commands/framework/panels/dialogCmd.ts'
import { tell } from '#common/program/notify.ts'
import { DbUser } from '#common/user.ts'
import { filled, getColumnSetting, getWallPillarSetting, withChanges } from '../../settings/settings.ts'

/** Text styles and layer standard. The dialog stores its own changes. */
export class StructureSettingCmd extends DialogCmd {
  override execute(): void {
    if (DbUser.instance.isLogin()) super.execute()
    else {
      tell('tips.layer.signIn', {}, 'warning')
      this.endWithoutJig()
    }
  }
}

/** Opens a dialog with a copy of a setting and stores each record that it answers, until it is closed. */
abstract class SettingDialogCmd extends BaseCmd {
  protected abstract readonly label: string
  protected abstract setting(): DbUDO
  /** What the dialog has shown: a colleague may store other values while it is open. */
  private shown: DbUDO['properties'] = {}

  override execute(): void {
    this.externalUI = this.findExternalUI()
    this.status = 'running'
    const end = () => {
      if (!this.isStoped) this.endWithoutJig()
    }
    // Nothing would ever end it.
    if (!this.externalUI?.showModal) end()
    this.shown = filled(this.setting())
    this.showExternalUI({ setting: structuredClone(this.shown) }, (data, result) => {
      if (result !== 'apply') end()
      else if (data) this.store(data)
    })
  }

  private store(properties: DbUDO['properties']): void {
    const setting = this.setting()
    const { shown } = this
    this.shown = properties
    void commitChanges(this, this.label, [setting], (transaction) => {
      setting.updateProperties(() => withChanges(setting, shown, properties))
      setUDO(setting, transaction)
    })
  }
}

export class WallPillarSettingCmd extends SettingDialogCmd {
  protected readonly label = 'WallPillarSettingCmd'
  protected setting() {
    return getWallPillarSetting(this.drawing)
  }
}

export class ColumnSettingCmd extends SettingDialogCmd {
  protected readonly label = 'ColumnSettingCmd'
  protected setting() {
    return getColumnSetting(this.drawing)
  }
}
