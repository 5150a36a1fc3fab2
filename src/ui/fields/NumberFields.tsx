import {
  angleForm,
  areaForm,
  lengthForm,
  type NumberForm,
  plainForm,
  radianForm,
  readTransparency,
  sweepForm,
  wholeForm,
} from '#common/numbers/numberForms.ts'
import { plainSigns } from '#common/page/typing.ts'
import { useEditor, useText } from '../kit/context.ts'
import type { FieldInputs } from './fieldProps.ts'
import { TypedField } from './TypedField.tsx'

interface Props extends FieldInputs<number> {
  form: NumberForm
  wrong?: string
}

/** A number within the limits of its field. */
export function FormedNumber({ form, wrong = 'field.wrongNumber', field = {}, ...props }: Props) {
  const text = useText()
  const { min = -Infinity, max = Infinity, empty } = field
  const parse = (typed: string) => {
    if (!typed.trim()) return empty
    const value = form.parse(plainSigns(typed))
    return value !== undefined && value >= min && value <= max ? value : undefined
  }
  const tellWrong = (typed: string) => {
    const value = typed.trim() ? form.parse(plainSigns(typed)) : undefined
    if (value === undefined) return text(wrong)
    const bound = value < min ? min : max
    const limit = form.format(bound)
    // The smallest number there is stands for "above 0".
    if (bound === Number.MIN_VALUE) return text('field.above', { limit })
    return form.parse(limit) === bound ? text(value < min ? 'field.atLeast' : 'field.atMost', { limit }) : text(wrong)
  }
  return (
    <TypedField
      {...props}
      format={form.format}
      parse={parse}
      wrong={tellWrong}
      unit={field.unit ?? form.unit}
      inputMode="decimal"
    />
  )
}

/** How the open drawing writes lengths and angles. */
const useVariables = () => useEditor()?.drawing.systemVariable

/** A length in the units of the drawing. */
export function LengthField(props: FieldInputs<number>) {
  return <FormedNumber {...props} form={lengthForm(useVariables())} wrong="field.wrongLength" />
}

/** An area in squares of the unit of the drawing. */
export function AreaField(props: FieldInputs<number>) {
  return <FormedNumber {...props} form={areaForm(useVariables())} />
}

/** An angle in degrees, shown as the drawing counts angles. */
export function AngleField(props: FieldInputs<number>) {
  return <FormedNumber {...props} form={angleForm(useVariables())} wrong="field.wrongAngle" />
}

/** The angle between two directions. */
export function SweepField(props: FieldInputs<number>) {
  return <FormedNumber {...props} form={sweepForm(useVariables())} wrong="field.wrongAngle" />
}

/** An angle in radians, shown in whole degrees. */
export function RadianField(props: FieldInputs<number>) {
  return <FormedNumber {...props} form={radianForm} wrong="field.wrongAngle" />
}

export const PlainNumberField = (props: FieldInputs<number>) => <FormedNumber {...props} form={plainForm} />

export function WholeNumberField(props: FieldInputs<number>) {
  return <FormedNumber {...props} form={wholeForm} wrong="field.wrongWhole" />
}

/** Percent from 0 to 90, "ByLayer" or "ByBlock". */
export function TransparencyField({ value, ...props }: FieldInputs<number | 'ByLayer' | 'ByBlock'>) {
  const text = useText()
  const words = { byLayer: text('field.byLayer'), byBlock: text('field.byBlock') }
  const shown = value === 'ByLayer' ? words.byLayer : value === 'ByBlock' ? words.byBlock : value
  return (
    <TypedField<number | string>
      {...props}
      onChange={(next) => props.onChange(next as number)}
      value={shown}
      format={String}
      parse={(typed) => readTransparency(typed, words)}
      wrong="field.wrongTransparency"
      unit={typeof shown === 'number' ? '%' : undefined}
    />
  )
}
