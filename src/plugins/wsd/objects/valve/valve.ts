/*
 * Puts a valve on a water pipe, adding the choice of a symbol to the fields shared by placed
 * valves. What depends on the single symbol, such as whether it may stay upright or leaves the
 * pipe whole, is looked up in symbols.ts by its id.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { DbPlacedValve, placedValveFields, type PlacedValveProps } from '#plugins/shared/pipes/valves/placedValve.ts'
import { WaterType } from '../../names.ts'
import { folderOf, leavesPipeWhole, mayStandUpright } from './symbols.ts'

export const valveLibrary = { major: 'wsd', folder: 'VALVE' } as const

const fields: readonly ParamField<PlacedValveProps>[] = [
  ...placedValveFields,
  { field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '', library: valveLibrary },
]

/** On a water pipe. */
export class DbValve extends DbPlacedValve {
  static override readonly typeName: string = WaterType.BASE_WSD_VALVE
  readonly fields = fields

  /** With the folder in which its symbol lies: its panel begins there. */
  override panelValues(): Record<string, unknown> {
    // A symbol in no known folder, such as one of the user's own, opens the panel at "VALVE".
    const group = folderOf(this.customedProps.symbolId, this._drawing) ?? valveLibrary.folder
    return { ...super.panelValues(), group }
  }
  /**
   * Calls the imported function of the same name, not itself.
   */
  override mayStandUpright(symbolId?: string): boolean {
    return mayStandUpright(symbolId)
  }
  protected override leavesPipeWhole(symbolId?: string): boolean {
    return leavesPipeWhole(symbolId)
  }
}
