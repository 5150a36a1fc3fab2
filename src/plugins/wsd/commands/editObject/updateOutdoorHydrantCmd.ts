/*
 * Finds the symbol for a new outdoor hydrant type among those of one folder.
 */
import { symbolsInFolder } from '../../../shared/symbols/symbolsInFolder.ts'
import { OutdoorFireHydrantType } from '../../objects/devices/outdoorHydrant.ts'
import { UpdateKindCmd } from './updateKindCmd.ts'

export default class UpdateOutdoorHydrantCmd extends UpdateKindCmd {
  protected async symbolOf(type: OutdoorFireHydrantType): Promise<string | undefined> {
    const found = await symbolsInFolder('wsd', this.drawing, 'VWTSYS', '室外')
    // The type's enum name must equal a description exactly, or the edit is dropped.
    return found.find(({ description }) => description === OutdoorFireHydrantType[type])?.id
  }
}
