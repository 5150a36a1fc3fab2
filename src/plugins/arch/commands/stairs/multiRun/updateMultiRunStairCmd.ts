/*
 * Edits a multi-run stair through the same fields, panel key and storage key that drawing one
 * uses, leaving the work to the base class.
 */
import { ArchType } from '../../../shared/names.ts'
import { EditObjectCmd } from '../../../../shared/objects/editObject.ts'
import { multiRunFields } from './multiRunParams.ts'

export default class UpdateMultiRunStairCmd extends EditObjectCmd {
  protected readonly label = 'updateMultiRunStair'
  protected readonly kind = {
    typeName: ArchType.MULTI_RUN_STAIR,
    panelKey: 'MULTI_RUN_STAIR',
    fields: multiRunFields,
    storageKey: 'MultiRunStairDrawParamsJson',
  }
}
