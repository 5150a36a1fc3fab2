import { CustomTypeEnum } from '../../names.ts'
import { amount, heightField, rotateField } from '../../../shared/objects/fields.ts'
import { DbSymbolDevice } from '../../../shared/objects/symbolDevice.ts'

/** A pump, a tank or another machine, as it is drawn in the library. */
export class DbEquipment extends DbSymbolDevice {
  static override readonly typeName: string = CustomTypeEnum.Device
  static override readonly defaultProps: object = { elevation: 0, scale: 1, lineIds: [] }
  readonly fields = [
    heightField,
    amount('scale', 'wsd.object.scale', { default: 1, min: 0.01, max: 1000, step: 0.1 }),
    rotateField,
    {
      ...{ field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '' },
      library: { major: 'wsd', folder: '设备' },
    } as const,
  ]
}
