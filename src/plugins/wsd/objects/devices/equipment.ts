import { WaterType } from '../../names.ts'
import { amount, heightField, rotateField, yesNo } from '../../../shared/objects/fields.ts'
import { DbSymbolDevice } from '../../../shared/objects/symbolDevice.ts'

/** A pump, a tank or another machine, as it is drawn in the library. */
export class DbEquipment extends DbSymbolDevice {
  static override readonly typeName: string = WaterType.Device
  static override readonly defaultProps: object = { elevation: 0, scale: 1, lineIds: [], shieldingLine: false }
  readonly fields = [
    heightField,
    amount('scale', 'word.scale', { default: 1, min: 0.01, max: 1000, step: 0.1 }),
    rotateField,
    yesNo('shieldingLine', 'wsd.jl.shieldingLine'),
    {
      ...{ field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '' },
      library: { major: 'wsd', folder: '设备' },
    } as const,
  ]

  /** The pipe goes on behind it. */
  override gapOn(): number {
    return this.customedProps.shieldingLine ? this.symbolWidth : 0
  }
}
