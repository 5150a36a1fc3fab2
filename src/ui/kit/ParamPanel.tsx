/*
 * Builds a panel of input fields from a table, for a command that is running. The values live
 * here: they begin with the defaults and the given params, and every edit is emitted as 'change'
 * with the complete set. In the other direction the command can push values in through
 * handle.update. Keys are caught around each field, so Enter and Escape work the same for every
 * kind.
 */
import { Input, InputNumber, Select, Switch } from 'antd'
import { type ComponentType, type KeyboardEvent, useEffect, useId, useRef, useState } from 'react'
import { defaultParams, type ParamField } from '#common/paramFields.ts'
import { useText } from './context.ts'
import type { DialogContentProps } from './DialogHost.tsx'
import { DraggablePanel } from './DraggablePanel.tsx'
import { Slot } from './Slot.tsx'

/**
 * Values by the name of their field.
 */
type Params = Record<string, any>

export interface ParamPanelInputs {
  /** Message identifier. */
  title: string
  fields: readonly ParamField[]
  params?: Params
  /** Gets `update`, by which the command shows other values. */
  handle?: { update?(inputs: { params?: Params }): void }
}

/**
 * Adds this panel to the shared table of inputs, so that its inputs are typed under the key
 * paramPanel.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    paramPanel: ParamPanelInputs
  }
}

/** What the component of a kind is given. */
export interface FieldProps<T = any> {
  id: string
  field: ParamField
  value: T
  onChange(value: T): void
}

/**
 * An emptied field reports null, which is not passed on, so the last number stays in force.
 */
const NumberField = ({ id, field, value, onChange }: FieldProps<number>) => (
  <InputNumber
    id={id}
    min={field.min}
    max={field.max}
    step={field.step}
    suffix={field.unit}
    value={value}
    onChange={(next) => next !== null && onChange(next)}
  />
)

const TextField = ({ id, field, value, onChange }: FieldProps<string>) => (
  <Input id={id} suffix={field.unit} value={value} onChange={(event) => onChange(event.target.value)} />
)

function SelectField({ id, field, value, onChange }: FieldProps<string | number>) {
  const text = useText()
  // An option without a message shows its raw value.
  const options = field.options?.map((option) => ({
    value: option.value,
    label: option.message ? text(option.message) : option.value,
  }))
  return <Select id={id} options={options} value={value} onChange={onChange} />
}

const SwitchField = ({ id, value, onChange }: FieldProps<boolean>) => (
  <Switch id={id} size="small" checked={value} onChange={onChange} />
)

/**
 * Kinds that have a component here. Any other kind is looked up as a panel named 'field.' plus the
 * kind, and gets the same inputs.
 */
const kinds: Readonly<Record<string, ComponentType<FieldProps>>> = {
  number: NumberField,
  text: TextField,
  select: SelectField,
  switch: SwitchField,
}

/** The values of a running command, from a table of fields. Each change shows in the drawing at once. */
export default function ParamPanel({ dialog, title, fields, params, handle }: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const id = useId()
  // Given params override the defaults. This happens on mounting only; later values arrive through
  // handle.update.
  const [values, setValues] = useState<Params>(() => ({ ...defaultParams(fields), ...params }))
  /** As they were when the present field was entered. */
  const before = useRef(values)
  // Merges into what is known, so the command may send just some values. No 'change' is emitted,
  // as the command knows these values already.
  useEffect(() => {
    if (handle) handle.update = (inputs) => setValues((known) => ({ ...known, ...inputs.params }))
  }, [handle])

  // The command gets all values, not just the edited one.
  const change = (next: Params) => {
    setValues(next)
    dialog.emit('change', next)
  }
  /** Enter takes what was typed, Esc gives it up; both lead back to the drawing. */
  const leave = (event: KeyboardEvent, field: string) => {
    const { target, key } = event
    // While a list is open, Enter and Escape belong to it: they choose or close, and the field
    // keeps the focus.
    const isOpenList = (target as HTMLElement).getAttribute('aria-expanded') === 'true'
    if ((key !== 'Enter' && key !== 'Escape') || isOpenList) return
    event.stopPropagation()
    // Only the present field goes back. If it held 5 on entry and 8 was typed, Escape emits the
    // set with 5 again; an unchanged field emits nothing.
    if (key === 'Escape' && values[field] !== before.current[field])
      change({ ...values, [field]: before.current[field] })
    const element = target as HTMLElement
    // What Enter does in the field comes first.
    queueMicrotask(() => element.blur())
  }

  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={264} saveOptions="commandPanel">
      <div className="param-fields">
        {fields.map((field) => {
          const { field: name, message, kind } = field
          // Only an explicit false hides a field, so one without a condition is shown. The value
          // of a hidden field stays in the set and is still emitted.
          if (field.when?.(values) === false) return null
          const Field = kinds[kind]
          const inputs: FieldProps = {
            id: `${id}${name}`,
            field,
            value: values[name],
            onChange: (value) => change({ ...values, [name]: value }),
          }
          return (
            <div
              key={name}
              role="presentation"
              onFocus={() => {
                // Focus events bubble in React, so this wrapper notices the entry into whatever
                // input the field contains. The values of this moment are what Escape returns to.
                before.current = values
              }}
              onKeyDown={(event) => leave(event, name)}
            >
              <label htmlFor={inputs.id}>{text(message)}</label>
              {Field ? <Field {...inputs} /> : <Slot name={`field.${kind}`} inputs={inputs} />}
            </div>
          )
        })}
      </div>
    </DraggablePanel>
  )
}
