/*
 * Offers the inner circle as three styles although the value is a number: styleOf finds the style
 * of the present number, and smallCircle turns the chosen style back into one.
 */
import { useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'
import { smallCircle, styleOf } from './style.ts'

/** The inner circle as the setting names it. */
export default function StandpipeStyleField({ id, value, onChange }: FieldProps<number>) {
  const text = useText()
  const options = (['single', 'double', 'solid'] as const).map((style) => ({
    value: style,
    label: text(`standpipe.style.${style}`),
  }))
  return (
    <ListSelect
      id={id}
      options={options}
      value={styleOf(value)}
      onChange={(style) => onChange(smallCircle(style, 1))}
    />
  )
}
