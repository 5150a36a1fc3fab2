import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import { readable } from '../../../shared/labels/lineLabel.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import type { WaterPipeProps } from '../../objects/pipe/props.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { DimensionCategories, PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer, getTextStyleByType, textStyleValues } from '../../settings/pipelineSetting.ts'

/**
 * Gives a pipe other values. Its label and its arrow get the layers and the style that its system has for them; `layout` is
 * the angle at which the label is read, in degrees.
 */
export function changePipe(
  pipe: DbWaterPipe,
  changes: Partial<WaterPipeProps>,
  transaction: BatchRequestTransaction,
  layout: number,
): void {
  const { drawing } = transaction
  const { customedProps: own } = pipe
  const layerIn = (group: string) => {
    const record = getPipelineLayer(group, pipe.getCategory(), drawing)
    return record && pipelineLayerId(record, transaction)
  }
  const { TEXT, DIMENSION } = PipelineLayerCategories
  pipe.editEntityByUIParams({
    ...changes,
    ...(changes.labelPipeDim && !own.textLayer && { textLayer: layerIn(TEXT) }),
    ...(changes.showPipeFlow && !own.dimensionLayerId && { dimensionLayerId: layerIn(DIMENSION) }),
  })
  const { text } = pipe.customedProps
  const style = getTextStyleByType(DimensionCategories.PIPE_TEXT, drawing)
  if (own.text || !text) return
  const textStyleId = style && queueTextStyle(transaction, textStyleValues(style)).selId
  pipe.write({ text: { ...text, layout, rotate: readable(text.rotate, layout), ...(textStyleId && { textStyleId }) } })
}
