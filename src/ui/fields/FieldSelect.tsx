import { type RefSelectProps, Select, type SelectProps } from 'antd'
import { type KeyboardEvent, useRef, useState } from 'react'
import { isInDialog } from './fieldProps.ts'
import './fields.css'

/** A list to choose from. However it closes, what is typed next belongs to the drawing, unless it stands in a dialog. */
export function FieldSelect<V extends string | number>(
  inputs: SelectProps<V> & { label?: string; isOpenFirst?: boolean },
) {
  const { label, isOpenFirst = false, ...props } = inputs
  const select = useRef<RefSelectProps>(null)
  const [isOpenHere, setIsOpenHere] = useState(isOpenFirst)
  const isOpen = props.open ?? isOpenHere
  const change = (open: boolean) => {
    setIsOpenHere(open)
    props.onOpenChange?.(open)
    if (!open && !isInDialog(select.current?.nativeElement)) select.current?.blur()
  }
  /** Esc closes the list, and neither the dialog around it nor the selection. */
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isOpen || event.key !== 'Escape') return
    event.stopPropagation()
    change(false)
  }
  return (
    <Select<V>
      ref={select}
      size="small"
      className="field-select"
      aria-label={label}
      autoFocus={isOpenFirst}
      popupMatchSelectWidth={false}
      {...props}
      open={isOpen}
      onOpenChange={change}
      onKeyDown={onKeyDown}
    />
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
