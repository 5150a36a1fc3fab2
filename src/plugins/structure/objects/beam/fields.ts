/*
 * Describes the width, type and line type of a beam as input fields with their limits and choices.
 * The defaults repeat those of DbBeam.defaultProps, so both places must change together.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { BeamLineTypeEnum, BeamTypeEnum } from '../../names.ts'
import type { BeamProps } from './shape.ts'

/**
 * The ends and the neighbour ids are left out, as they come from geometry and joints.
 */
export type BeamLook = Pick<BeamProps, 'width' | 'type' | 'beamLineType'>

/** What is asked for when a beam is drawn, and when it is changed. */
export const beamFields: readonly ParamField<BeamLook>[] = [
  { field: 'width', message: 'structure.beam.width', kind: 'number', default: 300, min: 1, max: 1e5, unit: 'mm' },
  {
    ...{ field: 'type', message: 'structure.beam.type', kind: 'select', default: BeamTypeEnum.Main },
    options: Object.values(BeamTypeEnum).map((value) => ({ value, message: `structure.beam.type.${value}` })),
  },
  {
    ...{ field: 'beamLineType', message: 'structure.beam.lineType', kind: 'select', default: BeamLineTypeEnum.dashed },
    options: Object.values(BeamLineTypeEnum).map((value) => ({ value, message: `structure.beam.lineType.${value}` })),
  },
]
