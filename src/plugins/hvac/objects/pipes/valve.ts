import type { ParamField } from '#common/paramFields.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { DbPlacedValve, placedValveFields } from '#plugins/shared/pipes/valves/placedValve.ts'
import { CustomTypeEnum, HavcFolderNameEnum } from '../../names.ts'

const library = { major: 'hvac', folder: HavcFolderNameEnum.PipeValve }

/** What may sit on pipes, by its picture. */
export const valveSymbolField: ParamField<{ symbolId: string }> = {
  ...{ field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '', library },
}

/** A valve, a meter or another accessory on a pipe. */
export class DbHvacValve extends DbPlacedValve {
  static override readonly typeName: string = CustomTypeEnum.HVAC_VALVE
  readonly fields = [...placedValveFields, valveSymbolField]

  override standsOn(line: ConnectionLine): boolean {
    return line.typeName === CustomTypeEnum.CONDENSATE_PIPE && super.standsOn(line)
  }
}
