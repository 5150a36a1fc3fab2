/*
 * Passes each keystroke on through `onChange`, and reports a settled text through `onSearch`, once
 * per change, whichever of Enter, blur or clearing settles it.
 */
import { SearchOutlined } from '@ant-design/icons'
import { Input } from 'antd'
import { useRef } from 'react'
import { useText } from '../context.ts'

interface Props {
  title?: string
  value: string
  onChange(text: string): void
  /** The text is settled: Enter, leaving the field or clearing it. */
  onSearch?(text: string): void
}

/** A title with a field that searches what stands below. */
export function SearchHeader({ title, value, onChange, onSearch }: Props) {
  const text = useText()
  // The text last reported; the first `value` counts as reported, so leaving an untouched field
  // searches nothing.
  const searched = useRef(value)
  const search = (wanted: string) => {
    if (wanted === searched.current) return
    searched.current = wanted
    onSearch?.(wanted)
  }
  return (
    <div className="search-header">
      <span>{title}</span>
      <Input
        allowClear
        aria-label={text('noun.keyword')}
        placeholder={text('noun.keyword')}
        suffix={<SearchOutlined aria-hidden />}
        value={value}
        onChange={(event) => {
          onChange(event.target.value)
          // `value` still holds the old text here, so the empty one is passed directly.
          if (!event.target.value) search('')
        }}
        onBlur={() => search(value)}
        onPressEnter={(event) => {
          // This Enter only takes the composed word.
          if (event.nativeEvent.isComposing) return
          event.stopPropagation()
          search(value)
        }}
      />
    </div>
  )
}
