/*
 * Edits a placed straight stair with the same panel and fields that are used for drawing one, so a
 * changed field affects both.
 */
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { EditObjectCmd } from '../../../../shared/objects/editObject.ts'
import { lineStairFields } from './lineStairParams.ts'

export default class UpdateLineStairCmd extends EditObjectCmd {
  protected readonly label = 'UpdateLineStairCmd'
  protected readonly kind = {
    typeName: ArchObjectNameEnum.LineStair,
    panelKey: 'DRAW_LINE_STAIR',
    fields: lineStairFields,
  }
}
