import { type RefSelectProps, Select, type SelectProps } from 'antd'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'

/** Whoever opens a longer list may type what he looks for, if it is made of words. */
const LONG = 12
const isSearched = ({ options = [] }: Pick<SelectProps, 'options'>): boolean =>
  options.length > LONG && options.every(({ label }) => typeof label === 'string' || typeof label === 'number')

/** A list to choose from. However it closes, what is typed next belongs to the drawing, unless it stands in a dialog. */
export function ListSelect<V>(inputs: SelectProps<V> & { isOpenFirst?: boolean }) {
  const { isOpenFirst = false, ...props } = inputs
  const select = useRef<RefSelectProps>(null)
  const [isOpenHere, setIsOpenHere] = useState(isOpenFirst)
  const isOpen = props.open ?? isOpenHere
  const change = (open: boolean) => {
    setIsOpenHere(open)
    props.onOpenChange?.(open)
    if (!open && !select.current?.nativeElement.closest('.ant-modal')) select.current?.blur()
  }
  // With its field a list vanishes and doesn't say so. Still open, it would come back when the command has ended.
  useEffect(() => {
    if (props.disabled && isOpen) change(false)
  })
  /** Esc closes the list, and neither what is around it nor the running command. */
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isOpen || event.key !== 'Escape') return
    event.stopPropagation()
    change(false)
  }
  const list = (
    <Select<V>
      ref={select}
      autoFocus={isOpenFirst}
      showSearch={isSearched(props) ? { optionFilterProp: 'label' } : undefined}
      {...props}
      open={isOpen}
      onOpenChange={change}
      onKeyDown={onKeyDown}
    />
  )
  if (props.mode !== 'multiple') return list
  return (
    <div
      role="presentation"
      style={{ display: 'contents' }}
      // Who leaves with Tab has chosen: the entry that was chosen last would be taken out again.
      onKeyDownCapture={(event) => event.key === 'Tab' && event.stopPropagation()}
    >
      {list}
    </div>
  )
}
