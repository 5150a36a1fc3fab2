/*
 * Defines the object that keeps the tray setting in the drawing, and makes existing trays follow
 * its fills. Once initialized, the object adds a follower to its drawing; this looks through
 * pending changes for the setting and puts the trays into the same changes, so that undo takes
 * back both together.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { DbUDO, type UdoAttrs } from '#database/core/tables/udo.ts'
import { isDbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { ElecObjectNameEnum } from '../../names.ts'

const { BRIDGED_SETTING, bridge, bridgeCorner } = ElecObjectNameEnum

/** The systems of trays and their fills. A drawing has one. */
export class DbBridgeSetting extends DbUDO {
  static override readonly typeName = BRIDGED_SETTING
  /**
   * Names the layer ids inside the rows as references; the brackets stand for each row of the
   * list.
   */
  static override readonly refs: readonly RefPath[] = [{ path: 'properties.settingInfo[].layerId' }]

  override onInitialized(): void {
    this._drawing.followers.add(followFills, 'hosted')
  }
}

/**
 * Compares fills by content. Missing attributes give "[null,null]", so a new setting without fills
 * counts as unchanged.
 */
const fillsIn = (attrs?: UdoAttrs): string =>
  JSON.stringify([attrs?.properties?.showHatch, attrs?.properties?.hatchData])

/** Trays are filled as the setting has it, in the same step. */
function followFills(changes: PendingChanges): void {
  const { drawing, createItems, updateItems, destroyItems } = changes
  const isSetting = ({ typeName }: DbObject) => typeName === BRIDGED_SETTING
  const changed = [...createItems.values(), ...updateItems.values()].filter(isSetting)
  const isGone = [...destroyItems.values()].some(isSetting)
  // Edits of layers alone stop here, which spares redrawing all trays. A destroyed setting goes
  // on, since trays then fall back to the usual fills.
  if (!isGone && !changed.some(({ attrs, originAttrs }) => fillsIn(attrs) !== fillsIn(originAttrs))) return
  for (const tray of [bridge, bridgeCorner].flatMap((type) => entitiesOfType(drawing, type))) {
    if (!isDbCustomBlockEntity(tray)) continue
    tray.needUpdateAnonymous = true
    changes.updateEntity(tray)
  }
}
