import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { CustomTypeEnum } from '../../names.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { beginPipelineSetting, getPipelineLayer } from '../../settings/pipelineSetting.ts'
import { goOn } from './goingOn.ts'
import { riseTo } from './rising.ts'
import { type PipeSegment, WaterPipeJig } from './waterPipeJig.ts'

/** Every segment is a step of its own, with all that it changes in the pipes that it meets. */
export default class WaterPipeCmd extends BaseCmd<PipeSegment> {
  declare jig?: WaterPipeJig

  override initJig(attrs: this['attrs']) {
    return new WaterPipeJig(attrs)
  }

  override onEnd(segment?: PipeSegment): Promise<unknown> | undefined {
    if (!segment) return undefined
    const { drawing, view } = this
    const { props, points } = segment
    const drawingRotate = view.coordinate.currentRotate
    const grown = goOn(segment, drawing)
    const committed = commitChanges(this, 'WaterPipeCmd', grown ? [grown.pipe] : [], (transaction) => {
      beginPipelineSetting(transaction)
      for (const point of points) riseTo({ point, props, drawingRotate }, transaction)
      if (grown) {
        grown.pipe.setByGeoLine(grown.axis)
        transaction.updateEntity(grown.pipe)
      } else {
        const layer = getPipelineLayer(PipelineLayerCategories.PIPELINE, props.type, drawing)
        transaction.newEntity(CustomTypeEnum.WATER_PIPE, {
          ...newEntityAttrs(drawing),
          ...(layer && { layerId: pipelineLayerId(layer, transaction) }),
          position: { x: 0, y: 0 },
          customedProps: props,
        })
      }
    })
    view.snapUtil.clearViewBbox?.()
    return committed
  }

  override undo(): void {
    const isStored = this.jig?.stepBack()
    if (isStored === undefined) this.cancel()
    if (isStored !== false) void this.editor.undo(true)
  }
}
