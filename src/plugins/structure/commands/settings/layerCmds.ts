/*
 * Commands that let the user edit the layer names of a setting in one common panel. The base class
 * opens a `LayersJig` on the current setting, remembers what it showed, and on confirmation
 * commits the difference between that and the answer. Subclasses supply the setting, its usual
 * layers and, where needed, a conversion between stored properties and groups or a filter of what
 * is shown.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { type DbUDO, setUDO } from '#database/core/tables/udo.ts'
import {
  defaultColumnLayerValue,
  defaultLayerSettingValue,
  defaultWallColumnValue,
  type LayerItems,
} from '../../settings/defaults.ts'
import {
  getCalcBookLayerSetting,
  getColumnLayerSetting,
  getWallColLayerSetting,
  withChanges,
} from '../../settings/settings.ts'
import { type LayerGroups, LayersJig } from './layersJig.ts'

/** Stores the layers that its panel shows, once they are confirmed. */
abstract class LayersCmd extends BaseCmd<LayerGroups> {
  protected abstract readonly label: string
  protected abstract readonly usual: LayerGroups
  protected abstract setting(): DbUDO

  /**
   * The inverse of `propertiesOf`: a subclass that overrides one has to override the other, or the
   * answer is stored in another shape than it was read.
   */
  protected groupsOf(properties: DbUDO['properties']): LayerGroups {
    return properties
  }
  protected propertiesOf(groups: LayerGroups): object {
    return groups
  }
  protected isShown(_group: string, _item: string): boolean {
    return true
  }
  /** What the panel has shown: a colleague may store other layers while it is open. */
  private shown: LayerGroups = {}

  override initJig(attrs: this['attrs']) {
    const jig = new LayersJig(attrs, {
      ...{ groups: this.groupsOf(this.setting().properties), usual: this.usual },
      isShown: (group, item) => this.isShown(group, item),
    })
    // Taken before anything is typed, with usual values filled in for missing items, so that later
    // differences are the user's own.
    this.shown = jig.result
    return jig
  }
  override onEnd(groups?: LayerGroups): void {
    if (!groups) return
    // Fetched again instead of kept from `initJig`, so the changes go on top of what the drawing
    // has by now.
    const setting = this.setting()
    void commitChanges(this, this.label, [setting], (transaction) => {
      setting.updateProperties(() => withChanges(setting, this.propertiesOf(this.shown), this.propertiesOf(groups)))
      setUDO(setting, transaction)
    })
  }
}

export class ColumnLayerSettingCmd extends LayersCmd {
  protected readonly label = 'ColumnLayerSettingCmd'
  protected readonly usual = defaultColumnLayerValue
  protected setting() {
    return getColumnLayerSetting(this.drawing)
  }
}

/** Another command may follow it, also when the panel was left without an answer. */
export class WallColumnLayerSettingCmd extends LayersCmd {
  protected readonly label = 'WallColumnLayerSettingCmd'
  protected readonly usual = defaultWallColumnValue

  protected setting() {
    return getWallColLayerSetting(this.drawing)
  }
  protected override isShown(group: string, item: string): boolean {
    const { displayFloorPlanLayerFields: plan, displayDetailedLayersFields: details } = this.attrs.dlgProps ?? {}
    // With neither list everything is shown. With just one, the other side is empty: if only the
    // floor plan list is given, no item of `detailLayer` appears. Hidden items still belong to the
    // result, with their values unchanged.
    if (!plan && !details) return true
    return ((group === 'detailLayer' ? details : plan) ?? []).includes(item)
  }

  override onEnd(groups?: LayerGroups): void {
    super.onEnd(groups)
    const { afterCommandName } = this.attrs
    // Runs without regard to `groups`, so an end without an answer stores nothing but still goes
    // on to the next command.
    if (afterCommandName) this.restartCmd(afterCommandName)
  }
  /** Unless it was left for something else. */
  override onCancel(): void {
    const { editor, attrs } = this
    const { commandCount } = editor
    // The count is remembered now and compared after the timeout, when a command that caused the
    // cancel has had time to start. A different count means the user has moved on, and the
    // follow-up is dropped.
    if (attrs.afterCommandName)
      setTimeout(() => editor.commandCount === commandCount && editor.triggerCmd(attrs.afterCommandName))
  }
}

const BOOK = 'calculateBookLayer'

export class CalculationBookLayerSettingsCmd extends LayersCmd {
  protected readonly label = 'CalculationBookLayerSettingsCmd'
  protected readonly usual = { [BOOK]: defaultLayerSettingValue }

  protected setting() {
    return getCalcBookLayerSetting(this.drawing)
  }
  /**
   * This setting keeps its items directly in its properties, while the jig wants groups. One group
   * is wrapped around them here and taken off again in `propertiesOf`.
   */
  protected override groupsOf(properties: DbUDO['properties']): LayerGroups {
    return { [BOOK]: properties as LayerItems }
  }
  protected override propertiesOf({ [BOOK]: items }: LayerGroups): object {
    return items
  }
}
