/*
 * Defines the values that drawing a pipe asks for, and the panel fields for water and for
 * refrigerant. Both lists start with the kind and end with the same height field; between them
 * water has one diameter, refrigerant a liquid and a gas size.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { diameterOptions, PiplelineSmallCategories, refrigerationDiameters } from '../../names.ts'
import { height } from '../../objects/pipes/properties.ts'
import { hvacOptions } from '../../settings/translated.ts'

export interface PipeDrawingParams {
  /** Its kind in the pipeline setting. */
  pipeLine: string
  /**
   * Asked for with water only; `pipeOf` leaves it out of refrigerant pipes.
   */
  insideDiameter: number
  /** Outer diameters of refrigerant pipes. */
  liquid: number
  gas: number
  /** Metres. */
  elevation: number
}

/**
 * Whatever is not refrigerant counts as water here, so a kind added to the enumeration turns up
 * among the water kinds by itself.
 */
const { REFRIGERATION_PIPE, ...water } = PiplelineSmallCategories
/** All that carries water. */
export const waterKinds = hvacOptions(water)
const sizes = refrigerationDiameters.map((value) => ({ value }))
const elevation = {
  field: 'elevation',
  message: 'wsd.waterPipe.height',
  kind: 'number',
  default: 0,
  ...height,
} as const

export const waterFields = (kind: string): readonly ParamField<PipeDrawingParams>[] => [
  { field: 'pipeLine', message: 'hvac.setting.kind', kind: 'select', default: kind, options: waterKinds },
  {
    ...{ field: 'insideDiameter', message: 'wsd.pipe.diameter', kind: 'select', default: 25 },
    options: diameterOptions.map((value) => ({ value })),
  },
  elevation,
]

export const refrigerantFields: readonly ParamField<PipeDrawingParams>[] = [
  {
    ...{ field: 'pipeLine', message: 'hvac.setting.kind', kind: 'select', default: REFRIGERATION_PIPE },
    options: hvacOptions([REFRIGERATION_PIPE]),
  },
  { field: 'liquid', message: 'hvac.pipe.liquid', kind: 'select', default: 6.35, options: sizes },
  { field: 'gas', message: 'hvac.pipe.gas', kind: 'select', default: 12.7, options: sizes },
  elevation,
]
