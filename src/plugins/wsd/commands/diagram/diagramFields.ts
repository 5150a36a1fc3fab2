/*
 * Holds the settings of a system diagram and describes the panel field for each of them.
 * `diagram.ts` reads the values while building records, and the jig offers `diagramFields` to the
 * user.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { systemOptions } from '../../settings/translated.ts'

/** "riserMask" writes the labels that standpipes have, "extractionMask" leaders with the same text. */
export type RiserMark = 'riserMask' | 'extractionMask'

export interface DiagramParams {
  /** The systems that are shown. */
  categoryies: string[]
  scaleX: number
  scaleY: number
  /**
   * In degrees. The field allows 1 to 179, since at 0 or 180 depth would fall onto the level
   * direction and the plan would collapse into lines.
   */
  angle: number
  markRiser: boolean
  dimension: RiserMark
}

/**
 * The lower limit above zero keeps the plan from being flattened or mirrored.
 */
const scale = (field: 'scaleX' | 'scaleY'): ParamField<DiagramParams> => ({
  ...{ field, message: `wsd.diagram.${field}`, kind: 'number', default: 1 },
  ...{ min: 0.01, max: 100, step: 0.1 },
})

export const diagramFields: readonly ParamField<DiagramParams>[] = [
  {
    ...{ field: 'categoryies', message: 'wsd.diagram.systems', kind: 'several' },
    ...{ default: systemOptions.map(({ value }) => value), options: systemOptions },
  },
  scale('scaleX'),
  scale('scaleY'),
  {
    ...{ field: 'angle', message: 'wsd.diagram.angle', kind: 'number', default: 45, unit: '°' },
    ...{ min: 1, max: 179, step: 5 },
  },
  { field: 'markRiser', message: 'wsd.diagram.markRiser', kind: 'switch', default: false },
  {
    ...{ field: 'dimension', message: 'wsd.diagram.dimension', kind: 'select', default: 'riserMask' },
    options: ['riserMask', 'extractionMask'].map((value) => ({ value, message: `wsd.diagram.${value}` })),
    // Offered only while labels are on; `markRecord` tests the switch before it reads this choice.
    when: ({ markRiser }) => markRiser,
  },
]
