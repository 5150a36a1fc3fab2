import { CustomTypeEnum } from '../../../shared/names.ts'
import { EditStairCmd } from '../editStair.ts'
import { doubleRunFields } from './doubleRunParams.ts'

export default class UpdateDoubleRunStairCmd extends EditStairCmd {
  protected readonly label = 'UpdateDoubleRunStairCmd'
  protected readonly kind = {
    typeName: CustomTypeEnum.DOUBLE_RUN_STAIR,
    panelKey: 'DRAW_DOUBLE_RUN_STAIR',
    fields: doubleRunFields,
    storageKey: 'DoubleRunStairDrawParamsJson',
  }
}
