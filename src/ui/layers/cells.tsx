import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  type UIEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'

export const ROW_HEIGHT = 25
/** Rows above and below those that are seen; they are made anew only after so many were scrolled by. */
const SPARE_ROWS = 12

export interface SeenRows {
  box: RefObject<HTMLDivElement | null>
  onScroll(event: UIEvent<HTMLElement>): void
  /** The first row that has to exist, and how many follow. */
  start: number
  count: number
}

/** Of a list that scrolls, the rows that can be seen, and some more. */
export function useSeenRows(): SeenRows {
  const box = useRef<HTMLDivElement>(null)
  const [first, setFirst] = useState(0)
  const [height, setHeight] = useState(0)
  useLayoutEffect(() => {
    const element = box.current
    if (!element) return
    const observer = new ResizeObserver(() => setHeight(element.clientHeight))
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  const onScroll = ({ currentTarget }: UIEvent<HTMLElement>) => {
    const row = Math.floor(currentTarget.scrollTop / ROW_HEIGHT)
    setFirst(row - (row % SPARE_ROWS))
  }
  return {
    box,
    onScroll,
    start: Math.max(0, first - SPARE_ROWS),
    count: Math.ceil(height / ROW_HEIGHT) + 3 * SPARE_ROWS,
  }
}

const focusField = (cell: HTMLElement | null) => cell?.querySelector('input')?.focus()

/** Keys that a field has no use for end it, and neither close the dialog nor move in the table. */
export function CellField({ onEnd, children }: { onEnd(): void; children: ReactNode }) {
  const onKeyDown = (event: KeyboardEvent) => {
    event.stopPropagation()
    if (event.key !== 'Enter' && event.key !== 'Escape') return
    event.currentTarget.closest<HTMLElement>('[role="grid"]')?.focus()
    onEnd()
  }
  return (
    <span role="presentation" className="layer-field" ref={focusField} onKeyDown={onKeyDown} onBlur={onEnd}>
      {children}
    </span>
  )
}
