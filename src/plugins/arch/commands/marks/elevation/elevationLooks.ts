import type { ParamField } from '#common/program/paramFields.ts'
import { ELEVATION_TYPE } from '../../../objects/annotation/elevation/elevationProps.ts'
import { heightField, textStyleField } from '../fields.ts'

/** What a level looks like, apart from what it says. */
export const elevationLooks: readonly ParamField<any>[] = [
  { field: 'type', message: 'arch.elevation.type', kind: 'elevationType', default: ELEVATION_TYPE.STANDARD },
  { field: 'fixed', message: 'arch.elevation.fixed', kind: 'number', default: 3, min: 0, max: 6, step: 1 },
  heightField(),
  textStyleField,
  // These two names are crossed, and stored so.
  { field: 'floorBracket', message: 'arch.elevation.elevationsInBrackets', kind: 'switch', default: false },
  { field: 'elevationBracket', message: 'arch.elevation.storeysInBrackets', kind: 'switch', default: false },
]
