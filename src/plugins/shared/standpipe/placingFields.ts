/*
 * Describes the input fields for placing a standpipe as plain data, with defaults, limits and the
 * conditions under which a field applies to the other parameters.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { StandpipeArrangementType, type StandpipeParams } from './standpipeJig.ts'
import { heightLimits } from './updateStandpipeCmd.ts'

const { ANYWHERE, IN_THE_WALL_CORNER, ALONG_THE_WALL } = StandpipeArrangementType
const isFree = ({ arrangementType }: StandpipeParams) => arrangementType === ANYWHERE
/**
 * The index is the stored value of arrangePosition, counted row by row from 0 at the upper left to
 * 8 at the lower right. The default 4 is the middle, so a change of order would alter what stored
 * values mean.
 */
const corners = ['upperLeft', 'top', 'upperRight', 'left', 'middle', 'right', 'lowerLeft', 'bottom', 'lowerRight']

/** What every standpipe is asked for beside its system, number and size: heights, place and label. */
export const placingFields: readonly ParamField<StandpipeParams>[] = [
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
    // One side above 0 is enough here: 500 by 0 still gives the question a meaning, while 0 by 0
    // leaves a point with nothing to choose.
    when: (params) => isFree(params) && params.borderWidth + params.borderHeight > 0,
  },
  { field: 'isDimension', message: 'standpipe.isDimension', kind: 'switch', default: true },
  {
    ...{ field: 'buildingCode', message: 'standpipe.buildingCode', kind: 'text', default: '' },
    // The code goes into the prefix of the label and nowhere else on the standpipe.
    when: ({ isDimension }) => isDimension,
  },
]
