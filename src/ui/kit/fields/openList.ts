import type { RefSelectProps } from 'antd'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'

interface Opening {
  open?: boolean
  disabled?: boolean
  onOpenChange?(open: boolean): void
}

/**
 * How every list opens and closes. However it closes, what is typed next belongs to the drawing, unless it stands in a
 * dialog.
 */
export function useOpenList(props: Opening, isOpenFirst = false) {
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
  return { ref: select, open: isOpen, onOpenChange: change, onKeyDown }
}
