/*
 * A multiple choice with an extra entry, '*', that stands for all options. It exists only in the
 * list: onChange gets the real values.
 */
import { useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'

const ALL = '*'

/** Some of the options, or all of them at once. */
export default function SeveralField({ id, field, value = [], onChange }: FieldProps<(string | number)[]>) {
  const text = useText()
  const options = (field.options ?? []).map((option) => ({
    value: option.value,
    label: option.message ? text(option.message) : option.value,
  }))
  const every = options.map((option) => option.value)
  const isAll = every.every((one) => value.includes(one))
  const take = (next: (string | number)[]) => {
    // While all are chosen the list shows just '*'. Picking 'a' then gives ['*', 'a'] and leaves
    // ['a']; removing '*' leaves nothing.
    if (isAll) onChange(next.includes(ALL) ? next.filter((one) => one !== ALL) : [])
    else onChange(next.includes(ALL) ? every : next)
  }
  return (
    <ListSelect
      id={id}
      mode="multiple"
      maxTagCount={1}
      options={[{ value: ALL, label: text('field.several.all') }, ...options]}
      value={isAll ? [ALL] : value}
      onChange={take}
    />
  )
}
