import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { EditStairCmd } from '../editStair.ts'
import { lineStairFields } from './lineStairParams.ts'

export default class UpdateLineStairCmd extends EditStairCmd {
  protected readonly label = 'UpdateLineStairCmd'
  protected readonly kind = {
    typeName: ArchObjectNameEnum.LineStair,
    panelKey: 'DRAW_LINE_STAIR',
    fields: lineStairFields,
  }
}
