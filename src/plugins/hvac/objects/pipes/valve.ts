import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { DbPlacedValve, placedValveFields } from '#plugins/shared/pipes/valves/placedValve.ts'
import { HvacType, HavcFolderNameEnum } from '../../names.ts'

const library = { major: 'hvac', folder: HavcFolderNameEnum.PipeValve }

/** What may sit on pipes, by its picture. */
export const valveSymbolField: ParamField<{ symbolId: string }> = {
  ...{ field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '', library },
}

/** A valve, a meter or another accessory on a pipe. */
export class DbHvacValve extends DbPlacedValve {
  static override readonly typeName: string = HvacType.HVAC_VALVE
  readonly fields = [...placedValveFields, valveSymbolField]

  /** Gauges, supports and the like, of which both ports are one: the pipe runs on below them. */
  override mayStandUpright(symbolId?: string): boolean {
    const { ports = [] } = (this._drawing.getSymbol(symbolId)?.attrs ?? {}) as { ports?: { position: Point }[] }
    return ports.length > 1 && ports.every(({ position }) => samePoint(position, ports[0].position))
  }
  protected override leavesPipeWhole(symbolId?: string): boolean {
    return this.mayStandUpright(symbolId)
  }
  override standsOn(line: ConnectionLine): boolean {
    return line.typeName === HvacType.CONDENSATE_PIPE && super.standsOn(line)
  }
}
