import type { ParamField } from '#common/program/paramFields.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { heightField, rotateField } from '../../../shared/objects/fields.ts'
import { DbSymbolDevice } from '../../../shared/objects/symbolDevice.ts'
import { WaterType } from '../../names.ts'

/** Each is called after its symbol in the library. */
export const OutdoorFireHydrantType = { aboveGround: '$VWTSYS$00000483', belowGround: '$VWTSYS$00000385' } as const
export type OutdoorFireHydrantType = keyof typeof OutdoorFireHydrantType

export interface OutdoorHydrantProps {
  type: OutdoorFireHydrantType
  /** Metres. */
  elevation: number
  connectPipeIds: string[]
}

const fields: readonly ParamField<OutdoorHydrantProps & { rotate: number }>[] = [
  {
    ...{ field: 'type', message: 'wsd.outdoorHydrant.type', kind: 'select', default: 'aboveGround' },
    options: Object.keys(OutdoorFireHydrantType).map((value) => ({ value, message: `wsd.outdoorHydrant.${value}` })),
  },
  heightField,
  rotateField,
]

/** A fire hydrant in the street, as large as it is drawn in the library. */
export class DbOutdoorFireHydrant extends DbSymbolDevice {
  static override readonly typeName: string = WaterType.OUTDOOR_FIRE_HYDRANT
  static override readonly lineField = 'connectPipeIds[]'
  static override readonly refs: readonly RefPath[] = lineRefs('connectPipeIds[]')
  static override readonly defaultProps: object = { type: 'aboveGround', elevation: 0, connectPipeIds: [] }
  readonly fields = fields

  /** Each kind has its symbol: without that, as in the palette, it stays what it is. */
  override editEntityByUIParams({ type, ...changes }: Record<string, unknown>): void {
    super.editEntityByUIParams(type && changes.symbolId ? { type, ...changes } : changes)
  }
  override getProperty(): PropertyGroup[] {
    return super.getProperty().map((group) => ({
      ...group,
      items: group.items.map((item) => (item.name === 'type' ? { ...item, disabled: true } : item)),
    }))
  }
}
