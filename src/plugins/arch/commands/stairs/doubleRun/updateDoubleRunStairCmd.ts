/*
 * Edits a placed double-run stair with the fields, panel and storage key that drawing one uses;
 * the shared command does the rest.
 */
import { ArchType } from '../../../shared/names.ts'
import { EditObjectCmd } from '../../../../shared/objects/editObject.ts'
import { doubleRunFields } from './doubleRunParams.ts'

export default class UpdateDoubleRunStairCmd extends EditObjectCmd {
  protected readonly label = 'UpdateDoubleRunStairCmd'
  protected readonly kind = {
    typeName: ArchType.DOUBLE_RUN_STAIR,
    panelKey: 'DRAW_DOUBLE_RUN_STAIR',
    fields: doubleRunFields,
    storageKey: 'DoubleRunStairDrawParamsJson',
  }
}
