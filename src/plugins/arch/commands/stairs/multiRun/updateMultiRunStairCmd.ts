import { CustomTypeEnum } from '../../../shared/names.ts'
import { EditStairCmd } from '../editStair.ts'
import { multiRunFields } from './multiRunParams.ts'

export default class UpdateMultiRunStairCmd extends EditStairCmd {
  protected readonly label = 'updateMultiRunStair'
  protected readonly kind = {
    typeName: CustomTypeEnum.MULTI_RUN_STAIR,
    panelKey: 'MULTI_RUN_STAIR',
    fields: multiRunFields,
    storageKey: 'MultiRunStairDrawParamsJson',
  }
}
