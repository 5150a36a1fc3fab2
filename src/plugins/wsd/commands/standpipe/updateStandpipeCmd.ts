import type { ParamField } from '#common/paramFields.ts'
import { directions, type StandpipeProps } from '#plugins/shared/standpipe/standpipe.ts'
import { smallCircle, styleOf } from '#plugins/shared/standpipe/style.ts'
import { EditStairCmd, type StairEdit } from '../../../arch/commands/stairs/editStair.ts'
import { CustomTypeEnum } from '../../names.ts'
import { pipeMaterials } from '../../settings/defaults.ts'
import { diameterOptions, heightLimits } from './standpipeFields.ts'

const fields: readonly ParamField<StandpipeProps>[] = [
  { field: 'number', message: 'standpipe.number', kind: 'text', default: '' },
  { field: 'diameter', message: 'standpipe.diameter', kind: 'select', default: 100, options: diameterOptions },
  {
    ...{ field: 'material', message: 'standpipe.material', kind: 'select', default: '' },
    options: pipeMaterials.map((value) => ({ value })),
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
export default class UpdateStandpipeCmd extends EditStairCmd {
  protected readonly label = 'UpdateStandpipeCmd'
  protected readonly kind = {
    typeName: CustomTypeEnum.WSD_STANDPIPE,
    panelKey: 'update-stand-pipe-panel',
    fields,
  }

  /** A second circle is half as large as the first. */
  override onEnd(edit?: StairEdit): Promise<unknown> | undefined {
    if (!edit) return undefined
    const { radius, radiusOfSmallCircle } = { ...(edit.original.customedProps as StandpipeProps), ...edit.changes }
    const changes = { ...edit.changes, radiusOfSmallCircle: smallCircle(styleOf(radiusOfSmallCircle), radius) }
    return super.onEnd({ ...edit, changes })
  }
}
