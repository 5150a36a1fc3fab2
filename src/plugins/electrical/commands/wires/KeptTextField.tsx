import { AutoComplete, Button } from 'antd'
import { type KeyboardEvent, useRef, useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { shownName } from '#common/storedNames.ts'
import { Icon } from '#ui/kit/fields/Icon.tsx'
import { useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { stepLoopNumber } from '../../objects/wires/loopNumbers.ts'
import './wires.css'

/**
 * A text that is typed or chosen from a list, which the user makes longer or shorter as he needs it. What is typed counts
 * with Enter or on leaving.
 */
export default function KeptTextField({ id, field, value = '', onChange }: FieldProps<string>) {
  const text = useText()
  const { keptAs = '', options = [] } = field
  const [list, setList] = useState(() =>
    lastUsed.get<string[]>(
      keptAs,
      options.map((option) => String(option.value)),
    ),
  )
  const keep = (next: string[]) => {
    setList(next)
    lastUsed.set(keptAs, next)
  }
  const [draft, setDraft] = useState<string>()
  /** Leaving comes before the next rendering. */
  const latest = useRef<string>(undefined)
  const write = (next: string | undefined) => {
    latest.current = next
    setDraft(next)
  }
  /** Models of the program's own are stored by one name everywhere. */
  const shown = shownName(value)
  const take = (next = latest.current) => {
    write(undefined)
    if (next !== undefined && ![value, shown].includes(next.trim())) onChange(next.trim())
  }
  const onKeyDown = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') write(undefined)
  }
  const typed = (draft ?? shown).trim()
  return (
    <AutoComplete
      id={id}
      className="kept-text"
      popupMatchSelectWidth={false}
      // Enter takes what was typed, not what the list happens to begin with.
      defaultActiveFirstOption={false}
      filterOption={(search, option) => draft === undefined || String(option?.value).includes(search.trim())}
      value={draft ?? shown}
      onSearch={write}
      onSelect={take}
      onBlur={() => take()}
      onKeyDown={onKeyDown}
      options={list.map((one) => ({
        value: one,
        label: (
          <span className="kept-entry">
            <span>{one}</span>
            <button
              type="button"
              aria-label={text('electrical.list.remove', { text: one })}
              title={text('electrical.list.remove', { text: one })}
              // Neither chosen nor left.
              onMouseDown={(event) => event.preventDefault()}
              onClick={(event) => {
                event.stopPropagation()
                keep(list.filter((other) => other !== one))
              }}
            >
              ×
            </button>
          </span>
        ),
      }))}
      popupRender={(menu) => (
        <>
          {menu}
          {typed && !list.includes(typed) && (
            <Button
              type="text"
              size="small"
              block
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => keep([...list, typed])}
            >
              {text('electrical.list.add', { text: typed })}
            </Button>
          )}
        </>
      )}
    />
  )
}

/** With buttons to the next one and back. */
export function LoopNumberField(props: FieldProps<string>) {
  const text = useText()
  const { value = '', onChange } = props
  const step = (by: 1 | -1, icon: string, label: string) => (
    <button
      type="button"
      title={text(label)}
      aria-label={text(label)}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => onChange(stepLoopNumber(value, by))}
    >
      <Icon name={icon} size={16} />
    </button>
  )
  return (
    <div className="loop-number">
      <KeptTextField {...props} />
      {step(1, 'wireStepUp', 'electrical.loopNumber.next')}
      {step(-1, 'wireStepDown', 'electrical.loopNumber.former')}
    </div>
  )
}
