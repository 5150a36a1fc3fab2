import type { SelectProps } from 'antd'
import { ListSelect } from '../kit/fields/ListSelect.tsx'
import './fields.css'

/** As fields of the drawing's values look. */
export function FieldSelect<V extends string | number>({
  label,
  ...props
}: SelectProps<V> & { label?: string; isOpenFirst?: boolean }) {
  return (
    <ListSelect<V> size="small" className="field-select" aria-label={label} popupMatchSelectWidth={false} {...props} />
  )
}

export interface Option<T> {
  value: T
  label: string
}

interface OptionsProps<T> {
  id?: string
  label?: string
  value: T | string | undefined
  options: readonly Option<T>[]
  onChange(value: T): void
  disabled?: boolean
  isOpenFirst?: boolean
  onOpenChange?(isOpen: boolean): void
}

/** One of a few values of any type. */
export function OptionsField<T>({ value, options, onChange, ...props }: OptionsProps<T>) {
  const at = options.findIndex((option) => option.value === value)
  return (
    <FieldSelect<string>
      {...props}
      // What is none of them is shown as it is.
      value={at < 0 ? String(value ?? '') || undefined : `#${at}`}
      options={options.map((option, i) => ({ value: `#${i}`, label: option.label }))}
      onChange={(key) => onChange(options[Number(key.slice(1))].value)}
    />
  )
}
