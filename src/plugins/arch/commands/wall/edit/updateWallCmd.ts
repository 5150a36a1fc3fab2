/*
 * Edits the parameters of selected walls together in one panel. The object kind translates both
 * ways for EditTogetherCmd: valuesOf turns a wall's stored properties into panel values, and
 * changed turns edited values into new attributes. The two forms differ: the panel has one value
 * for both widths, and insulation is a width there, with 0 for none, where the wall stores a flag
 * beside the width.
 */
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { GeoWall } from '../../../objects/wall/geoWall.ts'
import { isWall, type Wall, type WallParams } from '../../../objects/wall/wallProps.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import type { LayerOf } from '../../shared/archCmd.ts'
import { type EditableKind, EditTogetherCmd } from '../../shared/editTogetherJig.ts'
import { type WallSettings, wallFields } from '../drawWall/wallSettings.ts'

type WallValues = Omit<WallSettings, 'type'>

const fields = wallFields.filter(({ field }) => field !== 'type') as unknown as readonly ParamField<WallValues>[]

const kind: EditableKind<WallValues> = {
  ask: 'arch.updateWall.select',
  matches: isWall,
  fields: () => fields,
  valuesOf(entity) {
    const { leftWidth, rightWidth, leftInsulation, rightInsulation, ...own } = (entity as Wall).customedProps
    const values = Object.fromEntries(fields.map(({ field }) => [field, own[field as keyof typeof own]]))
    // The derived values follow the spread so that they win: a stored insulation width of 50 with
    // its flag off shows as 0.
    return {
      ...values,
      widths: { leftWidth, rightWidth },
      leftInsulationWidth: leftInsulation ? own.leftInsulationWidth : 0,
      rightInsulationWidth: rightInsulation ? own.rightInsulationWidth : 0,
    } as WallValues
  },
  changed(entity, { widths, ...changes }) {
    const { leftInsulationWidth: left, rightInsulationWidth: right } = changes
    // Values that did not change may be absent: missing widths spread to nothing, and an undefined
    // insulation width leaves its flag alone. A left width of 0 clears leftInsulation, 50 sets it.
    // The entity itself is not altered here.
    const customedProps: WallParams = {
      ...(entity as Wall).customedProps,
      ...changes,
      ...widths,
      ...(left !== undefined && { leftInsulation: left > 0 }),
      ...(right !== undefined && { rightInsulation: right > 0 }),
    }
    return { ...entity.attrs, customedProps }
  },
}

/** Opened by a double click as well. */
export default class UpdateWallCmd extends EditTogetherCmd<WallValues> {
  protected readonly label = 'UpdateWallCmd'
  protected readonly kind = kind

  /** A wall that is no curtain wall any more keeps its layer. */
  protected override layerFor({ customedProps }: ObjectAttrs, layerOf: LayerOf): string | undefined {
    return GeoWall.isGrassCurtainWall(customedProps) ? layerOf(LayerTranslateKeyEnum.CURTWALL) : undefined
  }
}
