import { Input, type InputRef } from 'antd'
import { type KeyboardEvent, useId, useReducer, useRef } from 'react'
import { shownName } from '#common/storedNames.ts'
import { useText } from '../kit/context.ts'
import { backToDrawing, type FieldInputs } from './fieldProps.ts'
import './fields.css'

export interface TypedFieldProps<T> extends FieldInputs<T> {
  format(value: T): string
  /** Nothing for a text that is no value. */
  parse(text: string): T | undefined
  /** Message identifier: what is wrong with a text that is no value. Or what says it of the text. */
  wrong?: string | ((text: string) => string)
  unit?: string
  inputMode?: 'decimal' | 'text'
  placeholder?: string
}

/**
 * A value that is typed. Enter and leaving take it, Esc gives it up. What is no value changes nothing: after Enter it
 * stays to be corrected, after leaving the old one is back.
 */
export function TypedField<T>(props: TypedFieldProps<T>) {
  const { id, label, value, onChange, disabled, format, parse, wrong = 'field.wrong', unit } = props
  const text = useText()
  const hint = useId()
  const input = useRef<InputRef>(null)
  /** Leaving by Esc runs before React has drawn the old text again. */
  const typed = useRef<string>(undefined)
  const isWrong = useRef(false)
  const [, draw] = useReducer((count: number) => count + 1, 0)
  const known = value === undefined || value === null ? '' : typeof value === 'string' ? value : undefined
  const shown = known ?? format(value as T)

  const type = (next: string | undefined, refused = false) => {
    typed.current = next
    isWrong.current = refused
    draw()
  }
  /** Whether nothing is left to be corrected. */
  const take = (): boolean => {
    const draft = typed.current
    if (draft === undefined) return true
    // Rounded for the eye, an untouched value would lose its digits.
    if (draft === shown) {
      type(undefined)
      return true
    }
    const next = parse(draft)
    if (next === undefined) return false
    type(undefined)
    if (next !== value) onChange(next)
    return true
  }

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return
    if (event.key === 'Enter') {
      if (take()) backToDrawing(input.current?.input)
      else {
        event.stopPropagation()
        type(typed.current, true)
        input.current?.select()
      }
    } else if (event.key === 'Escape' && typed.current !== undefined) {
      event.stopPropagation()
      type(undefined)
      backToDrawing(input.current?.input)
    }
  }

  return (
    <span className="typed-field">
      <Input
        ref={input}
        id={id}
        aria-label={label}
        aria-invalid={isWrong.current}
        aria-describedby={isWrong.current ? hint : undefined}
        status={isWrong.current ? 'error' : undefined}
        size="small"
        inputMode={props.inputMode}
        placeholder={props.placeholder}
        disabled={disabled}
        title={shown}
        value={typed.current ?? shown}
        suffix={unit && <span className={`field-unit${unit.endsWith('²') ? ' square' : ''}`}>{shownName(unit)}</span>}
        onFocus={() => input.current?.select()}
        onChange={(event) => type(event.target.value)}
        onBlur={() => {
          if (!take()) type(undefined)
        }}
        onKeyDown={onKeyDown}
      />
      {isWrong.current && (
        <span id={hint} className="field-wrong" role="alert">
          {typeof wrong === 'string' ? text(wrong) : wrong(typed.current ?? '')}
        </span>
      )}
    </span>
  )
}

/** Stands for the end of a line, which a field of one line would swallow. */
const LINE_END = '↵'

/** A text, such as a name. */
export default function TextField({ value, ...props }: FieldInputs<string>) {
  return (
    <TypedField
      {...props}
      value={typeof value === 'string' ? value.replaceAll('\n', LINE_END) : value}
      format={String}
      parse={(typed) => typed.replaceAll(LINE_END, '\n')}
    />
  )
}
