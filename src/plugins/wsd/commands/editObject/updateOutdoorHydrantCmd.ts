import { tell } from '#common/program/notify.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import EditFieldsCmd from '../../../shared/objects/editFieldsCmd.ts'
import type { ObjectEdit } from '../../../shared/objects/editObject.ts'
import { symbolsInFolder } from '../../../shared/symbols/symbolsInFolder.ts'
import { OutdoorFireHydrantType } from '../../objects/devices/outdoorHydrant.ts'

/** Another kind has another symbol, which the drawing may not have yet. */
export default class UpdateOutdoorHydrantCmd extends EditFieldsCmd {
  override async onEnd(edit?: ObjectEdit): Promise<unknown> {
    const type = edit?.changes.type as OutdoorFireHydrantType | undefined
    if (!edit || !type) return super.onEnd(edit)
    const { drawing } = this
    const found = await symbolsInFolder('wsd', drawing, 'VWTSYS', '室外').catch(() => [])
    const symbolId = found.find(({ description }) => description === OutdoorFireHydrantType[type])?.id
    if (!symbolId) {
      tell('symbolLibrary.failed', {}, 'warning')
      return undefined
    }
    await loadSymbols(drawing, [symbolId]).catch(() => undefined)
    return super.onEnd({ ...edit, changes: { ...edit.changes, symbolId } })
  }
}
