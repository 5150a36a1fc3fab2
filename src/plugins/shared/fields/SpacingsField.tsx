/*
 * Edits a list of widths as short text. What is typed stays a draft until Enter or blur; then it
 * is read into pairs and handed on as single widths, or refused with a warning.
 */
import { Input } from 'antd'
import { useEffect, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { handlerDataList, pairsOf, spacingText, updateShowDataList } from './spacings.ts'

/** Widths of bays, typed as "3*3600 4200". Enter and leaving take them. */
export default function SpacingsField({ id, value = [], onChange }: FieldProps<number[]>) {
  const text = useText()
  const pairs = pairsOf(value)
  const known = spacingText(pairs)
  const [typed, setTyped] = useState(known)
  // A value changed from outside replaces the draft.
  useEffect(() => setTyped(known), [known])

  const take = () => {
    // Leaving an untouched field must not report a change.
    if (typed === known) return
    const { text: read, pairs: next, isRead } = updateShowDataList(typed, pairs)
    if (!isRead) tell('field.spacings.wrong', {}, 'warning')
    setTyped(read)
    if (isRead) onChange(handlerDataList(next))
  }
  return (
    <Input
      id={id}
      value={typed}
      placeholder={text('field.spacings.example')}
      onChange={(event) => setTyped(event.target.value)}
      onPressEnter={take}
      onBlur={take}
    />
  )
}
