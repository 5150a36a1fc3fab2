import { Input, type InputRef } from 'antd'
import type { TextAreaRef } from 'antd/es/input/TextArea'
import { useRef } from 'react'
import { tell } from '#common/program/notify.ts'
import { getSpecialSymbol, WRAPPING_SYMBOLS } from '#database/entities/text/specialSymbols.ts'
import { useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import './fields.css'

/** What each button shows. The first ones change the selected letters, the others are signs of their own. */
const signs = {
  superscript: 'x²',
  subscript: 'x₂',
  circle1: '①',
  underline: 'a̲',
  diameter: '⌀',
  degree: '°',
  plusMinus: '±',
  squareMeter: 'm²',
  cubicMeter: 'm³',
  celsius: '℃',
  // Grades of reinforcing steel.
  steel1: 'ϕ',
  steel2: 'ϕ\u0332',
  steel3: 'ϕ\u0333',
  steel4: 'ϕ\u0333\u0305',
} as const
const wraps = (sign: string) => (WRAPPING_SYMBOLS as readonly string[]).includes(sign)

interface SignedTextProps extends FieldProps<string> {
  /** Each line is a row of the mark. */
  isMulti?: boolean
}

/** A text with signs that no keyboard has, and letters that are raised, lowered or stand in a circle. */
export default function SignedTextField({ id, value = '', onChange, isMulti }: SignedTextProps) {
  const text = useText()
  const line = useRef<InputRef>(null)
  const lines = useRef<TextAreaRef>(null)

  const put = (sign: keyof typeof signs) => {
    const element = line.current?.input ?? lines.current?.resizableTextArea?.textArea
    const [start, end] = [element?.selectionStart ?? value.length, element?.selectionEnd ?? value.length]
    if (wraps(sign) && start === end) {
      tell('field.text.selectCharacter', {}, 'warning')
      return
    }
    const next = getSpecialSymbol(value, sign, start, end)
    onChange(next)
    const caret = next.length - (value.length - end)
    requestAnimationFrame(() => element?.setSelectionRange(caret, caret))
  }
  return (
    <div className="signed-text">
      {isMulti ? (
        <Input.TextArea
          id={id}
          ref={lines}
          rows={3}
          value={value}
          onChange={(event) => onChange(event.target.value)}
          // Enter begins a new row here, and the command must not take it.
          onKeyDown={(event) => event.key === 'Enter' && !event.ctrlKey && event.stopPropagation()}
        />
      ) : (
        <Input id={id} ref={line} value={value} onChange={(event) => onChange(event.target.value)} />
      )}
      <div>
        {(Object.keys(signs) as (keyof typeof signs)[]).map((sign) => (
          <button
            key={sign}
            type="button"
            title={text(`field.text.${sign}`)}
            aria-label={text(`field.text.${sign}`)}
            // The selection in the text stays.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => put(sign)}
          >
            {signs[sign]}
          </button>
        ))}
      </div>
    </div>
  )
}

export const SignedRowsField = (props: FieldProps<string>) => <SignedTextField {...props} isMulti />
