import type { ParamField } from '#common/paramFields.ts'
import { StandpipeArrangementType, type StandpipeParams } from '#plugins/shared/standpipe/standpipeJig.ts'
import { heightLimits } from '#plugins/shared/standpipe/updateStandpipeCmd.ts'
import { nominalDiameters } from '../../settings/diameters.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { systemOptions } from '../../settings/translated.ts'

const { ANYWHERE, IN_THE_WALL_CORNER, ALONG_THE_WALL } = StandpipeArrangementType
const isFree = ({ arrangementType }: StandpipeParams) => arrangementType === ANYWHERE
const corners = ['upperLeft', 'top', 'upperRight', 'left', 'middle', 'right', 'lowerLeft', 'bottom', 'lowerRight']

export const diameterOptions = nominalDiameters.map((value) => ({ value }))

export const standpipeFields: readonly ParamField<StandpipeParams>[] = [
  {
    ...{ field: 'pipeType', message: 'standpipe.system', kind: 'select' },
    ...{ default: PipelineKind.feedwater, options: systemOptions },
  },
  { field: 'number', message: 'standpipe.number', kind: 'text', default: '1' },
  { field: 'diameter', message: 'standpipe.diameter', kind: 'select', default: 100, options: diameterOptions },
  { field: 'bottomElevation', message: 'standpipe.bottom', kind: 'number', default: 0, ...heightLimits },
  { field: 'topElevation', message: 'standpipe.top', kind: 'number', default: 3, ...heightLimits },
  {
    ...{ field: 'arrangementType', message: 'standpipe.arrangement', kind: 'select', default: ANYWHERE },
    options: [ANYWHERE, IN_THE_WALL_CORNER, ALONG_THE_WALL].map((value) => ({
      value,
      message: `standpipe.${value}`,
    })),
  },
  {
    ...{ field: 'distanceToWall', message: 'standpipe.distanceToWall', kind: 'number', default: 200 },
    ...{ min: 0, max: 10_000, unit: 'mm', when: (params) => !isFree(params) },
  },
  {
    ...{ field: 'borderWidth', message: 'standpipe.borderWidth', kind: 'number', default: 0 },
    ...{ min: 0, max: 100_000, unit: 'mm', when: isFree },
  },
  {
    ...{ field: 'borderHeight', message: 'standpipe.borderHeight', kind: 'number', default: 0 },
    ...{ min: 0, max: 100_000, unit: 'mm', when: isFree },
  },
  {
    ...{ field: 'arrangePosition', message: 'standpipe.arrangePosition', kind: 'select', default: 4 },
    options: corners.map((corner, value) => ({ value, message: `standpipe.at.${corner}` })),
    when: (params) => isFree(params) && params.borderWidth + params.borderHeight > 0,
  },
  { field: 'isDimension', message: 'standpipe.isDimension', kind: 'switch', default: true },
  {
    ...{ field: 'buildingCode', message: 'standpipe.buildingCode', kind: 'text', default: '' },
    when: ({ isDimension }) => isDimension,
  },
]
