import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import type { ObjectEdit } from '../../../shared/objects/editObject.ts'
import type { WaterPipeProps } from '../../objects/pipe/props.ts'
import { isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { DimensionCategories, PipelineLayerCategories } from '../../settings/kinds.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { getPipelineLayer, getTextStyleByType, textStyleValues } from '../../settings/pipelineSetting.ts'
import EditFieldsCmd from '../../../shared/objects/editFieldsCmd.ts'

/** Shows the values of a pipe beside the drawing. Its label and its arrow get the layers that its system has for them. */
export default class UpdateWaterPipeCmd extends EditFieldsCmd {
  protected override readonly label = 'UpdateWaterPipeCmd'

  protected override change(
    pipe: ObjectEdit['original'],
    changes: Partial<WaterPipeProps>,
    transaction: BatchRequestTransaction,
  ): void {
    if (!isDbWaterPipe(pipe)) return
    const { customedProps: own } = pipe
    const layerIn = (group: string) => {
      const record = getPipelineLayer(group, pipe.getCategory(), this.drawing)
      return record && pipelineLayerId(record, transaction)
    }
    const { TEXT, DIMENSION } = PipelineLayerCategories
    pipe.editEntityByUIParams({
      ...changes,
      ...(changes.labelPipeDim && !own.textLayer && { textLayer: layerIn(TEXT) }),
      ...(changes.showPipeFlow && !own.dimensionLayerId && { dimensionLayerId: layerIn(DIMENSION) }),
    })
    const { text } = pipe.customedProps
    const style = getTextStyleByType(DimensionCategories.PIPE_TEXT, this.drawing)
    if (own.text || !text || !style) return
    pipe.write({ text: { ...text, textStyleId: queueTextStyle(transaction, textStyleValues(style)).selId } })
  }
}
