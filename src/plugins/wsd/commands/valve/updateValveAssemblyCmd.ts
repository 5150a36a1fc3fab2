/*
 * Edits a placed valve, with the symbol chosen by folder.
 */
import type { ObjectEdit } from '../../../shared/objects/editObject.ts'
import UpdatePlacedValveCmd from '../../../shared/pipes/valves/updatePlacedValveCmd.ts'
import { valveChoice } from './symbolGroups.ts'

export default class UpdateValveAssemblyCmd extends UpdatePlacedValveCmd {
  protected override get kind() {
    const { fields, ...kind } = super.kind
    // The inherited symbolId field gives way to those in valveChoice, one for each folder.
    return { ...kind, fields: [...fields.filter(({ field }) => field !== 'symbolId'), ...valveChoice] }
  }
  /** Looking into another folder changes nothing. */
  override onEnd(edit?: ObjectEdit): Promise<unknown> | undefined {
    // The group only steers the panel: a change of group alone leaves no keys, so super.onEnd
    // isn't called.
    const { group: _folder, ...changes } = edit?.changes ?? {}
    return edit && Object.keys(changes).length ? super.onEnd({ ...edit, changes }) : undefined
  }
}
