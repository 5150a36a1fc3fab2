import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { ParamField } from '#common/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { directions, type StandpipeProps } from '#plugins/shared/standpipe/standpipe.ts'
import { smallCircle, styleOf } from '#plugins/shared/standpipe/style.ts'
import { EditObjectCmd, EditObjectJig, type ObjectEdit } from '../../../shared/objects/editObject.ts'
import { CustomTypeEnum } from '../../names.ts'
import type { PipelineLayer } from '../../settings/defaults.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { getPipelineSetting } from '../../settings/pipelineSetting.ts'
import { materialOptions } from '../../settings/translated.ts'
import { diameterOptions, heightLimits } from './standpipeFields.ts'

/** Those that the setting has for standpipes. */
const layersOf = (drawing: DbDrawing): readonly PipelineLayer[] =>
  getPipelineSetting(drawing).pipelineLayers.find(({ category }) => category === PipelineLayerCategories.STANDPIPE)
    ?.layers ?? []

class UpdateStandpipeJig extends EditObjectJig {
  protected override valuesOf(standpipe: ObjectEdit['original']): Record<string, unknown> {
    return { ...super.valuesOf(standpipe), layerName: standpipe.layer?.name }
  }
}

const fields: readonly ParamField<StandpipeProps>[] = [
  { field: 'number', message: 'standpipe.number', kind: 'text', default: '' },
  { field: 'diameter', message: 'standpipe.diameter', kind: 'select', default: 100, options: diameterOptions },
  {
    ...{ field: 'material', message: 'standpipe.material', kind: 'select', default: '' },
    options: materialOptions,
  },
  { field: 'bottomElevation', message: 'standpipe.bottom', kind: 'number', default: 0, ...heightLimits },
  { field: 'topElevation', message: 'standpipe.top', kind: 'number', default: 3, ...heightLimits },
  {
    ...{ field: 'direction', message: 'standpipe.direction', kind: 'select', default: 'unknown' },
    options: directions.map((value) => ({ value, message: `standpipe.${value}` })),
  },
  {
    ...{ field: 'radius', message: 'standpipe.radius', kind: 'number', default: 0.5 },
    ...{ min: 0.1, max: 100, step: 0.5, unit: 'mm' },
  },
  { field: 'radiusOfSmallCircle', message: 'standpipe.style', kind: 'standpipeStyle', default: 0 },
]

/** Shows the values of a standpipe beside the drawing. Pipes and labels follow each change. */
export default class UpdateStandpipeCmd extends EditObjectCmd {
  protected readonly label = 'UpdateStandpipeCmd'
  protected get kind() {
    const options = layersOf(this.drawing).map(({ layerName: value }) => ({ value }))
    const layer = { field: 'layerName', message: 'wsd.object.layer', kind: 'select', default: '', options }
    return {
      typeName: CustomTypeEnum.WSD_STANDPIPE,
      panelKey: 'update-stand-pipe-panel',
      fields: [...fields, layer],
    }
  }

  override initJig(attrs: this['attrs']) {
    return new UpdateStandpipeJig(attrs, this.kind)
  }
  protected override change(
    original: ObjectEdit['original'],
    { layerName, ...changes }: Record<string, unknown>,
    transaction: BatchRequestTransaction,
  ): void {
    const props = { ...(original.customedProps as StandpipeProps), ...changes }
    // A second circle is half as large as the first.
    const radiusOfSmallCircle = smallCircle(styleOf(props.radiusOfSmallCircle), props.radius)
    const layer = layersOf(this.drawing).find((one) => one.layerName === layerName)
    const layerId = (layer && pipelineLayerId(layer, transaction)) ?? original.attrs.layerId
    original.replaceAttrs({ ...original.attrs, layerId, customedProps: { ...props, radiusOfSmallCircle } })
  }
}
