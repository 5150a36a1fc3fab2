import type { ParamField } from '#common/program/paramFields.ts'
import type { Refusal } from '../../objects/stairs/refusal.ts'

/** The values of a panel after one of them was changed: others may follow from it. */
export type Link<P> = (params: P, field: string, value: unknown) => P | Refusal

/** Lengths above zero, typed in the units of the drawing. */
export const lengthField = <P>(field: Extract<keyof P, string>, message: string, value: number): ParamField<P> => ({
  ...{ field, message, kind: 'linear-unit', default: value },
  min: 1,
})
export const countField = <P>(field: Extract<keyof P, string>, message: string, value: number): ParamField<P> => ({
  ...{ field, message, kind: 'int-number', default: value },
  min: 1,
})
export const switchField = <P>(field: Extract<keyof P, string>, message: string, value = false): ParamField<P> => ({
  ...{ field, message, kind: 'switch', default: value },
})

/** How the storey shows its stairs: on the lowest nothing is seen behind the cut, the top one has none. */
export const storeyField = <P>(field: Extract<keyof P, string>, value: number): ParamField<P> => ({
  ...{ field, message: 'arch.stair.storey', kind: 'select', default: value },
  options: ['first', 'middle', 'top'].map((name, at) => ({ value: at, message: `arch.stair.storey.${name}` })),
})
