/*
 * Edits the upper and lower text of a fraction and the kind of its bar. The changes stay in a
 * state of the dialog until they are confirmed, either by the button of the frame or by Enter in
 * one of the fields. Both ways refuse a fraction without any text.
 */
import { Input, type InputRef, Radio } from 'antd'
import { type KeyboardEvent, useRef, useState } from 'react'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import type { Fraction } from './fractions.ts'

declare module '#common/feature.ts' {
  interface PanelInputs {
    stackTextEditor: { fraction: Fraction }
  }
}

/**
 * A radio button needs a value, while a fraction without a bar has an undefined stackType. The
 * group translates between the two in both directions.
 */
const NO_BAR = 'none'

/** Two texts above each other, with a bar between them or without. */
export default function FractionDialog({ dialog, fraction }: DialogContentProps<{ fraction: Fraction }>) {
  const text = useText()
  const [value, setValue] = useState(fraction)
  const first = useRef<InputRef>(null)
  // One filled part is enough: '1' above nothing can be confirmed.
  const isEmpty = value.up === '' && value.down === ''
  const onEnter = (event: KeyboardEvent) => {
    // Comes before the check, so that Enter does not reach handlers further out even when nothing
    // is confirmed.
    event.stopPropagation()
    // During composition Enter belongs to the input method, which takes the word with it.
    if (isEmpty || event.nativeEvent.isComposing) return
    // The value goes out before the dialog closes, so that the opener writes the fraction first
    // and takes the keyboard back afterwards.
    dialog.emit('confirm', value)
    dialog.close('confirm')
  }
  const part = (key: 'up' | 'down') => (
    <div>
      <label htmlFor={`fraction-${key}`}>{text(`textEditor.fraction.${key}`)}</label>
      <Input
        ref={key === 'up' ? first : undefined}
        id={`fraction-${key}`}
        size="small"
        value={value[key]}
        onPressEnter={onEnter}
        onChange={({ target }) => setValue((known) => ({ ...known, [key]: target.value }))}
      />
    </div>
  )
  return (
    <DialogFrame
      dialog={{
        close: dialog.close,
        // Stands between frame and opener to select the first field once the dialog is shown.
        // Every event is still passed on, as the opener waits for some of them.
        emit(event, payload) {
          if (event === 'showed') first.current?.select()
          dialog.emit(event, payload)
        },
      }}
      header={{ titleIntlId: 'textEditor.fraction' }}
      footer={['cancel', 'confirm']}
      width={280}
      value={value}
      clickEvent={(mode) => mode !== 'confirm' || !isEmpty}
    >
      <div className="param-fields">
        {part('up')}
        {part('down')}
        <div>
          <span>{text('textEditor.fraction.bar')}</span>
          <Radio.Group
            size="small"
            optionType="button"
            value={value.stackType ?? NO_BAR}
            onChange={({ target }) =>
              setValue((known) => ({ ...known, stackType: target.value === NO_BAR ? undefined : target.value }))
            }
            options={['horizontal', 'diagonal', NO_BAR].map((kind) => ({
              value: kind,
              label: text(`textEditor.fraction.${kind}`),
            }))}
          />
        </div>
      </div>
    </DialogFrame>
  )
}
