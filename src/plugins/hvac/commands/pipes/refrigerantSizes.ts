import type { ParamField } from '#common/program/paramFields.ts'
import { PiplelineSmallCategories, refrigerationDiameters } from '../../names.ts'

export const isRefrigerant = (kind: unknown): boolean => kind === PiplelineSmallCategories.REFRIGERATION_PIPE

/** Of the two lines of a refrigerant standpipe, in place of its diameter; `kindKey` names the value that tells its kind. */
export const refrigerantSizes = (kindKey: string): ParamField[] =>
  (['liquid', 'gas'] as const).map((line) => ({
    ...{ field: `${line}Pipe`, message: `hvac.pipe.${line}`, kind: 'select', default: line === 'gas' ? 12.7 : 6.35 },
    ...{
      options: refrigerationDiameters.map((value) => ({ value })),
      when: (values) => isRefrigerant(values[kindKey]),
    },
  }))
