import { Input, Switch } from 'antd'
import {
  type ComponentType,
  type KeyboardEvent,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react'
import { tell } from '#common/program/notify.ts'
import { type ParamField, shownParams } from '#common/program/paramFields.ts'
import { plainNumber } from '#common/page/typing.ts'
import { useKit, useText } from '../context.ts'
import type { DialogContentProps } from './DialogHost.tsx'
import { MAIN_BUTTON } from './DialogFrame.tsx'
import { DraggablePanel } from './DraggablePanel.tsx'
import { Editing } from './editing.ts'
import { ListSelect } from '../fields/ListSelect.tsx'
import { NumberInput } from '../fields/NumberInput.tsx'
import { Slot } from './Slot.tsx'

type Params = Record<string, any>

export interface ParamPanelInputs {
  /** Message identifier. */
  title: string
  fields: readonly ParamField[]
  params?: Params
  /** Each change is a step of the drawing: what is typed counts when the field is left. */
  isEditMode?: boolean
  /** Gets `update`, by which the command shows other values. */
  handle?: { update?(inputs: { params?: Params }): void; latest?(): Params }
}

/** For panels that are more than their fields. */
interface Extras {
  /** The values after one of them was changed. Nothing refuses it; whoever does has told the user why. */
  link?(params: Params, field: string, value: unknown): Params | undefined
  above?(params: Params): ReactNode
  below?(params: Params): ReactNode
}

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
  /** Half a number is no value yet. */
  waits?: boolean
}

/** The nearest value that a field takes, when what was typed is none. */
function limitPassed(typed: string, { min = -Infinity, max = Infinity }: ParamField): number | undefined {
  const number = typed.trim() ? Number(plainNumber(typed)) : Number.NaN
  return number < min ? min : number > max ? max : undefined
}

/** How long a hand rests behind a whole number, in milliseconds. */
const REST = 500

/**
 * Keeps what is being typed until it is whole: half a number is no value. Where it only shows in a preview it counts as
 * soon as the hand rests, or goes on over the drawing; otherwise when the field is left.
 */
function useDraft<T>(onChange: (value: T) => void, waits?: boolean) {
  const draft = useRef<{ value: T }>(undefined)
  const latest = useRef(onChange)
  latest.current = onChange
  const resting = useRef<AbortController>(undefined)
  const drop = useCallback(() => {
    resting.current?.abort()
    draft.current = undefined
  }, [])
  useEffect(() => drop, [drop])
  const hand = () => {
    const whole = draft.current
    drop()
    if (whole) latest.current(whole.value)
  }
  const type = (value: T) => {
    drop()
    // Nothing is drawn or stored before a dialog is confirmed, and its buttons must not move under a click.
    if (!waits && document.activeElement?.closest('.ant-modal')) {
      latest.current(value)
      return
    }
    draft.current = { value }
    if (waits) return
    const { signal } = (resting.current = new AbortController())
    const timer = setTimeout(hand, REST)
    signal.addEventListener('abort', () => clearTimeout(timer))
    // A click there takes what was typed before it.
    document.addEventListener('pointerdown', hand, { capture: true, signal })
    document.addEventListener('pointermove', ({ target }) => target instanceof HTMLCanvasElement && hand(), {
      capture: true,
      signal,
    })
  }
  return { type, hand, drop }
}

/** Of what is no number the widget goes back to the known value, without a word. What is too small or large it corrects. */
function NumberField({ id, field, value, onChange, waits }: FieldProps<number>) {
  const typed = useRef('')
  const state = useRef<'idle' | 'typing' | 'givenUp'>('idle')
  const { type, hand, drop } = useDraft(onChange, waits)
  const leave = () => {
    const { current: text } = typed
    const limit = limitPassed(text, field)
    const isNone = Number.isNaN(Number(plainNumber(text)))
    if (isNone) tell('tips.notANumber', { text }, 'warning')
    else if (limit !== undefined)
      tell(limit === field.min ? 'tips.tooSmall' : 'tips.tooLarge', { text, limit }, 'warning')
    typed.current = ''
    if (isNone || limit !== undefined) drop()
    if (state.current !== 'typing') return
    state.current = 'idle'
    hand()
  }
  const take = (next: number) => {
    if (next === limitPassed(typed.current, field)) return
    if (state.current === 'idle') onChange(next)
    else if (state.current === 'typing') type(next)
  }
  return (
    <NumberInput
      id={id}
      min={field.min}
      max={field.max}
      step={field.step}
      suffix={field.unit}
      value={value}
      onInput={(text) => {
        typed.current = text
        // The widget tells nothing of a number that is the known one again, nor of an emptied field.
        if (!text.trim() || Number(plainNumber(text)) === Number(value)) drop()
      }}
      onFocus={() => {
        state.current = 'typing'
      }}
      onKeyDown={({ key }) => {
        if (key !== 'Escape') return
        state.current = 'givenUp'
        drop()
      }}
      onBlur={leave}
      onChange={(next) => next !== null && take(next)}
    />
  )
}

function TextField({ id, field, value, onChange, waits }: FieldProps<string>) {
  const [written, setWritten] = useState<string>()
  /** Leaving by Esc runs before it is drawn again. */
  const draft = useRef<string>(undefined)
  const write = (next?: string) => {
    draft.current = next
    setWritten(next)
  }
  const leave = () => {
    const { current: next } = draft
    write()
    if (next !== undefined && next !== value) onChange(next)
  }
  return (
    <Input
      id={id}
      suffix={field.unit}
      value={written ?? value}
      onChange={({ target }) => (waits ? write(target.value) : onChange(target.value))}
      onKeyDown={({ key }) => key === 'Escape' && write()}
      onBlur={leave}
    />
  )
}

function SelectField({ id, field, value, onChange }: FieldProps<string | number>) {
  const text = useText()
  const options = field.options?.map((option) => ({
    value: option.value,
    label: option.message ? text(option.message) : (option.label ?? option.value),
  }))
  return <ListSelect id={id} options={options} value={value} onChange={onChange} />
}

const SwitchField = ({ id, value, onChange }: FieldProps<boolean>) => (
  <Switch id={id} size="small" checked={value} onChange={onChange} />
)

const kinds: Readonly<Record<string, ComponentType<FieldProps>>> = {
  number: NumberField,
  text: TextField,
  select: SelectField,
  switch: SwitchField,
}

/** What a panel of a running command shows and changes. */
export function useParams({ dialog, fields, params, handle }: DialogContentProps<ParamPanelInputs>) {
  const [values, setValues] = useState<Params>(() => shownParams(fields, params))
  useEffect(() => {
    if (!handle) return
    const update = (inputs: { params?: Params }) => setValues((known) => ({ ...known, ...inputs.params }))
    handle.update = update
    update({ params: handle.latest?.() })
  }, [handle])
  const change = (changes: Params) => {
    const next = { ...values, ...changes }
    setValues(next)
    dialog.emit('change', next)
  }
  return [values, change] as const
}

/** What was chosen with a click is no draft that could be given up. */
const isWriting = (element: HTMLElement) =>
  element.matches('textarea, input:not([role=combobox], [type=radio], [type=checkbox])')

interface FieldsProps {
  fields: readonly ParamField<any>[]
  values: Params
  onChange(changes: Params): void
}

/** Labels in one column, their fields in the other. */
export function ParamFields({ fields, values, onChange }: FieldsProps) {
  const waits = useContext(Editing)
  const text = useText()
  const id = useId()
  const { dialogs } = useKit()
  // The next panel may have other kinds.
  useEffect(() => void dialogs.fetchPanels('field.'), [dialogs])
  /** As they were when the present field was entered. */
  const before = useRef(values)
  /** Enter takes what was typed, Esc gives it up; both lead back to the drawing, or in a dialog to its main button. */
  const leave = (event: KeyboardEvent, field: string) => {
    const { key } = event
    const element = event.target as HTMLElement
    const isOpenList = element.getAttribute('aria-expanded') === 'true'
    if ((key !== 'Enter' && key !== 'Escape') || isOpenList) return
    const dialog = element.closest('.ant-modal')
    const former = before.current[field]
    const isGivenUp = key === 'Escape' && isWriting(element) && values[field] !== former
    // With nothing to give up Esc closes the dialog, and Enter opens a list.
    if (dialog && (key === 'Escape' ? !isGivenUp : !isWriting(element))) return
    event.stopPropagation()
    if (isGivenUp) onChange({ [field]: former })
    // That button would be pressed by the same key.
    if (dialog) event.preventDefault()
    // What Enter does in the field comes first.
    queueMicrotask(() => {
      element.blur()
      dialog?.querySelector<HTMLElement>(MAIN_BUTTON)?.focus()
    })
  }
  return (
    <div className="param-fields">
      {fields.map((field) => {
        const { field: name, message, kind } = field
        if (field.when?.(values) === false) return null
        const Field = kinds[kind]
        const inputs: FieldProps = {
          id: `${id}${name}`,
          field,
          value: values[name],
          onChange: (value) => onChange({ [name]: value }),
          // Others hand on to their element what they are given.
          ...((kind === 'number' || kind === 'text') && { waits }),
        }
        return (
          <div
            key={name}
            role="presentation"
            onFocus={() => {
              before.current = values
            }}
            onKeyDown={(event) => leave(event, name)}
          >
            <label htmlFor={inputs.id}>{text(message)}</label>
            {Field ? (
              <Field {...inputs} />
            ) : (
              // It keeps its place while it is fetched.
              <div>
                <Slot name={`field.${kind}`} inputs={inputs} />
              </div>
            )}
          </div>
        )
      })}
    </div>
  )
}

/** The values of a running command, from a table of fields. Each change shows in the drawing at once. */
export default function ParamPanel(inputs: DialogContentProps<ParamPanelInputs> & Extras) {
  const text = useText()
  const [values, change] = useParams(inputs)
  const { dialog, title, fields, link, above, below } = inputs
  const changeLinked = (changes: Params) => {
    const [[field, value]] = Object.entries(changes)
    const next = link ? link(values, field, value) : changes
    if (next) change(next)
  }
  return (
    <DraggablePanel dialog={dialog} title={text(title)} left={48} top={100} width={264} saveOptions="commandPanel">
      {above?.(values)}
      <ParamFields fields={fields} values={values} onChange={changeLinked} />
      {below?.(values)}
    </DraggablePanel>
  )
}
