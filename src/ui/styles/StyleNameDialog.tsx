/*
 * Asks for a style name in a small dialog and hands it to the opener through the dialog's events.
 * Each keystroke goes into local state and is checked by nameFault during the same render, so the
 * message, the confirm button and the Enter key all follow one result. The opener learns the name
 * from "confirm" and the chosen base from "change", so it has to remember the latest base itself.
 */
import { Input, type InputRef } from 'antd'
import { type KeyboardEvent, useId, useRef, useState } from 'react'
import { type Option, OptionsField } from '../fields/FieldSelect.tsx'
import { useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { nameFault } from './styleNames.ts'

interface Inputs {
  titleIntlId?: string
  /** Which the new name must not repeat. */
  existStyleNames: readonly string[]
  /** Without blanks and hyphens. */
  isOneWord?: boolean
  /** To begin with. */
  name?: string
  /** What something new can start from. Another choice is told by "change". */
  bases?: readonly Option<string>[]
  base?: string
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    'add-text-style-dialog': Inputs
  }
}

/** Asks for the name of something new, or for another one. It answers "confirm" with the name. */
export default function StyleNameDialog({
  dialog,
  titleIntlId = 'styles.newName',
  existStyleNames,
  isOneWord,
  name = '',
  bases = [],
  ...start
}: DialogContentProps<Inputs>) {
  const text = useText()
  const field = useRef<InputRef>(null)
  const hint = useId()
  const baseField = useId()
  const [base, setBase] = useState(start.base)
  const [value, setValue] = useState(name)
  const fault = nameFault(value, existStyleNames, isOneWord)
  // A blank or unchanged name still blocks confirming, but without a message. When "A" is renamed
  // and "A" is among the taken names, the dialog opens without an error and stays quiet until the
  // text differs.
  const isShown = fault !== undefined && value.trim() !== '' && value !== name
  const onEnter = (event: KeyboardEvent) => {
    event.stopPropagation()
    // While an input method is composing, Enter picks a candidate and must not confirm a
    // half-written name.
    if (fault || event.nativeEvent.isComposing) return
    dialog.emit('confirm', value.trim())
    dialog.close('confirm')
  }
  return (
    <DialogFrame
      dialog={{
        close: dialog.close,
        emit(event, payload) {
          // Selecting has to wait for "showed"; typing then replaces the suggested name. The event
          // is still passed on afterwards, as are all others.
          if (event === 'showed') field.current?.select()
          dialog.emit(event, payload)
        },
      }}
      header={{ titleIntlId }}
      width={320}
      footer={['cancel', 'confirm']}
      value={value.trim()}
      clickEvent={(mode) => mode !== 'confirm' || !fault}
    >
      <Input
        ref={field}
        size="small"
        aria-label={text('styles.name')}
        aria-describedby={isShown ? hint : undefined}
        status={isShown ? 'error' : undefined}
        value={value}
        onChange={({ target }) => setValue(target.value)}
        onPressEnter={onEnter}
      />
      <div id={hint} className="style-name-fault" role={isShown ? 'alert' : undefined}>
        {isShown && text(fault)}
      </div>
      {bases.length > 1 && (
        <div className="param-fields">
          <div>
            <label htmlFor={baseField}>{text('styles.startFrom')}</label>
            <OptionsField
              id={baseField}
              value={base}
              options={bases}
              onChange={(next) => {
                setBase(next)
                dialog.emit('change', next)
              }}
            />
          </div>
        </div>
      )}
    </DialogFrame>
  )
}
