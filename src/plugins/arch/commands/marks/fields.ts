import type { ParamField } from '#common/program/paramFields.ts'
import { arrowOptions } from '#database/entities/dimension/properties.ts'
import { _VCH_DIM, _VCH_LABEL, type TextStyleValues } from '#database/styles/textStyles.ts'

/** Values that several marks ask for. */

export const textField = (field: string, message: string, value = ''): ParamField<any> => ({
  field,
  message,
  kind: 'signedText',
  default: value,
})
/** Numbers and names without signs. */
export const plainField = (field: string, message: string, value = ''): ParamField<any> => ({
  ...textField(field, message, value),
  kind: 'text',
})
export const textStyleField: ParamField<any> = {
  field: 'textStyleId',
  message: 'word.textStyle',
  kind: 'textStyle',
  default: '',
}
/** The numbers in the circles of indexes are labels, not texts of a dimension. */
const NUMBER_STYLE = 'indexTextStyleId'
/** What a mark takes where nobody has chosen a text style. */
export const usualStyle = (field: string): TextStyleValues => (field === NUMBER_STYLE ? _VCH_LABEL : _VCH_DIM)
export const numberStyleField: ParamField<any> = {
  ...{ ...textStyleField, field: NUMBER_STYLE, message: 'arch.index.numberStyle' },
  options: [{ value: _VCH_LABEL.name }],
}
/** On paper. */
export const heightField = (field = 'fontSize', message = 'wsd.common.textHeight', value = 3.5): ParamField<any> => ({
  field,
  message,
  kind: 'number',
  default: value,
  min: 0.5,
  max: 100,
  step: 0.5,
  unit: 'mm',
})
export const arrowFields: readonly ParamField<any>[] = [
  {
    field: 'arrow1',
    message: 'arch.mark.arrow',
    kind: 'select',
    default: 'closedFilled',
    options: arrowOptions.map(({ value, labelIntlId }) => ({ value, message: labelIntlId })),
  },
  {
    field: 'arrowSize',
    message: 'arch.mark.arrowSize',
    kind: 'number',
    default: 3,
    min: 0.1,
    max: 100,
    step: 0.5,
    unit: 'mm',
  },
]

/** Where texts stand on their line. */
export const alignmentField: ParamField<any> = {
  field: 'alignment',
  message: 'arch.mark.alignment',
  kind: 'select',
  default: 'start',
  options: [
    { value: 'start', message: 'arch.mark.start' },
    { value: 'middle', message: 'arch.mark.middle' },
    { value: 'end', message: 'arch.mark.atEnd' },
  ],
}

/** Lengths and ratios that are never negative. */
export const numberField = (field: string, message: string, value: number): ParamField<any> => ({
  field,
  message,
  kind: 'number',
  default: value,
  min: 0,
})
