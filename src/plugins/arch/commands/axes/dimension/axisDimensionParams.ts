/*
 * Describes the parameters of axis numbering as panel fields, with their defaults and the
 * conditions under which they apply. `type` chooses between the fields for several axes and those
 * for one; for one axis, `singleType` then chooses which texts apply. `isClose` serves both, and
 * `lineLength` counts only while it is off.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { RowParams, SingleParams } from './axisRow.ts'

export interface AxisDimensionParams extends RowParams, SingleParams {
  type: 'single' | 'multiple'
  /** Of the next numbering; without one it is 1 or A. */
  multipleStartNum: string
}

type Field = ParamField<AxisDimensionParams>
const isMultiple = ({ type }: AxisDimensionParams) => type === 'multiple'
/**
 * Makes the condition for the texts of one single type. `of('singleType2')` holds for type
 * 'single' with that choice; under 'multiple' it fails even if `singleType` still has that value.
 */
const of = (singleType: SingleParams['singleType']) => (params: AxisDimensionParams) =>
  !isMultiple(params) && params.singleType === singleType

const written = (field: Field['field'], message: string, value: string, when: Field['when']): Field => ({
  ...{ field, message: `arch.axisDimension.${message}`, kind: 'text', default: value, when },
})
/**
 * The first of `values` is the default, so their order matters: `type` starts as 'multiple',
 * labelled `arch.axisDimension.type.multiple`.
 */
const choice = (field: Field['field'], values: readonly string[], when?: Field['when']): Field => ({
  ...{ field, message: `arch.axisDimension.${field}`, kind: 'select', default: values[0], when },
  options: values.map((value) => ({ value, message: `arch.axisDimension.${field}.${value}` })),
})

export const axisDimensionFields: readonly Field[] = [
  choice('type', ['multiple', 'single']),
  written('multipleStartNum', 'multipleStartNum', '', isMultiple),
  choice('multipleType', ['double', 'single'], isMultiple),
  choice('multipleRule', ['changeEnd', 'changeNum'], isMultiple),
  choice('singleType', ['singleType1', 'singleType2', 'singleType3', 'singleType4'], (params) => !isMultiple(params)),
  written('singleType1', 'number', '1', of('singleType1')),
  written('singleType2', 'numbers', '1, 3', of('singleType2')),
  written('singleType3', 'numbers', '1, 3, 6', of('singleType3')),
  written('singleType4_start', 'first', '1', of('singleType4')),
  written('singleType4_end', 'last', '15', of('singleType4')),
  { field: 'isClose', message: 'arch.axisDimension.isClose', kind: 'switch', default: false },
  {
    ...{ field: 'lineLength', message: 'arch.axisDimension.lineLength', kind: 'number', default: 5, unit: 'mm' },
    ...{ min: 0, max: 1000, when: ({ isClose }) => !isClose },
  },
]
