/*
 * Lists the panel fields for placing a standpipe, with the system, number and diameter ahead of
 * the shared placing fields.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { placingFields } from '#plugins/shared/standpipe/placingFields.ts'
import type { StandpipeParams } from '#plugins/shared/standpipe/standpipeJig.ts'
import { nominalDiameters } from '../../settings/diameters.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { systemOptions } from '../../settings/translated.ts'

/**
 * Shared with the command that edits placed standpipes, so both offer the same diameters.
 */
export const diameterOptions = nominalDiameters.map((value) => ({ value }))

/**
 * The number is text, so its default is the string '1', while the diameter is numeric.
 */
export const standpipeFields: readonly ParamField<StandpipeParams>[] = [
  {
    ...{ field: 'pipeType', message: 'standpipe.system', kind: 'select' },
    ...{ default: PipelineKind.feedwater, options: systemOptions },
  },
  { field: 'number', message: 'standpipe.number', kind: 'text', default: '1' },
  { field: 'diameter', message: 'standpipe.diameter', kind: 'select', default: 100, options: diameterOptions },
  ...placingFields,
]
