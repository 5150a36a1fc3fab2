import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { findUDO, type UdoAttrs } from '#database/core/tables/udo.ts'
import { isDbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { entitiesOfType } from '../../shared/lines/beside.ts'
import { DbSharedSetting } from '../../shared/settings/sharedSetting.ts'
import { HvacType } from '../names.ts'

/** Settings that belong to a drawing. What is drawn by them follows in the same step. */
abstract class DbHvacSetting extends DbSharedSetting {
  override onInitialized(): void {
    this._drawing.followers.add(followSettings, 'hosted')
  }
}

export class DbAirDuctSetting extends DbHvacSetting {
  static override readonly typeName = HvacType.AIR_DUCT_SETTING
}
export class DbHvacPipelineSetting extends DbHvacSetting {
  static override readonly typeName = HvacType.PIPELINE_SETTING
}

const { AIR_DUCT_SETTING, PIPELINE_SETTING } = HvacType
const settings: ReadonlySet<string> = new Set([AIR_DUCT_SETTING, PIPELINE_SETTING])
/** Types of what is drawn by the settings. */
export const drawnTypes = Object.values(HvacType).filter((type) => !settings.has(type))
const drawn: ReadonlySet<string> = new Set(drawnTypes)

/** What the widths of lines come from. */
const widthsIn = (attrs?: UdoAttrs) =>
  JSON.stringify([attrs?.properties?.isShowPipeWidth, attrs?.properties?.systemLayers])

function followSettings(changes: PendingChanges): void {
  const { drawing, createItems, updateItems } = changes
  const changed = [...createItems.values(), ...updateItems.values()]
  const ofSetting = changed.filter(({ typeName }) => settings.has(typeName))
  if (ofSetting.some((one) => widthsIn(one.attrs) !== widthsIn(one.originAttrs)))
    for (const entity of drawnTypes.flatMap((type) => entitiesOfType(drawing, type))) {
      if (!isDbCustomBlockEntity(entity)) continue
      entity.needUpdateAnonymous = true
      changes.updateEntity(entity)
    }
  // From the first object on everybody in the drawing goes by what its draughtsman had.
  const own = findUDO(drawing, AIR_DUCT_SETTING)
  const isKept = !own || own.id || own.originAttrs || createItems.has(own.cid)
  if (!isKept && [...createItems.values()].some(({ typeName }) => drawn.has(typeName))) changes.newEntityByDbModel(own)
}
